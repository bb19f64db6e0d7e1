import { expiryDate } from "../day/expiry";
import type { ProductHeader, Variant } from "../records/product";
import { normalizeSearch } from "../searchText";
import { type CatalogueItem, catalogueItem } from "./catalogueItem";
import { isSameSize, plainOption } from "./sizes";

/** A barcode that the maker prints on every pack, whatever its batch. The shop's own codes are shorter or have letters. */
export const MAKERS_CODE = /^\d{8,}$/;

/** The item's number in the labels of a weighing scale, which knows of no batches either. */
export const SCALE_CODE = /^\d{1,5}$/;

const NEVER = "9999-12-31";

/** The last day of a batch, for comparing: one without an expiry date comes last. */
export const lastDay = ({ expiry }: Pick<CatalogueItem, "expiry">): string => expiryDate(expiry) ?? NEVER;

/** The one that expires last; of equal ones the first. */
export const lastToExpire = <Batch extends Pick<CatalogueItem, "expiry">>(batches: readonly Batch[]) =>
  batches.reduce<Batch | undefined>(
    (last, batch) => (last && lastDay(last) >= lastDay(batch) ? last : batch),
    undefined,
  );

/** Whether two items of one product differ by their batch alone. */
export const isSameItem = (one: CatalogueItem, other: CatalogueItem): boolean =>
  one.color.name === other.color.name &&
  isSameSize(one.size, other.size) &&
  isSameSize(one.baseLabel, other.baseLabel) &&
  (one.shade === other.shade || plainOption("shade", one.shade ?? "") === plainOption("shade", other.shade ?? ""));

/** Whether this is another batch of an item. A unit with a serial number has none, for no other is the same. */
export const isOtherBatch = (item: CatalogueItem, other: CatalogueItem): boolean =>
  other.headerId === item.headerId &&
  other.id !== item.id &&
  !item.serial &&
  !other.serial &&
  isSameItem(item, other) &&
  (other.batch !== item.batch || other.expiry !== item.expiry);

type Coded = Pick<Variant, "sku" | "barcode">;

/** The code of this kind that somebody has given an item, such as a maker's barcode. */
export const codeLike = ({ sku, barcode }: Coded, kind: RegExp): string | undefined =>
  [barcode, sku].find((code) => kind.test(normalizeSearch(code)));

/**
 * An item with the other batches that carry the same code of this kind on their packs: those without another one of their
 * own. Two flavours with a barcode each stay two.
 */
export function batchesInPack(item: CatalogueItem, ofProduct: readonly CatalogueItem[], kind: RegExp): CatalogueItem[] {
  const codes = [item.sku, item.barcode].map(normalizeSearch);
  const hasNoOther = (other: CatalogueItem) => {
    const own = codeLike(other, kind);
    // In old data two batches can have the same one.
    return own === undefined || codes.includes(normalizeSearch(own));
  };
  return [item, ...ofProduct.filter((other) => isOtherBatch(item, other) && hasNoOther(other))];
}

/** What the packs of all batches can carry. A scale prints labels for loose goods alone. */
const sharedKinds = ({ loose }: CatalogueItem): readonly RegExp[] =>
  loose ? [MAKERS_CODE, SCALE_CODE] : [MAKERS_CODE];

/**
 * Passes the codes of removed variants on that the packs of their other batches still carry, the maker's barcodes and
 * those of a weighing scale: the batch that expires last gets it. `left` are all variants that stay; answers those that
 * change.
 */
export function inheritBarcodes(
  products: readonly ProductHeader[],
  removed: readonly Variant[],
  left: readonly Variant[],
): Variant[] {
  const isCoded = (variant: Variant) => [MAKERS_CODE, SCALE_CODE].some((kind) => codeLike(variant, kind) !== undefined);
  const orphaned = removed.filter(isCoded);
  if (orphaned.length === 0) return [];
  const used = new Set(left.flatMap(({ sku, barcode }) => [normalizeSearch(sku), normalizeSearch(barcode)]));
  const productIds = new Set(orphaned.map(({ productId }) => productId));
  const headers = new Map(products.filter(({ id }) => productIds.has(id)).map((header) => [header.id, header]));
  const ofThem = left.filter(({ productId }) => productIds.has(productId));
  const heirs = new Map<number, Variant>();
  for (const variant of orphaned) {
    const header = headers.get(variant.productId);
    if (!header) continue;
    const asItem = (each: Variant) => catalogueItem(header, each, { packName: "" });
    const item = asItem(variant);
    const kind = sharedKinds(item).find((each) => codeLike(item, each) !== undefined);
    const barcode = kind && codeLike(item, kind);
    if (!barcode || used.has(normalizeSearch(barcode))) continue;
    const batches = ofThem.filter(({ productId }) => productId === header.id).map((each) => heirs.get(each.id) ?? each);
    const [, ...others] = batchesInPack(item, batches.map(asItem), kind);
    const heir = batches.find(({ id }) => id === lastToExpire(others)?.id);
    if (heir) heirs.set(heir.id, { ...heir, barcode });
  }
  return [...heirs.values()];
}
