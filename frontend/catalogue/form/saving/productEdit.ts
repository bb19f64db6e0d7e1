import type { BusinessType } from "../../../../shared/catalogue/businessTypes";
import { getVariantStatus } from "../../../../shared/catalogue/variants";
import type { ProductEdit } from "../../../../shared/events/product";
import { numberOf } from "../formChecks";
import type { OpenedProduct, TypedProduct } from "../formTypes";
import { headerFields, variantFields } from "./savedFields";

/** What was changed between `start`, with which the form was opened, and `typed`, whose rows are final. */
export function productEdit(
  { product, variants, variantOnly }: OpenedProduct,
  start: TypedProduct,
  typed: TypedProduct,
  type: BusinessType,
): Omit<ProductEdit, "removedIds" | "userName"> {
  const before = headerFields(start, type);
  const header = headerFields(typed, type);
  return {
    formId: crypto.randomUUID(),
    product,
    variantOnly,
    before: {
      ...before,
      status: product?.status ?? before.status,
      // What the form has filled in by itself, such as a missing unit, is stored with the whole product. It is no
      // reason to tear a single variant off.
      attributes: variantOnly ? before.attributes : (product?.attributes ?? {}),
    },
    header: {
      ...header,
      // The product's own status counts for variants that have none: it follows a switch, and nothing else.
      status: product && (variantOnly || header.status === before.status) ? product.status : header.status,
    },
    saved: variants.flatMap((variant) => {
      const row = typed.rows.find(({ id }) => id === variant.id);
      if (!row || !product) return [];
      const opened = { ...variant, status: getVariantStatus(product, variant) };
      return [{ id: variant.id, before: opened, fields: variantFields(row) }];
    }),
    added: typed.rows
      .filter(({ id }) => id === undefined)
      .map((row) => ({ shopId: crypto.randomUUID(), stock: numberOf(row.stock), fields: variantFields(row) })),
  };
}
