import type { BusinessType } from "../../../../shared/catalogue/businessTypes";
import { getVariantStatus } from "../../records/variants";
import { numberOf } from "../formChecks";
import type { OpenedProduct, SaveStatus, TypedProduct } from "../formTypes";
import { headerFields, variantFields } from "./editedRecords";
import type { ProductEdit } from "./planProductSave";

/** What was changed between `start`, with which the form was opened, and `typed`, whose rows are final. */
export function productEdit(
  { product, variants, variantOnly }: OpenedProduct,
  start: TypedProduct,
  typed: TypedProduct,
  type: BusinessType,
  status: SaveStatus,
): Omit<ProductEdit, "removedIds" | "userName"> {
  const before = headerFields(start, type, status);
  return {
    productId: product?.id,
    variantOnly,
    before: {
      ...before,
      status: product?.status ?? status,
      // What the form has filled in by itself, such as a missing unit, is stored with the whole product. It is no
      // reason to tear a single variant off.
      attributes: variantOnly ? before.attributes : (product?.attributes ?? {}),
    },
    header: headerFields(typed, type, status),
    saved: variants.flatMap((variant) => {
      const row = typed.rows.find(({ id }) => id === variant.id);
      if (!row || !product) return [];
      const opened = { ...variant, status: getVariantStatus(product, variant) };
      return [{ id: variant.id, before: opened, fields: variantFields(row, status) }];
    }),
    added: typed.rows
      .filter(({ id }) => id === undefined)
      .map((row) => ({ key: row.key, stock: numberOf(row.stock), fields: variantFields(row, status) })),
  };
}
