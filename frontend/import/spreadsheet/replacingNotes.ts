/*
 * Builds the sentences that warn a user before an import replaces products. Each count or example
 * in the argument yields at most one sentence, and none if it is zero or missing, so an empty list
 * means there is nothing to warn of.
 */
import type { ReplacedProducts } from "../../../shared/catalogue/import/replacedProducts";
import { howMany } from "../../core/text/format";
import { rupees } from "../../core/text/rupees";

/** What stays as it is although somebody may have meant to change it, and what may change by mistake. */
export function replacingNotes(replaced: ReplacedProducts): string[] {
  const { keptDiscounts, keptBatches, keptUnits, otherBatches, leaps, falls } = replaced;
  const keep = (count: number) => (count === 1 ? "keeps its" : "keep their");
  // The count picks the words twice: 1 gives "keeps its price" and "it", 3 gives "keep their
  // price" and "them". The two names are the singular and the plural for howMany.
  const left = (count: number, ...names: [one: string, several: string]) =>
    `${howMany(count, ...names)} of these products ${keep(count)} price: the file has no row for ${count === 1 ? "it" : "them"}.`;
  // Each part is a list of one sentence or of none, so spreading leaves no gaps. The order here is
  // the order of the result, with the changes of price first.
  return [
    ...(leaps
      ? [
          `The price of ${howMany(leaps.count, "product")} changes fivefold or more, such as ${leaps.name} from ${rupees(leaps.from)} to ${rupees(leaps.to)}. Check whether the file has the price of a whole pack.`,
        ]
      : []),
    ...(falls
      ? [
          `The price of ${howMany(falls.count, "product")} falls by a third or more, or down to the cost, such as ${falls.name} from ${rupees(falls.from)} to ${rupees(falls.to)}. Check whether these are the prices that you pay.`,
        ]
      : []),
    ...(keptDiscounts > 0
      ? [`${howMany(keptDiscounts, "product")} ${keep(keptDiscounts)} discount. Write 0 under Discount to end it.`]
      : []),
    ...(keptBatches > 0 ? [left(keptBatches, "other batch", "other batches")] : []),
    ...(keptUnits > 0 ? [left(keptUnits, "other unit", "other units")] : []),
    ...(otherBatches > 0
      ? [
          `${howMany(otherBatches, "row names", "rows name")} no batch that the shop has. Only prices and cost are taken from ${otherBatches === 1 ? "it" : "them"}, for the batch that expires last, or the one that has ${otherBatches === 1 ? "its" : "their"} barcode to itself.`,
        ]
      : []),
  ];
}
