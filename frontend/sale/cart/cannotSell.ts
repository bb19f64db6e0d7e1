import { localDay } from "../../../shared/day/businessDay";
import { type CatalogueItem, expiryText, isExpired, isSellableStatus } from "../../catalogue";

/** Why an item can't be sold on a day of the PC's calendar (YYYY-MM-DD), or null. */
export function cannotSell(
  product: Pick<CatalogueItem, "name" | "status" | "expiry" | "batch">,
  day = localDay(new Date()),
): string | null {
  const { name, status, expiry, batch } = product;
  if (!isSellableStatus(status)) return `${name} is inactive (draft). Make it Active in Products to sell it.`;
  if (!isExpired(expiry, day)) return null;
  return `${name}${batch ? ` (batch ${batch})` : ""} expired — ${expiryText(expiry)}. It cannot be sold.`;
}
