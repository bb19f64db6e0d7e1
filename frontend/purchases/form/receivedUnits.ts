import { isSamePack } from "../../../shared/catalogue/variantFields";
import { expiryText } from "../../../shared/day/expiry";
import type { NewVariant } from "../../../shared/events/productVariants";
import type { Variant } from "../../../shared/records/product";
import type { PurchaseLine } from "../../../shared/records/purchase";
import { Refusal } from "../../../shared/refusal";
import { newBarcode, parseSerials } from "../../catalogue";
import { howMany } from "../../core/text/format";

/** When a batch was made and how well it sprouts: nobody has said so yet of a new one. */
const MADE = { mfg_date: "", germination_pct: "" };

/** What of a batch is typed; in shops without batch numbers the expiry date alone. */
export interface TypedBatch {
  batchNo: string;
  expiry: string;
  /** The goods can't come into a batch that there is. */
  isNeeded?: boolean;
}

/** What is typed into a line to make new variants for it: another batch, or units with numbers of their own. */
export interface TypedGoods {
  batch?: TypedBatch;
  serials?: string;
}

export const isTyped = ({ batch, serials = "" }: TypedGoods): boolean =>
  Boolean(batch?.isNeeded || batch?.batchNo.trim() || batch?.expiry || parseSerials(serials).length > 0);

interface Shop {
  /** All variants that there are. */
  variants: readonly Variant[];
  /** Its batches have numbers. */
  isNumbered: boolean;
}

interface Received {
  variants: readonly NewVariant[];
  /** What has come, to be told once it is stored. */
  what: string;
}

/** The variants that a line brings by what is typed into it, like the one that it has brought so far. */
export function receivedVariants(
  { batch, serials = "", name, cost }: TypedGoods & Pick<PurchaseLine, "name" | "cost">,
  source: Variant,
  shop: Shop,
  place: number,
): Received {
  if (batch) return newBatch(batch, source, shop, { cost, sku: newBarcode(place) });
  return newUnits(parseSerials(serials), source, shop, { name, cost });
}

/** Another batch of the goods. Its stock comes with the purchase. */
function newBatch(
  { batchNo, expiry }: TypedBatch,
  source: Variant,
  { variants, isNumbered }: Shop,
  { cost, sku }: Pick<PurchaseLine, "cost" | "sku">,
): Received {
  const number = batchNo.trim();
  if (isNumbered && !(number && expiry)) throw new Refusal("Enter the batch no and expiry");
  if (!expiry) throw new Refusal("Enter the expiry date");

  const name = isNumbered ? `Batch ${number}` : `Expiry ${expiryText(expiry)}`;
  const isThere = variants.some(({ productId, deletedAt, attributes }) => {
    if (deletedAt || productId !== source.productId || !isSamePack(attributes, source.attributes)) return false;
    return isNumbered ? attributes?.batch_no === number : attributes?.expiry_date === expiry;
  });
  if (isThere) throw new Refusal(`${name} already exists — pick it from the list instead`);

  const known = Object.entries(source.attributes ?? {});
  const copied: Variant["attributes"] = Object.fromEntries(
    known.map(([key, value]) => [key, key in MADE ? "" : value]),
  );
  const { batch_no, ...others } = copied;
  // The order of the attributes is that of the words in the variant's label.
  const attributes = { ...(isNumbered ? { ...copied, batch_no: number } : others), expiry_date: expiry };
  const { lowStockLimit } = source;
  return { variants: [{ ...unitOf(source, cost), sku, lowStockLimit, attributes }], what: `${name} added` };
}

/** One variant for each serial number. */
function newUnits(
  serials: readonly string[],
  source: Variant,
  { variants }: Shop,
  { name, cost }: Pick<PurchaseLine, "name" | "cost">,
): Received {
  const known = new Set(variants.flatMap(({ sku, barcode, attributes }) => [sku, barcode, attributes?.serial_imei]));
  const repeated = serials.find((serial) => known.has(serial));
  if (repeated) throw new Refusal(`${repeated} is already in stock records — each IMEI can be received once`);
  const twice = serials.find((serial, place) => serials.indexOf(serial) < place);
  if (twice) {
    throw new Refusal(
      `Barcode "${twice}" already belongs to "${name}". Use a different barcode. It stands here twice: remove one, or scan the other unit.`,
    );
  }
  const units = serials.map((serial) => ({
    ...unitOf(source, cost),
    sku: serial,
    lowStockLimit: 0,
    attributes: { ...source.attributes, serial_imei: serial },
  }));
  return { variants: units, what: `${howMany(units.length, "unit")} added to the purchase` };
}

const unitOf = ({ price, discount, cost }: Variant, newCost: number) => ({
  barcode: "",
  price,
  discount,
  cost: newCost || cost,
  stock: 0,
  status: "Active" as const,
});
