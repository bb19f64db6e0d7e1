/*
 * Turns what was typed into the rows to store and looks for the first reason against storing them.
 * Codes are completed first, because both checks compare the final ones. Clashes of codes or
 * attributes come next, then the same article under a namesake product. The rows are returned even
 * with a problem.
 */
import type { BusinessType } from "../../../../shared/catalogue/businessTypes";
import type { ProductHeader, Variant } from "../../../../shared/records/product";
import { numberOf } from "../formChecks";
import type { FormProblem, OpenedProduct, TypedProduct, VariantRow } from "../formTypes";
import { productValues, variantValues } from "../looseSale";
import { withFinalCodes } from "./rowCodes";
import { duplicateProblem, issueProblem, variantValidationIssue } from "./variantChecks";

interface Catalogue {
  products: readonly ProductHeader[];
  variants: readonly Variant[];
}

/** The rows as they will be stored, and why they can't be: each code and each variant exists once. */
export function finalRows(
  typed: TypedProduct,
  { product, variants: opened, variantOnly }: OpenedProduct,
  removedIds: readonly number[],
  catalogue: Catalogue,
  type: BusinessType,
): { rows: VariantRow[]; problem?: FormProblem } {
  const values = productValues(typed);
  const rows = withFinalCodes(typed.rows, opened, catalogue.variants, (row) => variantValues(row, type, values));
  const keys = type.variantAttributes.map(({ key }) => key);
  const checked = rows.map((row) => ({ ...row, attributes: row.attrs, price: numberOf(row.price) }));

  // With `variantOnly` no product id goes in, so saved combinations aren't compared here; codes
  // still are.
  const issue = variantValidationIssue(checked, catalogue.variants, variantOnly ? undefined : product?.id, keys);
  if (issue) return { rows, problem: issueProblem(issue, rows, catalogue.variants, catalogue.products) };
  // The catalogue still holds these variants as they were, and an unchanged row would count as its
  // own duplicate.
  const ownIds = new Set([...removedIds, ...rows.flatMap(({ id }) => id ?? [])]);
  return { rows, problem: duplicateProblem(typed.header, checked, catalogue, keys, ownIds) };
}
