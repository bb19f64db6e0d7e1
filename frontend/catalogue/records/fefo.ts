import { lastDay } from "../../../shared/catalogue/batches";
import type { CatalogueItem } from "../../../shared/catalogue/catalogueItem";
import { isExpired } from "../../../shared/day/expiry";

/** Stock that expires within this many days is near its expiry. */
export const NEAR_EXPIRY_DAYS = 30;

/**
 * First expiry, first out: of these batches the one to sell on a day (YYYY-MM-DD), with stock and not expired. One
 * without an expiry date comes last.
 */
export function fefo<Batch extends Pick<CatalogueItem, "stock" | "expiry">>(
  batches: readonly Batch[],
  day: string,
): Batch | undefined {
  let first: Batch | undefined;
  for (const batch of batches) {
    if (batch.stock <= 0 || isExpired(batch.expiry, day)) continue;
    if (!first || lastDay(batch) < lastDay(first)) first = batch;
  }
  return first;
}
