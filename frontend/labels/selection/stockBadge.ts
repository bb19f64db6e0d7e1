import type { CatalogueItem } from "../../catalogue";

/** How much there is of something, beside the number of its labels. */
export function stockBadge({ stock, lowStockLimit }: CatalogueItem): { text: string; tone: "good" | "warn" | "bad" } {
  if (stock === 0) return { text: "Out of Stock", tone: "bad" };
  return stock <= lowStockLimit
    ? { text: `Low · ${stock}`, tone: "warn" }
    : { text: `In Stock · ${stock}`, tone: "good" };
}
