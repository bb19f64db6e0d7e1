import { isPendingExchange } from "../../../shared/events/exchange";
import type { CartLine, SaleOrder } from "../../../shared/records/sale";
import { Refusal } from "../../../shared/refusal";
import { isSameArticle } from "../../../shared/shopServer/restoredShop";
import type { ShopTurn } from "../commands/shopTurn";

/**
 * A bill from before the shop came back from a copy, as the shop can take it: since then, numbers of articles and customers
 * were given anew. One that the lost server had taken has no hurry, so a person looks at it if anything is different. Any
 * other is taken without the article, for its money lies in the drawer.
 */
export async function outlivedSale(
  shop: ShopTurn,
  order: SaleOrder,
  outlived: "taken" | "reviewed" | "waiting",
): Promise<SaleOrder> {
  if (await shop.record("pos_completed_orders", order.id)) return order;
  const others: CartLine[] = [];
  for (const line of order.items) if (!(await isStillThere(shop, line))) others.push(line);
  if (outlived === "taken") {
    const [other] = others;
    if (other) {
      throw new Refusal(
        `“${other.name}” is not the same article any more since the shop was brought back from a copy.`,
        "OTHER_ARTICLE",
      );
    }
    if (order.exchange && !(await isOpenExchange(shop, order.exchange.returnId))) {
      throw new Refusal("The goods that were given back for this bill are not in the shop any more.", "OTHER_ARTICLE");
    }
  }
  if (others.length > 0) {
    const anomalies = others.map((line) => ({
      type: "unknown_item" as const,
      line: order.items.indexOf(line) + 1,
      name: line.name,
    }));
    await shop.noteForReview(order, anomalies);
  }
  const items = order.items.map((line) => (others.includes(line) ? { ...line, productId: null } : line));
  return (await isSameCustomer(shop, order)) ? { ...order, items } : { ...order, items, customerId: undefined };
}

async function isStillThere(shop: ShopTurn, line: CartLine): Promise<boolean> {
  if (line.productId == null) return true;
  const variant = await shop.record("pos_variants", line.productId);
  const product = variant && (await shop.record("pos_products", variant.productId));
  return isSameArticle(line, variant, product);
}

async function isOpenExchange(shop: ShopTurn, returnId: string): Promise<boolean> {
  const credit = await shop.record("pos_returns", returnId);
  return credit !== undefined && isPendingExchange(credit);
}

async function isSameCustomer(shop: ShopTurn, { customerId, customerName }: SaleOrder): Promise<boolean> {
  if (!customerId) return true;
  const customer = await shop.record("pos_customers", customerId);
  return customer?.name === customerName;
}
