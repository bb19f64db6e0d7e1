import { type BusinessType, withoutHiddenFields } from "../../../../shared/catalogue/businessTypes";
import { money } from "../../../../shared/money/money";
import { roundQty } from "../../../../shared/money/quantities";
import type { ProductHeader, Variant } from "../../../../shared/records/product";
import { numberOf } from "../formChecks";
import type { SaveStatus, TypedProduct, VariantRow } from "../formTypes";
import { productValues } from "../looseSale";

/** What the form writes of a product. */
export type HeaderFields = Pick<
  ProductHeader,
  "name" | "category" | "brand" | "description" | "image" | "supplierId" | "taxRate" | "status" | "attributes"
>;

/** What the form writes of a variant; the stock only of a new one. */
export type VariantFields = Pick<Variant, "sku" | "barcode" | "price" | "cost" | "discount" | "lowStockLimit"> & {
  status: SaveStatus;
  attributes: Record<string, string>;
};

export function headerFields(typed: TypedProduct, type: BusinessType, status: SaveStatus): HeaderFields {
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
    status,
    attributes: withoutHiddenFields(type.productAttributes, values, values),
  };
}

/** Takes a row whose codes and attributes are final. */
export function variantFields(row: VariantRow, status: SaveStatus): VariantFields {
  return {
    sku: row.sku || row.barcode,
    barcode: row.barcode,
    price: money(numberOf(row.price)),
    cost: money(numberOf(row.cost)),
    discount: money(numberOf(row.discount)),
    lowStockLimit: roundQty(numberOf(row.lowStock)),
    status,
    attributes: { ...row.attrs },
  };
}

/** The form's text of what is not set is empty, a record has none or null. */
const isSame = (a: unknown, b: unknown) => (a ?? "") === (b ?? "");

function withChanges<Fields extends object>(stored: Fields, before: Fields, after: Fields): Fields {
  const names = Object.keys({ ...before, ...after }) as (keyof Fields)[];
  const changed = names.filter((name) => !isSame(before[name], after[name]) && !isSame(stored[name], after[name]));
  if (changed.length === 0) return stored;
  const result = { ...stored };
  for (const name of changed) {
    if (name in after) result[name] = after[name];
    else delete result[name];
  }
  return result;
}

/**
 * The stored record with what was changed between `before` and `after`, and nothing else: prices, attributes and
 * whatever other screens have written since the form opened stay. The same object when nothing is left to change.
 */
export function withEdits<Stored extends { attributes?: Record<string, string> }>(
  stored: Stored,
  before: NoInfer<Partial<Stored>>,
  after: NoInfer<Partial<Stored>>,
): Stored {
  const { attributes = {}, ...fields } = after;
  const names = Object.keys(fields) as (keyof Stored)[];
  const pick = (record: Partial<Stored>) => Object.fromEntries(names.map((name) => [name, record[name]]));
  const own = pick(stored);
  const ownAfter = withChanges(own, pick(before), pick(after));
  const kept = stored.attributes ?? {};
  const keptAfter = withChanges(kept, before.attributes ?? {}, attributes);
  if (ownAfter === own && keptAfter === kept) return stored;
  return { ...stored, ...ownAfter, attributes: keptAfter };
}
