import { isExpired } from "../day/expiry";
import { lastDay } from "./batches";
import { dukaanOf } from "./godown";

/** Stock that expires within this many days is near its expiry. */
export const NEAR_EXPIRY_DAYS = 30;

type Batch = Parameters<typeof dukaanOf>[0] & Parameters<typeof lastDay>[0];

/**
 * First expiry, first out: of these batches the one to sell on a day (YYYY-MM-DD), with stock and not expired. One
 * without an expiry date comes last. Customers take from the shelf: what lies in the godown alone is sold after all that
 * the shop has.
 */
export const fefo = <Each extends Batch>(batches: readonly Each[], day: string): Each | undefined =>
  firstToExpire(batches, day, dukaanOf) ?? firstToExpire(batches, day, ({ stock }) => stock);

/** The same for the stock of one place. */
export function firstToExpire<Each extends Batch>(
  batches: readonly Each[],
  day: string,
  stockOf: (batch: Each) => number,
): Each | undefined {
  let first: Each | undefined;
  for (const batch of batches) {
    if (stockOf(batch) <= 0 || isExpired(batch.expiry, day)) continue;
    if (!first || lastDay(batch) < lastDay(first)) first = batch;
  }
  return first;
}
