import type { ReplacedProducts } from "../../../shared/catalogue/import/replacedProducts";
import { howMany } from "../../core/text/format";

/** What stays as it is although somebody may have meant to change it. */
export function replacingNotes({ otherStock, keptDiscounts, keptBatches }: ReplacedProducts): string[] {
  const keep = (count: number) => (count === 1 ? "keeps its" : "keep their");
  return [
    ...(keptDiscounts > 0
      ? [`${howMany(keptDiscounts, "product")} ${keep(keptDiscounts)} discount. Write 0 to end it.`]
      : []),
    ...(keptBatches > 0
      ? [
          `${howMany(keptBatches, "other batch", "other batches")} of these products ${keep(keptBatches)} price: the file has no row for ${keptBatches === 1 ? "it" : "them"}.`,
        ]
      : []),
    ...(otherStock > 0
      ? [
          `${howMany(otherStock, "product")} ${otherStock === 1 ? "has" : "have"} another stock in the file. The shop's stays, unless you tick this:`,
        ]
      : []),
  ];
}
