import type { PriceChange } from "../agri/priceChanges";

/** New rates that wait for their day (`pos_price_schedule`). Amounts are rupees. */
export interface RateOrder {
  id: string;
  /** The calendar day from which they hold. */
  effective: string;
  /** Who has entered them. */
  user: string;
  /** When, ISO 8601. What they change in the price history is known by it. */
  at: string;
  prices: readonly { variantId: number; newPrice: number }[];
  /** The highest prices that the government allows: all packs of a product share one. */
  notified: readonly { productId: number; value: number }[];
}

/** What a rate order has changed (`pos_price_history`, the newest first). */
export interface RateChange extends PriceChange {
  /** A notified price is of the product: its `variantId` is 0. */
  kind: "rate" | "notified";
  /** The day for which a rate was planned, where that was another than the day of its entry. */
  effective?: string;
}
