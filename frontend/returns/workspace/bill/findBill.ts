import { validDate } from "../../../../shared/day/recordTime";
import { sameId } from "../../../../shared/ids";
import type { TimedSale } from "../../../core/providers/orders";
import { findSale } from "../../../core/store/storeClient";

/** A bill by its full number in any letter case: one of those at hand, else from the store, however old it is. */
export function findBill(bills: readonly TimedSale[], typed: string): TimedSale | undefined {
  const number = typed.trim();
  if (!number) return undefined;
  const wanted = number.toLowerCase();
  const known = bills.find(({ id }) => sameId(String(id).toLowerCase(), wanted));
  if (known) return known;
  const stored = findSale(number) ?? findSale(number.toUpperCase());
  return stored ? { ...stored, time: validDate(stored.time, stored.date) } : undefined;
}
