import { daysToExpiry, EXPIRY_REPORT_DAYS } from "../day/expiry";
import type { Variant } from "../records/product";
import { isSameItem, lastToExpire } from "./batches";
import type { CatalogueItem } from "./catalogueItem";
import { isSellableStatus } from "./isSellableStatus";
import { serialOf } from "./oneUnit";

type Attributes = Readonly<Record<string, string>>;

/** What a new batch or unit brings along. */
const OWN_ATTRIBUTES = ["batch_no", "mfg_date", "expiry_date", "serial_imei"] as const;

/** How well a batch sprouts: nobody has said so yet of a new one. */
const NOT_KNOWN = "germination_pct";

/** What tells which of several batches or units is the last. */
type Pack = Pick<CatalogueItem, "id" | "serial" | "expiry" | "stock"> & { status?: string | null };

const newest = <Unit extends Pack>(units: readonly Unit[]): Unit | undefined =>
  units.reduce<Unit | undefined>((last, unit) => (last && last.id > unit.id ? last : unit), undefined);

/** Of the packs of a product those that are the same item, in whichever batch. */
export const packsLike = (item: CatalogueItem, packs: readonly CatalogueItem[]): CatalogueItem[] =>
  packs.filter((pack) => !pack.deletedAt && Boolean(pack.serial) === Boolean(item.serial) && isSameItem(item, pack));

/**
 * The pack that a delivery comes into, and that a new batch or unit is like: the batch that expires last, of units with a
 * number of their own the newest. One without a day is the last only while it has stock: it can be sold out long since.
 */
export function packToFill<Batch extends Pack>(packs: readonly Batch[]): Batch | undefined {
  const last = packs[0]?.serial ? newest<Batch> : lastToExpire<Batch>;
  const sold = packs.filter(({ status }) => isSellableStatus(status));
  const lasting = sold.filter(({ serial, expiry, stock }) => serial || expiry || stock > 0);
  return last(lasting) ?? last(sold) ?? last(packs);
}

/** The same among stored variants, for the rows of a list. */
export const variantToFill = (variants: readonly Variant[]): Variant | undefined =>
  packToFill(
    variants.map((variant) => {
      const expiry = String(variant.attributes?.expiry_date ?? "");
      const { id, status, stock } = variant;
      return { variant, id, status, stock, serial: serialOf(variant), expiry };
    }),
  )?.variant;

function expiresSoon(expiry: string | undefined, day: string): boolean {
  const days = daysToExpiry(expiry, day);
  return days !== null && days <= EXPIRY_REPORT_DAYS;
}

/**
 * The discount of a new batch. What clears goods that expire isn't meant for fresh ones, unless they never keep longer, as
 * milk.
 */
export function newDiscount(like: { discount: number; expiry?: string }, expiry: string | undefined, day: string) {
  return expiresSoon(like.expiry, day) && !expiresSoon(expiry, day) ? 0 : like.discount;
}

/** What is said of a new batch or unit itself. */
export interface OwnOfPack {
  sku: string;
  barcode: string;
  cost: number;
  attributes: Attributes;
}

/** A new batch or unit of an item. What it doesn't bring along is as with the pack that it is like. */
export function packLike(like: Variant, { attributes, ...own }: OwnOfPack, day: string) {
  const { price, discount, quantityStepMilli } = like;
  const brought = OWN_ATTRIBUTES.map((key) => [key, attributes[key] ?? ""]);
  // The order of the attributes is that of the words in the variant's label.
  const all = Object.entries({ ...like.attributes, ...Object.fromEntries(brought), [NOT_KNOWN]: "" });
  return {
    ...own,
    price,
    discount: newDiscount({ discount, expiry: like.attributes?.expiry_date }, attributes.expiry_date, day),
    stock: 0,
    // Nobody orders the same unit again.
    lowStockLimit: attributes.serial_imei ? 0 : like.lowStockLimit,
    status: "Active" as const,
    attributes: Object.fromEntries(all.filter(([, value]) => value)) as Record<string, string>,
    ...(quantityStepMilli !== undefined && { quantityStepMilli }),
  };
}

/** The least that goods are sold for. */
export const lowestPrice = ({
  price,
  discount,
  wholesalePrice,
}: Pick<CatalogueItem, "price" | "discount" | "wholesalePrice">) =>
  Math.min(price - (discount || 0), wholesalePrice ?? Number.POSITIVE_INFINITY);
