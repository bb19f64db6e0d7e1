import type { CatalogueItem } from "./catalogueItem";

export type StockStatus = "Out of Stock" | "Low Stock" | "In Stock";

/** Goes on where somebody learns that goods can't be sold for lack of stock. */
export const WHERE_STOCK_IS_ENTERED = "Enter what was bought in Purchases, what was counted in Inventory.";

export function stockStatus({ stock, lowStockLimit }: Pick<CatalogueItem, "stock" | "lowStockLimit">): StockStatus {
  if (stock <= 0) return "Out of Stock";
  return stock <= lowStockLimit ? "Low Stock" : "In Stock";
}
