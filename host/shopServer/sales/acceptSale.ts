import type { SaleAnomaly } from "../../../shared/bridge/salesReview";
import { isSellableStatus } from "../../../shared/catalogue/isSellableStatus";
import { localDay, startOfDay } from "../../../shared/day/businessDay";
import { settleExchange } from "../../../shared/events/exchange";
import { saleRows } from "../../../shared/events/sale";
import { wholePaisa } from "../../../shared/money/money";
import type { Variant } from "../../../shared/records/product";
import type { CartLine, SaleOrder } from "../../../shared/records/sale";
import { Refusal } from "../../../shared/refusal";
import { lessSold } from "../../../shared/sale/lessSold";
import { stableEditJson } from "../../../shared/stableJson";
import type { ShopTurn } from "../commands/shopTurn";
import { countedOn } from "./countedOn";

/** A sale that comes later than this was made without the server. */
const LATE = 60_000;
const A_WEEK = 7 * 24 * 3_600_000;

interface Circumstances {
  /** What somebody should look at, as far as it is known before. */
  noticed: readonly SaleAnomaly[];
  /** It lay in a drawer that was counted already. */
  keepsDay: boolean;
  /** By how much the counter's clock is ahead of the server's, in milliseconds. */
  clockAhead: number;
}

/**
 * Takes a sale that a counter has made by itself, whatever has changed meanwhile: its money is in the drawer. What somebody
 * should look at is noted. Only another bill under the same number is refused.
 */
export async function acceptSale(
  shop: ShopTurn,
  sent: SaleOrder,
  { noticed, keepsDay, clockAhead }: Circumstances,
): Promise<void> {
  const known = await shop.record("pos_completed_orders", sent.id);
  if (known) return recognise(known, sent);
  // No till sells on credit by itself, and nobody is signed in here: by that, it could write off what anybody owes.
  if (sent.khata) throw new Refusal("A bill on credit needs somebody who is signed in: enter it again.");

  const anomalies = [...noticed];
  const soldOn = sent.businessDate || localDay(new Date(sent.time));
  const day = keepsDay ? soldOn : await countedOn(shop, { id: sent.id, day: soldOn, time: Date.parse(sent.time) });
  const order = day === soldOn ? sent : { ...sent, businessDate: day };
  const soldAt = new Date(order.time);
  const variants = await takeFromStock(shop, order, anomalies);
  const exchange = await settle(shop, order, { now: soldAt, day }, anomalies);
  shop.write(await shop.keepingAccountsListed(saleRows(order, { variants, exchange, day, at: soldAt })));
  if (await wasCountedSince(shop, soldSince(sent, clockAhead, shop.now), variants))
    anomalies.push({ type: "counted_since" });
  if (anomalies.length > 0) await shop.noteForReview(order, anomalies);
}

function recognise(known: SaleOrder, order: SaleOrder): void {
  const isSame = order.checkoutFingerprint
    ? known.checkoutFingerprint === order.checkoutFingerprint
    : stableEditJson(known.items) === stableEditJson(order.items) && known.total === order.total;
  if (isSame) return;
  throw new Refusal(`The shop server has another bill with the number ${order.id}.`, "REQUEST_CONFLICT");
}

async function takeFromStock(shop: ShopTurn, order: SaleOrder, anomalies: SaleAnomaly[]): Promise<Variant[]> {
  const left = new Map<number, Variant>();
  for (const [place, line] of order.items.entries()) {
    if (line.productId == null) continue;
    const about = { line: place + 1, name: line.name, variantId: line.productId };
    const variant = left.get(line.productId) ?? (await shop.record("pos_variants", line.productId));
    if (!variant) {
      anomalies.push({ type: "unknown_item", ...about });
      continue;
    }
    const sold = lessSold(variant, line);
    left.set(line.productId, sold);
    if (variant.deletedAt || !isSellableStatus(variant.status ?? "Active")) {
      anomalies.push({ type: "item_stopped", ...about });
    }
    if (sold.stock < 0) {
      anomalies.push({ type: "negative_stock", ...about, stockMilli: Math.round(sold.stock * 1000) });
    }
    anomalies.push(...otherPrice(line, place, variant));
  }
  return [...left.values()];
}

/** Notes a line of a bill that wasn't sold at the price that its article has now. */
export function otherPrice(line: CartLine, place: number, { id: variantId, price }: Variant): SaleAnomaly[] {
  const sold = listPrice(line);
  if (sold === undefined || wholePaisa(sold) === wholePaisa(price)) return [];
  const prices = { soldPaisa: wholePaisa(sold), serverPaisa: wholePaisa(price) };
  return [{ type: "price_differs", line: place + 1, name: line.name, variantId, ...prices }];
}

/** What the counter took for the product's price. Rates for dealers and for credit are other ones. */
const listPrice = ({ originalPrice, price, wholesale, udhaar }: CartLine) =>
  wholesale || udhaar ? undefined : (originalPrice ?? price);

async function settle(
  shop: ShopTurn,
  { id, exchange, total }: SaleOrder,
  when: { now: Date; day: string },
  anomalies: SaleAnomaly[],
) {
  if (!exchange) return undefined;
  const exchanged = await shop.record("pos_returns", exchange.returnId);
  const returnedBill = exchange.orderId ? await shop.record("pos_completed_orders", exchange.orderId) : undefined;
  try {
    return settleExchange({ exchanged, returnedBill }, total, when, id);
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
    anomalies.push({ type: "exchange_used" });
    return undefined;
  }
}

/** Goods that were sold before a count that didn't know of it left the stock twice. */
async function wasCountedSince(shop: ShopTurn, soldAt: number, variants: readonly Variant[]): Promise<boolean> {
  if (shop.now.getTime() - soldAt < LATE) return false;
  // They are found by the day on which they were begun.
  const audits = await shop.records("pos_stock_audits", { since: localDay(soldAt - A_WEEK) });
  return audits.some(
    ({ completedAt = "", entries }) =>
      Date.parse(completedAt) > soldAt && variants.some(({ id }) => entries?.[id]?.physicalCount != null),
  );
}

/**
 * When it was sold by the server's clock, at the earliest. A counter whose clock begins anew with each start knows the day
 * alone, and one whose clock was set since the sale can't say what it had shown.
 */
function soldSince({ time, businessDate = "" }: SaleOrder, clockAhead: number, now: Date): number {
  const [sold, day] = [Date.parse(time), startOfDay(businessDate)];
  if (day - sold > A_WEEK) return day;
  const soldHere = sold - clockAhead;
  return soldHere > now.getTime() ? sold : soldHere;
}
