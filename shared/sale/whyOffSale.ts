import { isSellableStatus } from "../catalogue/isSellableStatus";
import { isExpired } from "../day/expiry";
import type { ProductStatus } from "../records/product";

/** Why goods can't be sold, whatever there is of them. */
export type OffSale = "deleted" | "inactive" | "expired" | "unpriced";

interface Goods {
  deletedAt?: string | null;
  status?: ProductStatus | null;
  expiry?: string;
  /** Before any discount: what is given away has a price, too, and a discount as high. */
  price: number;
}

/**
 * Why goods can't be sold on a day (YYYY-MM-DD), or undefined. Cart, checkout and bill edits refuse them for it, each in
 * its own words, and a code chooses another batch.
 */
export function whyOffSale({ deletedAt, status, expiry, price }: Goods, day: string): OffSale | undefined {
  if (deletedAt) return "deleted";
  if (!isSellableStatus(status)) return "inactive";
  if (isExpired(expiry, day)) return "expired";
  return price > 0 ? undefined : "unpriced";
}
