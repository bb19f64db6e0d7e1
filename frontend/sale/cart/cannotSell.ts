import { WHERE_STOCK_IS_ENTERED } from "../../../shared/catalogue/stockStatus";
import { localDay } from "../../../shared/day/businessDay";
import { type OffSale, whyOffSale } from "../../../shared/sale/whyOffSale";
import { type CatalogueItem, expiryText } from "../../catalogue";

const SENTENCES: Record<OffSale, (item: CatalogueItem) => string> = {
  deleted: ({ name }) => `${name} no longer exists.`,
  inactive: ({ name }) => `${name} is inactive (draft). Make it Active in Products to sell it.`,
  expired: ({ name, batch, expiry }) =>
    `${name}${batch ? ` (batch ${batch})` : ""} expired — ${expiryText(expiry)}. It cannot be sold.`,
  // Without a bill, goods come back at their price before the discount: that of a gift had better be small.
  unpriced: ({ name }) =>
    `${name} has no selling price. Enter it in Products. To give it away, enter Rs. 1 and a discount of Rs. 1.`,
};

const BRIEFLY: Record<OffSale, string> = {
  deleted: "no longer exists",
  inactive: "not for sale",
  expired: "expired",
  unpriced: "no selling price",
};

/** What the cashier reads with the packet in the hand, of which the books know nothing. */
export const outOfStock = (name: string): string => `${name}: Out of stock. ${WHERE_STOCK_IS_ENTERED}`;

/** Why an item can't be sold on a day of the PC's calendar (YYYY-MM-DD), or null. */
export function cannotSell(item: CatalogueItem, day = localDay(new Date())): string | null {
  const reason = whyOffSale(item, day);
  return reason ? SENTENCES[reason](item) : null;
}

/** The same in a few words, for the list of what the bill lacks. */
export function whyRefused(item: CatalogueItem, day = localDay(new Date())): string {
  const reason = whyOffSale(item, day);
  return reason ? BRIEFLY[reason] : "can't be sold";
}
