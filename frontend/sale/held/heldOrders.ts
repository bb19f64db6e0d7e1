import type { ExchangeCredit } from "../../../shared/events/exchange";
import { roundQty } from "../../../shared/money/quantities";
import type { HeldOrder } from "../../../shared/records/heldOrder";
import type { CartLine } from "../../../shared/records/sale";
import type { CustomerSalesConfig } from "../../../shared/records/settings";
import { repriceCart } from "../../../shared/sale/prices";
import type { CustomerAccountDraft } from "../../../shared/sale/saleToBill";
import { NO_SPLIT } from "../../../shared/sale/splitPayments";
import { goodsHere } from "../draft/renewSale";
import type { SaleScreen } from "../draft/SaleScreenContext";
import { isAtCreditRate, saleCustomer } from "../draft/saleCustomer";
import { EMPTY_SALE, type SaleDraft, type SaleNow } from "../draft/saleDraft";

/** What of a sale comes back with a held bill. */
export type HeldSale = Pick<
  SaleDraft,
  Exclude<
    keyof typeof EMPTY_SALE,
    | "early"
    | "typedQuantity"
    | "unread"
    | "billEditing"
    | "searchedFor"
    | "addingCustomer"
    | "receiving"
    | "usedExchange"
    | "heldId"
  >
>;

/** What decides how much of a held sale comes back. */
export interface RestoringRole {
  canApplyOrderDiscount: boolean;
  canToggleTax: boolean;
  canWholesale: boolean;
  canSplitPayment: boolean;
  canCreditSale: boolean;
}

type Exchange = Pick<ExchangeCredit, "returnId">;

/** A sale as it is held. It gets its label when it is stored. */
export function heldOrderOf(
  { get, set }: SaleNow,
  { customer: account, exchanging: { used } }: Pick<SaleScreen, "customer"> & { exchanging: { used: Exchange | null } },
  now: Date,
): Omit<HeldOrder, "label"> {
  const goodsOf = goodsHere() === "" ? "" : get("goodsOf");
  const formerCustomer = get("formerCustomer");
  const chosenBefore = get("chosenBefore");
  set("heldId", (id) => id || crypto.randomUUID());
  return {
    id: get("heldId"),
    items: get("cart"),
    brought: get("brought"),
    time: now.toISOString(),
    discountInput: get("discountInput"),
    taxEnabled: get("cartTaxEnabled"),
    wholesale: get("wholesale"),
    account: account && { ...account, paid: Math.max(0, Number(account.paid) || 0) },
    showSplit: get("showSplit"),
    splitAmounts: get("splitAmounts"),
    paymentMethod: get("activePaymentMethod"),
    kissanCard: get("kissanCard"),
    ...(used && { exchangeReturnId: used.returnId }),
    ...(goodsOf !== null && { goodsOf }),
    ...(formerCustomer && { formerCustomer }),
    ...(chosenBefore && { chosenBefore }),
  };
}

/** A held bill as a sale again, at today's rights and settings. */
export function restoredSale(held: HeldOrder, role: RestoringRole, settings: CustomerSalesConfig): HeldSale {
  const creditSales = settings.creditSales && role.canCreditSale;
  const account = saleCustomer(restoredAccount(held), { ...settings, creditSales });
  const wholesale = role.canWholesale && held.wholesale;
  return {
    cart: repriceCart(held.items, wholesale, isAtCreditRate(account)),
    brought: held.brought ?? [],
    discountInput: role.canApplyOrderDiscount ? (held.discountInput ?? "") : "",
    cartTaxEnabled: role.canToggleTax ? (held.taxEnabled ?? true) : true,
    wholesale,
    account,
    formerCustomer: held.formerCustomer ?? null,
    chosenBefore: held.chosenBefore ?? null,
    showSplit: role.canSplitPayment && held.showSplit,
    splitAmounts: held.splitAmounts ?? NO_SPLIT,
    activePaymentMethod: held.paymentMethod || EMPTY_SALE.activePaymentMethod,
    kissanCard: held.kissanCard ?? null,
    prescription: null,
  };
}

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
