/*
 * Carries out what a counter asks about a customer: saving or archiving one, writing on the
 * account by hand, and taking, correcting or cancelling a payment. Each exported function checks
 * the caller's rights, then what is stored, and only then hands a shared event to `shop.perform`,
 * so a refusal comes before anything is written. Corrections and cancellations go through
 * `atItsCounter`, whose result tells the event under which counter to run. The caller's request id
 * serves as the form, entry or payment id of whatever is new.
 */
import type { ShopAnswer } from "../../../shared/bridge/shopCommands";
import { removeCustomer, saveCustomer } from "../../../shared/events/customer";
import { cancelPayment, correctPayment, newPaymentId, receivePayment } from "../../../shared/events/customerPayment";
import { NO_CREDIT_BY_HAND, recordCustomerEntry } from "../../../shared/events/ledgerEntry";
import type { Customer } from "../../../shared/records/party";
import { Refusal } from "../../../shared/refusal";
import type { ShopAction } from "../../../shared/shopServer/commandSchema";
import { dayByClocks } from "../sales/countedOn";
import type { ShopTurn } from "./shopTurn";

/**
 * Picks one member of the union by its `kind`: `Action<"archive">` has only the fields of an
 * archive request, so a handler can't read those of another kind.
 */
type Action<Kind extends ShopAction["kind"]> = Extract<ShopAction, { kind: Kind }>;

const GONE = "Customer not found.";

/**
 * A null `localId` means a new customer. An opening amount above 0 needs the account right
 * besides, and one on the "advance" side needs an administrator; with amount 0 the side doesn't
 * matter.
 */
export async function saveShopCustomer(shop: ShopTurn, action: Action<"profile">): Promise<ShopAnswer> {
  const { localId, expectedRevision, profile, opening } = action;
  shop.requireFeature("Customers", localId === null ? "create" : "edit");
  if (opening.amount > 0) shop.requireFeature("Customers", "account");
  if (opening.amount > 0 && opening.side === "advance" && !shop.caller.account.isAdmin) {
    throw new Refusal(NO_CREDIT_BY_HAND, "NOT_ALLOWED");
  }
  if (!profile.name.trim()) throw new Refusal("Enter the customer's name.");
  // An edit passes on the stored customer, a new one passes undefined. The lookup also refuses a
  // revision that is out of date.
  const customer = localId === null ? undefined : await customerOf(shop, localId, expectedRevision);
  const saved = await shop.perform(
    saveCustomer,
    { customer, formId: shop.caller.requestId, details: profile, opening },
    { edits: ["pos_customers"] },
  );
  return { customerId: String(saved) };
}

export async function archiveCustomer(shop: ShopTurn, action: Action<"archive">): Promise<ShopAnswer> {
  shop.requireFeature("Customers", "delete");
  const customer = await customerOf(shop, action.localId, action.expectedRevision || null);
  // This must come before the removal: an account that is still open stops the archive while the
  // customer is untouched.
  await shop.refuseOpenAccount("customer", customer);
  await shop.perform(removeCustomer, customer, { edits: ["pos_customers"] });
  return {};
}

/** With revision null, or 0, the counter has not seen one: then whatever is stored will do. */
async function customerOf(shop: ShopTurn, localId: number, expected: number | null): Promise<Customer> {
  // Existence is checked before the revision, so a customer who is gone gets that message and not
  // one about a changed record.
  const customer = await shop.record("pos_customers", localId);
  if (!customer) throw new Refusal(GONE);
  if (expected !== null) await shop.expect("pos_customers", localId, expected, "This customer");
  return customer;
}

/** An entry by hand: for money that came in, the screens have a form of its own. */
export async function enterOnAccount(
  shop: ShopTurn,
  { localId, type, ...entry }: Action<"entry">,
): Promise<ShopAnswer> {
  shop.requireAdmin();
  shop.requireFeature("Customers", "account");
  if (!(await shop.record("pos_customers", localId))) throw new Refusal(GONE);
  // `kind` only chose this handler and is dropped, so that it doesn't travel into the entry with
  // the other fields.
  const { kind: _kind, ...fields } = entry;
  await shop.perform(recordCustomerEntry, {
    ...fields,
    id: shop.caller.requestId,
    type,
    customerId: String(localId),
    userName: shop.user,
    isLedgerOnly: true,
  });
  return {};
}

/**
 * The account feature is asked for on every call; an administrator skips only the counter
 * permission. Receiving, correcting and cancelling share this check.
 */
function requireReceiving(shop: ShopTurn): void {
  shop.requireFeature("Customers", "account");
  if (!shop.caller.account.isAdmin) shop.requirePos("canReceivePayment");
}

export async function receiveFromCustomer(shop: ShopTurn, action: Action<"receive">): Promise<ShopAnswer> {
  requireReceiving(shop);
  // `kind` and the action's own `requestId` stay out of the payment. Its id comes from the
  // caller's request id below.
  const { kind: _kind, requestId: _requestId, localId, ...payment } = action;
  const id = newPaymentId(shop.caller.requestId);
  // Dated by a clock that is ahead, cash would be missing among the payments of the day whose drawer has it. A cheque can
  // be dated ahead on purpose.
  const isCash = payment.method === "cash";
  // Cash dated tomorrow by a counter's clock is entered under today, while a cheque dated seven
  // days ahead keeps its date.
  const date = isCash ? await dayByClocks(shop, { day: payment.date, time: shop.now.getTime() }) : payment.date;
  await shop.perform(
    receivePayment,
    { ...payment, date, id, customerId: String(localId), userName: shop.user },
    { edits: ["pos_ledger_txns"] },
  );
  return {};
}

/**
 * Closed is a payment by the counter that took the money, so its own days decide. It lies in the drawer there, where a
 * cashier of another counter can neither count nor take it.
 */
async function atItsCounter(shop: ShopTurn, id: string, expected: number | null) {
  requireReceiving(shop);
  const counter = await shop.counterOf("pos_ledger_txns", id);
  if (!counter) throw new Refusal("Payment not found.");
  // For a payment taken at Main PC, a cashier at another counter is refused, but an administrator
  // goes on, and the change still runs under Main PC.
  if (!shop.caller.account.isAdmin && counter !== shop.caller.counter) {
    throw new Refusal(
      `This payment was taken at ${counter}. Change it there, or ask the administrator.`,
      "NOT_ALLOWED",
    );
  }
  // Neither null nor 0 is compared, so a counter that has seen no revision may still change the
  // payment.
  if (expected) await shop.expect("pos_ledger_txns", id, expected, "This payment");
  return { counter, edits: ["pos_ledger_txns"] as const };
}

export async function correctReceipt(shop: ShopTurn, action: Action<"editReceipt">): Promise<ShopAnswer> {
  const { receiptId: id, expectedRevision, amount, method, refNo } = action;
  // The event runs with this result as its options, so the checks can't be left out without losing
  // the counter that it belongs to.
  const place = await atItsCounter(shop, id, expectedRevision);
  await shop.perform(correctPayment, { id, amount, method, refNo }, place);
  return {};
}

export async function cancelReceipt(shop: ShopTurn, action: Action<"cancelReceipt">): Promise<ShopAnswer> {
  const place = await atItsCounter(shop, action.receiptId, action.expectedRevision);
  await shop.perform(cancelPayment, { id: action.receiptId }, place);
  return {};
}
