import { calendarBusinessDay } from "../../../shared/day/businessDay";
import { isPaidWithBill } from "../../../shared/events/customerAccount";
import type { ExchangeCredit } from "../../../shared/events/exchange";
import { sameId } from "../../../shared/ids";
import { roundQty } from "../../../shared/money/quantities";
import type { HeldOrder } from "../../../shared/records/heldOrder";
import type { CartLine } from "../../../shared/records/sale";
import type { CustomerSalesConfig } from "../../../shared/records/settings";
import { repriceCart } from "../../../shared/sale/prices";
import type { CustomerAccountDraft } from "../../../shared/sale/saleToBill";
import { NO_SPLIT } from "../../../shared/sale/splitPayments";
import { currentBusinessDay } from "../../core/providers/businessDayClient";
import { sharedRows } from "../../core/store/storeClient";
import { goodsHere } from "../draft/renewSale";
import type { SaleScreen } from "../draft/SaleScreenContext";
import { isAtCreditRate } from "../draft/saleCustomer";
import { EMPTY_SALE, type SaleDraft, type SaleNow, type SaleTerms } from "../draft/saleDraft";
import {
  allowedTerms,
  notAllowed,
  type RoleAtTill,
  stillDropped,
  typedPayments,
  withoutPayments,
} from "./droppedTerms";

/** What of a sale comes back with a held order. */
export type HeldSale = Pick<
  SaleDraft,
  Exclude<
    keyof typeof EMPTY_SALE,
    | "early"
    | "typedQuantity"
    | "unread"
    | "billEditing"
    | "addingCustomer"
    | "receiving"
    | "usedExchange"
    | "beforeCard"
  >
>;

type Exchange = Pick<ExchangeCredit, "returnId">;

/** A sale as it is held, with what was only taken off it for whoever is at the till. It gets its label when it is stored. */
export function heldOrderOf(
  sale: SaleNow,
  { customer, exchanging: { used } }: Pick<SaleScreen, "customer"> & { exchanging: { used: Exchange | null } },
  now: Date,
): Omit<HeldOrder, "label" | "lastIn"> {
  const { get, set } = sale;
  const { account = customer, searchedFor = get("searchedFor"), ...dropped } = stillDropped(sale);
  const goodsOf = goodsHere() === "" ? "" : get("goodsOf");
  const formerCustomer = get("formerCustomer");
  const chosenBefore = get("chosenBefore");
  const refused = get("refused");
  set("heldId", (id) => id || crypto.randomUUID());
  return {
    id: get("heldId"),
    items: get("cart"),
    brought: get("brought"),
    time: now.toISOString(),
    businessDate: currentBusinessDay(),
    discountInput: dropped.discountInput ?? get("discountInput"),
    taxEnabled: dropped.cartTaxEnabled ?? get("cartTaxEnabled"),
    wholesale: dropped.wholesale ?? get("wholesale"),
    account: account && { ...account, paid: Math.max(0, Number(account.paid) || 0) },
    ...(account && { paidApart: paymentsOf(account) }),
    ...(searchedFor && !account && { searchedFor }),
    showSplit: dropped.showSplit ?? get("showSplit"),
    splitAmounts: dropped.splitAmounts ?? get("splitAmounts"),
    paymentMethod: get("activePaymentMethod"),
    kissanCard: get("kissanCard"),
    ...(used && { exchangeReturnId: used.returnId }),
    ...(goodsOf !== null && { goodsOf }),
    ...(formerCustomer && { formerCustomer }),
    ...(chosenBefore && { chosenBefore }),
    ...(refused.length > 0 && { refused }),
  };
}

/** What a held order has to be compared with when it comes back. */
interface Now {
  role: RoleAtTill;
  settings: CustomerSalesConfig;
  /** What was typed as paid can have been received since, and would count twice. */
  isPaymentOld: boolean;
}

/** A held order as a sale again, at today's rights and settings. */
export function restoredSale(held: HeldOrder, { role, settings, isPaymentOld }: Now): HeldSale {
  const asHeld = heldTerms(held);
  const agreed = isPaymentOld ? withoutPayments(asHeld) : asHeld;
  const allowed = allowedTerms(agreed, role, settings);
  return {
    ...allowed,
    cart: repriceCart(held.items, allowed.wholesale, isAtCreditRate(allowed.account)),
    brought: held.brought ?? [],
    formerCustomer: held.formerCustomer ?? null,
    chosenBefore: held.chosenBefore ?? null,
    activePaymentMethod: held.paymentMethod || EMPTY_SALE.activePaymentMethod,
    kissanCard: held.kissanCard ?? null,
    prescription: null,
    refused: held.refused ?? [],
    heldId: held.id,
    borrowed: { id: held.id, label: held.label, items: held.items },
    dropped: {
      terms: notAllowed(agreed, allowed),
      ...(agreed.account && !allowed.account && { isCustomerGone: true }),
      payments: isPaymentOld ? typedPayments(asHeld) : [],
    },
  };
}

const heldTerms = (held: HeldOrder): SaleTerms => ({
  discountInput: held.discountInput ?? "",
  cartTaxEnabled: held.taxEnabled ?? true,
  wholesale: held.wholesale,
  account: restoredAccount(held),
  searchedFor: held.searchedFor ?? null,
  showSplit: held.showSplit,
  splitAmounts: held.splitAmounts ?? NO_SPLIT,
});

/**
 * How many payments a customer has made apart from a bill, at all or since a time. What was paid with one, be it withdrawn
 * since, is no money that was typed for another.
 */
const paymentsOf = (customer: HeldOrder["account"] | CustomerAccountDraft, since?: string): number =>
  sharedRows("pos_ledger_txns").filter(
    (row) =>
      row.party === "customer" &&
      row.type === "receipt" &&
      !isPaidWithBill(row) &&
      sameId(row.partyId, customer?.customerId) &&
      (since === undefined || (row.createdAt ?? "") > since),
  ).length;

/**
 * Whether money that was typed for a held order can be in a book by now: on another day, or once its customer has paid
 * something. That is counted, for the PC that has received it can have another time.
 */
export const isPaymentOld = (held: HeldOrder): boolean =>
  (held.businessDate ?? calendarBusinessDay(held.time)) !== currentBusinessDay() ||
  // Where the drawer was counted at noon, the afternoon and the next day have the same date.
  calendarBusinessDay(held.time) !== calendarBusinessDay(new Date()) ||
  // An older order has no count: there, the clocks have to do.
  (held.paidApart ?? 0) !== paymentsOf(held.account, held.paidApart === undefined ? held.time : undefined);

function restoredAccount({ account }: HeldOrder): CustomerAccountDraft | null {
  return account && { ...account, paid: account.paid ? String(account.paid) : "" };
}

/** What has come into a cart since it looked like `before`. */
export function addedSince(before: readonly CartLine[], cart: readonly CartLine[]): CartLine[] {
  const quantities = new Map(before.map((line) => [line.cartId, line.quantity]));
  return cart.flatMap((line) => {
    const quantity = roundQty(line.quantity - (quantities.get(line.cartId) ?? 0));
    return quantity > 0 ? [{ ...line, quantity }] : [];
  });
}
