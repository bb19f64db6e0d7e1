import type { CatalogueItem } from "../../catalogue/catalogueItem";
import { money } from "../../money/money";

/** What the stock is worth now, in rupees. */
export interface StockValue {
  items: number;
  units: number;
  cost: number;
  sale: number;
  profit: number;
  withGodown: boolean;
  godownCost: number;
  shopCost: number;
}

type ValuedItem = Pick<CatalogueItem, "stock" | "godownStock" | "cost" | "price" | "deletedAt">;

/** Less than nothing on hand is worth nothing, and the godown holds no more than there is. */
export function stockValuation(items: readonly ValuedItem[]): StockValue {
  const total = { items: 0, units: 0, cost: 0, sale: 0, godown: 0, godownCost: 0 };
  for (const item of items) {
    if (item.deletedAt) continue;
    const stock = Math.max(0, item.stock);
    const godown = Math.min(stock, Math.max(0, item.godownStock));
    total.items += 1;
    total.units += stock;
    total.cost += stock * item.cost;
    total.sale += stock * item.price;
    total.godown += godown;
    total.godownCost += godown * item.cost;
  }
  return {
    items: total.items,
    units: money(total.units),
    cost: money(total.cost),
    sale: money(total.sale),
    profit: money(total.sale - total.cost),
    withGodown: total.godown > 0,
    godownCost: money(total.godownCost),
    shopCost: money(total.cost - total.godownCost),
  };
}
