import type { Purchase } from "../../../shared/records/purchase";
import { type CatalogueItem, itemTitle } from "../../catalogue";

/**
 * A purchase whose goods are called as elsewhere, with what tells two packs of one product apart. An order names no batch or
 * number: the supplier would look for it.
 */
export function withTitles(purchase: Purchase, products: readonly CatalogueItem[]): Purchase {
  const bought = new Set(purchase.items.map(({ productId }) => productId));
  const items = new Map(products.filter(({ id }) => bought.has(id)).map((item) => [item.id, item]));
  return {
    ...purchase,
    items: purchase.items.map((line) => {
      const item = line.productId == null ? undefined : items.get(line.productId);
      if (!item) return line;
      const variantLabel = purchase.status === "Pending" ? item.baseLabel : item.variantLabel;
      return { ...line, name: itemTitle({ ...item, name: line.name, variantLabel }) };
    }),
  };
}
