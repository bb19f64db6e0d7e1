/*
 * Turns the texts of the form into the values that are stored, numbers rounded on the way.
 * `productEdit` runs the header through it twice, as opened and as typed, so that both sides of
 * the comparison are made alike.
 */
import { type BusinessType, withoutHiddenFields } from "../../../../shared/catalogue/businessTypes";
import type { HeaderFields, VariantFields } from "../../../../shared/catalogue/editedRecords";
import { money } from "../../../../shared/money/money";
import { roundQty } from "../../../../shared/money/quantities";
import type { Complete } from "../../../../shared/records/common";
import { numberOf } from "../formChecks";
import { statusOf, type TypedProduct, type VariantRow } from "../formTypes";
import { productValues } from "../looseSale";

export function headerFields(typed: TypedProduct, type: BusinessType): Complete<HeaderFields> {
  // Supplier and tax are texts here: an empty one becomes null, while a tax of "0" stays a rate of
  // 0.
  const { name, category, brand, description, image, supplier, tax } = typed.header;
  const values = productValues(typed);
  return {
    name: name.trim(),
    category,
    brand,
    description: description.trim(),
    image,
    supplierId: supplier ? Number(supplier) : null,
    taxRate: tax.trim() ? numberOf(tax) : null,
    status: statusOf(typed.rows),
    attributes: withoutHiddenFields(type.productAttributes, values, values),
  };
}

/** Takes a row whose codes and attributes are final. */
export function variantFields(row: VariantRow): Complete<VariantFields> {
  // An empty SKU takes the barcode, so a row with only "890100" is stored with it in both fields.
  return {
    sku: row.sku || row.barcode,
    barcode: row.barcode,
    price: money(numberOf(row.price)),
    cost: money(numberOf(row.cost)),
    discount: money(numberOf(row.discount)),
    lowStockLimit: roundQty(numberOf(row.lowStock)),
    status: row.status,
    attributes: { ...row.attrs },
  };
}
