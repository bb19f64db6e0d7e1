import type { ReplacedProducts } from "../../../shared/catalogue/import/replacedProducts";
import { howMany } from "../../core/text/format";

/** What stays as it is although somebody may have meant to change it. */
export function replacingNotes({ keptDiscounts, keptBatches, otherBatches }: ReplacedProducts): string[] {
  const keep = (count: number) => (count === 1 ? "keeps its" : "keep their");
  return [
    ...(keptDiscounts > 0
      ? [`${howMany(keptDiscounts, "product")} ${keep(keptDiscounts)} discount. Write 0 under Discount to end it.`]
      : []),
    ...(keptBatches > 0
      ? [
          `${howMany(keptBatches, "other batch", "other batches")} of these products ${keep(keptBatches)} price: the file has no row for ${keptBatches === 1 ? "it" : "them"}.`,
        ]
      : []),
    ...(otherBatches > 0
      ? [
          `${howMany(otherBatches, "row names a batch", "rows name batches")} that the shop doesn't have. Only prices and cost are taken from ${otherBatches === 1 ? "it" : "them"}, for the batch with the same barcode.`,
        ]
      : []),
  ];
}
