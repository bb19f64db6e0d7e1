import { readNumber } from "../../import/numberText";
import { isLooseProduct } from "../../money/quantities";
import type { ProductHeader, Variant } from "../../records/product";
import { OWN_NUMBERS } from "./batchIndex";
import { readMoney, readQuantity, readStatus } from "./newProducts";
import { PRODUCT_ATTR, VARIANT_ATTR } from "./productFields";
import type { ReadRow } from "./readRows";

/** What one column says anew of goods that the shop has. */
export interface Change {
  /** The field that the column fills. */
  field: string;
  variant?: Partial<Variant>;
  product?: Partial<ProductHeader>;
}

/** What goods cost: most lists are there to bring it anew. */
export const PRICES: ReadonlySet<string> = new Set([
  "price",
  "cost",
  `${VARIANT_ATTR}wholesale_price`,
  `${VARIANT_ATTR}udhaar_price`,
  `${PRODUCT_ATTR}notified_price`,
]);

const FIGURES = {
  price: readMoney,
  cost: readMoney,
  discount: readMoney,
  stock: readQuantity,
  lowStockLimit: readQuantity,
} as const;

/** A list of the stock calls what is on the shelf "In Stock", also when it was withdrawn from sale. */
const STATUS = /^(?:active|inactive|draft)$/i;

const NO_CHANGES: readonly Change[] = [];

/** What the columns of a row would change of the variant that it means, and of its product. */
export function changesOf(row: ReadRow, product: ProductHeader | undefined): readonly Change[] {
  const { saved, fields, attributes, isOtherBatch } = row;
  if (!saved) return NO_CHANGES;
  const changes: Change[] = [];
  for (const [field, read] of Object.entries(FIGURES) as [keyof typeof FIGURES, typeof readMoney][]) {
    const value = fields[field] ? read(fields[field]) : undefined;
    if (value !== undefined && value !== (saved[field] ?? 0)) changes.push({ field, variant: { [field]: value } });
  }
  const status = readStatus(fields.status);
  if (STATUS.test(fields.status ?? "") && status !== readStatus(saved.status ?? product?.status)) {
    changes.push({ field: "status", variant: { status } });
  }
  for (const [key, value] of Object.entries(attributes.variant)) {
    const stored = saved.attributes?.[key];
    const isTaken = stored && OWN_NUMBERS.includes(key);
    if (value !== stored && !isTaken)
      changes.push({ field: VARIANT_ATTR + key, variant: { attributes: { [key]: value } } });
  }
  if (product) changes.push(...changesOfProduct(row, product));
  // Lists write 0 where they know no price.
  const told = changes.filter(({ field }) => !PRICES.has(field) || readNumber(fields[field]) > 0);
  return isOtherBatch ? told.filter(({ field }) => PRICES.has(field)) : told;
}

function* changesOfProduct({ saved, fields, attributes }: ReadRow, product: ProductHeader): Generator<Change> {
  for (const field of ["name", "category", "brand"] as const) {
    const value = fields[field];
    if (value && value !== product[field]) yield { field, product: { [field]: value } };
  }
  const { loose, ...given } = attributes.product;
  // Where nobody has chosen it, the unit goes on deciding.
  const isLoose = isLooseProduct(product.attributes, saved?.attributes?.pack_size);
  const isChosen = loose && (product.attributes?.loose || loose !== (isLoose ? "Yes" : "No"));
  for (const [key, value] of Object.entries({ ...given, ...(isChosen && { loose }) })) {
    if (value !== product.attributes?.[key]) {
      yield { field: PRODUCT_ATTR + key, product: { attributes: { [key]: value } } };
    }
  }
}

/**
 * What a row changes when only these fields count. A discount never exceeds its price: the file's comes along where the shop's
 * would exceed the new price, and stays out where it would exceed the shop's own.
 */
export function chosenChanges(
  row: ReadRow,
  product: ProductHeader | undefined,
  chosen: ReadonlySet<string>,
): readonly Change[] {
  const { saved, fields, isOtherName } = row;
  if (!saved || (isOtherName && !chosen.has("name"))) return NO_CHANGES;
  const changes = changesOf(row, product).filter(({ field }) => chosen.has(field));
  const price = changes.find(({ field }) => field === "price")?.variant?.price;
  if (price !== undefined && price < saved.discount && !changes.some(({ field }) => field === "discount")) {
    return [...changes, { field: "discount", variant: { discount: readMoney(fields.discount) } }];
  }
  return changes.filter(({ variant }) => !((variant?.discount ?? 0) > (price ?? saved.price)));
}
