import type { CatalogueItem } from "./catalogueItem";

export type StockStatus = "Out of Stock" | "Low Stock" | "In Stock";

export function stockStatus({ stock, lowStockLimit }: Pick<CatalogueItem, "stock" | "lowStockLimit">): StockStatus {
  if (stock <= 0) return "Out of Stock";
  return stock <= lowStockLimit ? "Low Stock" : "In Stock";
}
