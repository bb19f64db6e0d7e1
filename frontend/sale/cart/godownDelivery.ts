import type { CartLine } from "../../../shared/records/sale";
import { type CatalogueItem, dukaanOf, godownOf, itemOfId } from "../../catalogue";
import { otherBatchAt } from "../scan/autoBatch";
import { addLine, cartIdOf } from "./lines";

/** Where a line's goods come from, and what there is of them. */
type Delivery = Required<Pick<CartLine, "fromGodown" | "dukaanStock" | "godownStock" | "stock">>;

/** A line stays where it is served from; a new one comes from the godown only when the shop has none. */
export function deliveryOf(item: CatalogueItem, line: Pick<CartLine, "fromGodown"> | undefined): Delivery {
  const dukaanStock = dukaanOf(item);
  const godownStock = godownOf(item);
  const fromGodown = line ? line.fromGodown === true : dukaanStock <= 0 && godownStock > 0;
  return { fromGodown, dukaanStock, godownStock, stock: fromGodown ? godownStock : dukaanStock };
}

/** What a line can be delivered with from the place where it doesn't come from now. */
interface Elsewhere {
  /** Where its own batch isn't there: the first to expire that has no line yet. */
  batch?: CatalogueItem;
  stock: number;
}

export function elsewhere(line: CartLine, cart: readonly CartLine[], products: readonly CatalogueItem[]): Elsewhere {
  const { fromGodown, dukaanStock = 0, godownStock = 0, productId = null } = line;
  const stock = fromGodown ? dukaanStock : godownStock;
  const item = stock > 0 ? undefined : itemOfId(products, productId);
  if (!item) return { stock };
  const stockOf = fromGodown ? dukaanOf : godownOf;
  const hasLine = (batch: CatalogueItem) => cart.some(({ cartId }) => cartId === cartIdOf(batch));
  const batch = otherBatchAt(item, products, stockOf, hasLine);
  return batch ? { batch, stock: stockOf(batch) } : { stock };
}

/** The line with as much of another batch, which has a price of its own. */
export function withBatch(line: CartLine, batch: CatalogueItem, fromGodown: boolean): CartLine {
  const delivery = deliveryOf(batch, { ...line, fromGodown });
  const [fresh = line] = addLine([], { ...batch, stock: delivery.stock }, line.quantity) ?? [];
  const { tradeDiscount, tradeDiscountPercent, rxOk, rxInfo } = line;
  return { ...fresh, ...delivery, tradeDiscount, tradeDiscountPercent, ...(rxOk && { rxOk, rxInfo }) };
}
