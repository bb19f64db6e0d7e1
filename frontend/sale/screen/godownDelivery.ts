import { roundQty } from "../../../shared/money/quantities";
import type { CartLine } from "../../../shared/records/sale";
import { type CatalogueItem, dukaanOf, godownOf } from "../../catalogue";
import { soldItems } from "../checkout/validateCheckoutCatalogue";

/** Where a line's goods come from, and what there is of them. */
export type Delivery = Required<Pick<CartLine, "fromGodown" | "dukaanStock" | "godownStock" | "stock">>;

/** A line stays where it is served from; a new one comes from the godown only when the shop has none. */
export function deliveryOf(item: CatalogueItem, line: CartLine | undefined): Delivery {
  const dukaanStock = dukaanOf(item);
  const godownStock = godownOf(item);
  const fromGodown = line ? line.fromGodown === true : dukaanStock <= 0 && godownStock > 0;
  return { fromGodown, dukaanStock, godownStock, stock: fromGodown ? godownStock : dukaanStock };
}

/** The cart with a place for the lines that came into it before the shop had a godown; the same cart where none did. */
export function withDeliveries(cart: readonly CartLine[], products: readonly CatalogueItem[]): readonly CartLine[] {
  const unplaced = cart.filter(({ fromGodown }) => fromGodown === undefined);
  const items = unplaced.length > 0 ? soldItems(unplaced, products) : new Map<number, CatalogueItem>();
  if (items.size === 0) return cart;
  return cart.map((line) => {
    const item = line.fromGodown === undefined ? items.get(line.productId ?? 0) : undefined;
    return item ? { ...line, ...deliveryOf(item, undefined) } : line;
  });
}

/** The cart of a shop whose godown was switched off: all goods lie in the shop. The same cart where none had a place. */
export function withoutDeliveries(cart: readonly CartLine[]): readonly CartLine[] {
  if (cart.every(({ fromGodown }) => fromGodown === undefined)) return cart;
  return cart.map(({ fromGodown, dukaanStock = 0, godownStock = 0, ...line }) =>
    fromGodown === undefined ? line : { ...line, stock: roundQty(dukaanStock + godownStock) },
  );
}

/** The line served from the other place, as far as that has enough; null when there is nothing. */
export function deliverFrom(line: CartLine, fromGodown: boolean): CartLine | null {
  const stock = (fromGodown ? line.godownStock : line.dukaanStock) ?? 0;
  return stock > 0 ? { ...line, fromGodown, stock, quantity: Math.min(line.quantity, stock) } : null;
}
