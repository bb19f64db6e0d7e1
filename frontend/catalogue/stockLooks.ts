import type { StockStatus } from "../../shared/catalogue/stockStatus";

/** The tone of a badge that names the state of the stock. */
export const STOCK_TONES = { "Out of Stock": "bad", "Low Stock": "warn", "In Stock": "good" } as const;

/** The ink of a figure that tells the stock. */
export const STOCK_INKS: Readonly<Record<StockStatus, string>> = {
  "Out of Stock": "text-bad",
  "Low Stock": "text-warn",
  "In Stock": "text-good",
};
