import type { SaleAnomaly } from "../../../shared/bridge/salesReview";
import type { ShopAnswer } from "../../../shared/bridge/shopCommands";
import { editBill } from "../../../shared/events/billEdit";
import { creditLimitProblem, customerDue } from "../../../shared/events/customerAccount";
import { owedAfter } from "../../../shared/events/exchange";
import { sell } from "../../../shared/events/sale";
import { returnSoldGoods } from "../../../shared/events/saleReturn";
import { undoWithdrawnSale } from "../../../shared/events/withdrawnSale";
import { money } from "../../../shared/money/money";
import { BILL_EDIT_RIGHTS, billEditRights } from "../../../shared/people/roles";
import type { SaleOrder } from "../../../shared/records/sale";
import { Refusal } from "../../../shared/refusal";
import { buildInstallmentPlan } from "../../../shared/sale/installments";
import type { ShopAction } from "../../../shared/shopServer/commandSchema";
import { partyKey } from "../database/storedRow";
import { otherPrice } from "../sales/acceptSale";
import type { ShopTurn } from "./shopTurn";

type Action<Kind extends ShopAction["kind"]> = Extract<ShopAction, { kind: Kind }>;

/** A sale on a customer's account, priced by the shop's present tax and booked to the paisa. */
export async function sellOnCredit(shop: ShopTurn, { order, pricing }: Action<"credit">): Promise<ShopAnswer> {
  shop.requirePos("canCompleteSale", "canCreditSale");
  await shop.expect("server:taxPolicy", "", pricing.policyRevision, "Tax & GST");
  const account = await accountOf(shop, order);
  const sold: SaleOrder = { ...order, ...account, serverCreditRequestId: shop.caller.requestId };
  shop.logSale(order);
  const booked = await shop.perform(sell, { order: sold, bookedTo: "paisa" });
  await notePrices(shop, booked);
  return { order: booked };
}

/** A cart keeps the prices that it was filled with. The owner reads of a newer one, as with a sale for cash. */
async function notePrices(shop: ShopTurn, order: SaleOrder): Promise<void> {
  const noted: SaleAnomaly[] = [];
  for (const [place, line] of order.items.entries()) {
    const variant = line.productId == null ? undefined : await shop.record("pos_variants", line.productId);
    if (variant) noted.push(...otherPrice(line, place, variant));
  }
  if (noted.length > 0) await shop.noteForReview(order, noted);
}

/** What the sale does to the account as it is now; the counter may have seen an older one. */
async function accountOf(shop: ShopTurn, { customerId, total, exchange, khata, installment }: SaleOrder) {
  const customer = await shop.record("pos_customers", customerId);
  if (!customerId || !customer || customer.deletedAt) throw new Refusal("Customer not found.");
  const due = Math.max(0, money(total - (exchange?.amount ?? 0)));
  const paid = money(khata?.paid ?? 0);
  if (!(paid >= 0 && paid <= due)) throw new Refusal("The advance must not be more than the bill.");
  const plan =
    installment &&
    buildInstallmentPlan(due, paid, Number(installment.months), Number(installment.markupPercent), shop.now);
  const previous = customerDue(await ledgerOf(shop, customerId), customerId);
  const onKhata = money(due - paid + (plan?.markup ?? 0));
  const problem = creditLimitProblem(customer.creditLimit, previous, onKhata);
  if (problem) throw new Refusal(problem);
  const balance = owedAfter(previous + onKhata, exchange, total);
  return { khata: { previous, paid, onKhata, balance }, installment: plan };
}

const ledgerOf = async (shop: ShopTurn, customerId: string) =>
  await shop.records("pos_ledger_txns", { party: partyKey("customer", customerId) });

export async function editShopBill(shop: ShopTurn, { orderId, request }: Action<"billEdit">): Promise<ShopAnswer> {
  shop.requireFeature("Orders", "edit");
  shop.requirePos(...BILL_EDIT_RIGHTS);
  const bill = await ownBill(shop, orderId, "edited");
  const edited = await shop.perform(editBill, { bill, request: { ...request, user: shop.user } });
  shop.requirePos(...billEditRights(bill.items, edited));
  const serverBillEditRequestId = shop.caller.requestId;
  return {
    order: await shop.amend("pos_completed_orders", orderId, { serverBillEditRequestId }),
  };
}

export async function takeGoodsBack(shop: ShopTurn, action: Action<"return">): Promise<ShopAnswer> {
  const isCancellation = action.orderCancellation || action.uncollected;
  shop.requirePos("canProcessReturn", ...(isCancellation ? (["canCancelOrders"] as const) : []));
  if (isCancellation) await ownBill(shop, action.orderId, "cancelled");
  const { kind: _kind, ...request } = action;
  const id = returnIdOf(shop);
  const saleReturn = await shop.perform(returnSoldGoods, { ...request, id, user: shop.user, bookedTo: "paisa" });
  await shop.amend("pos_returns", id, { serverReturnRequestId: shop.caller.requestId });
  return { saleReturn };
}

const returnIdOf = ({ now, caller }: ShopTurn) =>
  `RTN-${now.getTime()}-${caller.requestId.replaceAll("-", "").slice(0, 6)}`;

/**
 * Cancels a sale on credit that a cashier has withdrawn. That is no matter of her rights: she was told that it doesn't
 * count. Where it can't be cancelled any more, the administrator gets to see it. Answers whether it still counts.
 */
export async function cancelWithdrawnSale(shop: ShopTurn, orderId: string): Promise<boolean> {
  const bill = await shop.record("pos_completed_orders", orderId);
  if (!bill || bill.status === "fully_returned") return false;
  try {
    await ownBill(shop, orderId, "cancelled");
    const returnId = returnIdOf(shop);
    await shop.perform(undoWithdrawnSale, { bill, returnId });
    await shop.amend("pos_returns", returnId, { serverReturnRequestId: shop.caller.requestId });
    return false;
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
    await shop.noteForReview(bill, [{ type: "withdrawn" }]);
    return true;
  }
}

/** Money of a bill lies in the drawer of the counter that has made it. */
async function ownBill(shop: ShopTurn, orderId: string, change: string): Promise<SaleOrder> {
  const bill = await shop.record("pos_completed_orders", orderId);
  if (!bill) throw new Refusal("Original bill no longer exists.");
  const maker = await shop.counterOf("pos_completed_orders", orderId);
  if (maker !== shop.caller.counter)
    throw new Refusal(`This bill was made at ${maker}. It can only be ${change} there.`);
  return bill;
}
