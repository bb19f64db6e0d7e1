import { expiryText } from "../../../shared/day/expiry";
import type { Variant } from "../../../shared/records/product";
import type { PurchaseLine } from "../../../shared/records/purchase";
import { Refusal } from "../../../shared/refusal";
import type { CatalogueItem, NewVariant } from "../../catalogue";

/** The details that every batch of the same goods has of its own. */
const OF_A_BATCH: readonly string[] = ["batch_no", "expiry_date"];

/** What of a batch is typed; in shops without batch numbers the expiry date alone. */
export interface TypedBatch {
  batchNo: string;
  expiry: string;
}

export const batchName = ({ batchNo, expiry }: TypedBatch, isNumbered: boolean): string =>
  isNumbered ? `Batch ${batchNo.trim()}` : `Expiry ${expiryText(expiry)}`;

/** Another batch of the goods that a line brings. Its stock comes with the purchase. */
export function newBatch(
  source: Variant,
  variants: readonly Variant[],
  typed: TypedBatch,
  { isNumbered, cost, code }: { isNumbered: boolean; cost: number; code: string },
): NewVariant {
  const batchNo = typed.batchNo.trim();
  if (isNumbered && !(batchNo && typed.expiry)) throw new Refusal("Enter the batch no and expiry");
  if (!typed.expiry) throw new Refusal("Enter the expiry date");

  const isThere = variants.some(({ productId, deletedAt, attributes = {} }) => {
    if (deletedAt || productId !== source.productId || !isSamePack(attributes, source.attributes)) return false;
    return isNumbered ? attributes.batch_no === batchNo : attributes.expiry_date === typed.expiry;
  });
  if (isThere) throw new Refusal(`${batchName(typed, isNumbered)} already exists — pick it from the list instead`);

  const { batch_no, ...attributes } = source.attributes ?? {};
  return {
    ...unitOf(source, cost),
    sku: code,
    lowStockLimit: source.lowStockLimit,
    attributes: { ...attributes, ...(isNumbered && { batch_no: batchNo }), expiry_date: typed.expiry },
  };
}

/** The same date on another pack size is another batch. */
function isSamePack(a: Record<string, string>, b: Record<string, string> = {}): boolean {
  const names = new Set([...Object.keys(a), ...Object.keys(b)]);
  return [...names].every((name) => OF_A_BATCH.includes(name) || (a[name] || "") === (b[name] || ""));
}

/** One variant for each serial number, like the one that a line has brought so far. */
export function newUnits(
  source: Variant,
  products: readonly CatalogueItem[],
  serials: readonly string[],
  cost: number,
): NewVariant[] {
  const known = new Set(products.flatMap(({ sku, barcode, serial }) => [sku, barcode, serial]));
  const repeated = serials.find((serial) => known.has(serial));
  if (repeated) throw new Refusal(`${repeated} is already in stock records — each IMEI can be received once`);
  return serials.map((serial) => ({
    ...unitOf(source, cost),
    sku: serial,
    lowStockLimit: 0,
    attributes: { ...source.attributes, serial_imei: serial },
  }));
}

const unitOf = ({ price, discount, cost }: Variant, newCost: PurchaseLine["cost"]) => ({
  barcode: "",
  price,
  discount,
  cost: newCost || cost,
  stock: 0,
  status: "Active" as const,
});
