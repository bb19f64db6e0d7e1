import type { SaleAnomaly } from "../../../shared/bridge/salesReview";
import { isPendingExchange } from "../../../shared/events/exchange";
import { money } from "../../../shared/money/money";
import type { CartLine, SaleOrder } from "../../../shared/records/sale";
import { Refusal } from "../../../shared/refusal";
import { paidAlone } from "../../../shared/sale/tenders";
import { isSameArticle, isSameCustomer, paidByReturn } from "../../../shared/shopServer/restoredShop";
import type { ShopTurn } from "../commands/shopTurn";
import { wasSeenTo } from "../copies/keptApart";

/** As the shop can take it, and what somebody should look at. */
interface TakenSale {
  order: SaleOrder;
  noticed: readonly SaleAnomaly[];
}

/**
 * A bill from before the shop came back from a copy: since then, numbers of articles and customers were given anew. One
 * that the lost server had taken has no hurry, so a person looks at it if anything is different. Any other is taken
 * without the article, for its money lies in the drawer.
 */
export async function outlivedSale(
  shop: ShopTurn,
  order: SaleOrder,
  outlived: "taken" | "reviewed" | "waiting",
): Promise<TakenSale> {
  if (await shop.record("pos_completed_orders", order.id)) return { order, noticed: [] };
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
  const items = order.items.map((line) => (others.includes(line) ? { ...line, productId: null } : line));
  const customerId = (await isCustomerThere(shop, order)) ? order.customerId : undefined;
  const isReturnLost = order.exchange && !(await shop.record("pos_returns", order.exchange.returnId));
  const paid = isReturnLost && !order.exchange?.khata ? paidWithReturn(order) : order;
  const noticed = others.map(
    (line): SaleAnomaly => ({ type: "unknown_item", line: order.items.indexOf(line) + 1, name: line.name }),
  );
  if (paid !== order) noticed.push({ type: "return_lost" });
  if (wasSeenTo(shop, order.id)) noticed.push({ type: "entered_again" });
  return { order: { ...paid, items, customerId }, noticed };
}

/** A replacement bill whose return the copy lacks: together they leave in the drawer what lies there. */
function paidWithReturn({ exchange, ...order }: SaleOrder): SaleOrder {
  const used = paidByReturn({ ...order, exchange });
  const payments = order.payments ?? paidAlone(order.paymentMethod, money(order.total - used));
  const paymentMethod = order.paymentMethod === "Cash" ? "Cash" : "Split";
  return { ...order, paymentMethod, payments: { ...payments, cash: money(payments.cash + used) } };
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

async function isCustomerThere(shop: ShopTurn, order: SaleOrder): Promise<boolean> {
  const { customerId, customerName: name, customerPhone: phone } = order;
  return !customerId || isSameCustomer({ name, phone }, await shop.record("pos_customers", customerId));
}
