import { readNumber } from "../../import/numberText";
import { roundQty } from "../../money/quantities";
import type { ProductHeader, Variant } from "../../records/product";
import { isOtherBatch } from "../batches";
import { catalogueItem } from "../catalogueItem";
import type { ReadRow } from "./readRows";

/** What to know before the rows of a file replace what the shop has. */
export interface ReplacedProducts {
  /** How many rows mean a variant that the shop has. */
  count: number;
  /** Of these, how many have another stock in the shop than in the file. */
  otherStock: number;
  /** And how many a discount that the file leaves empty. */
  keptDiscounts: number;
  /** Batches of the same goods that no row means, and that cost something else than their row says. */
  keptBatches: number;
}

export function replacedProducts(
  rows: readonly ReadRow[],
  { products, variants }: { products: readonly ProductHeader[]; variants: readonly Variant[] },
): ReplacedProducts {
  const known = rows.flatMap(({ saved, fields }) => (saved ? [{ saved, fields }] : []));
  const hasOtherStock = ({ saved, fields }: (typeof known)[number]) =>
    Boolean(fields.stock) && roundQty(readNumber(fields.stock)) !== saved.stock;
  return {
    count: known.length,
    otherStock: known.filter(hasOtherStock).length,
    keptDiscounts: known.filter(({ saved, fields }) => fields.discount === "" && saved.discount > 0).length,
    keptBatches: keptBatches(known, products, variants),
  };
}

function keptBatches(
  known: readonly (Pick<ReadRow, "fields"> & { saved: Variant })[],
  products: readonly ProductHeader[],
  variants: readonly Variant[],
): number {
  const headers = new Map(products.map((product) => [product.id, product]));
  const meant = new Set(known.map(({ saved }) => saved.id));
  const newPrices = new Map<number, { saved: Variant; price: number }[]>();
  for (const { saved, fields } of known) {
    if (!fields.price) continue;
    const priced = { saved, price: readNumber(fields.price) };
    const others = newPrices.get(saved.productId);
    if (others) others.push(priced);
    else newPrices.set(saved.productId, [priced]);
  }
  return variants.filter((variant) => {
    const header = headers.get(variant.productId);
    if (!header || variant.deletedAt || meant.has(variant.id)) return false;
    const itemOf = (each: Variant) => catalogueItem(header, each, { packName: "" });
    return newPrices
      .get(variant.productId)
      ?.some(({ saved, price }) => price !== variant.price && isOtherBatch(itemOf(saved), itemOf(variant)));
  }).length;
}
