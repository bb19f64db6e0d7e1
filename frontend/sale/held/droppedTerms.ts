import type { CustomerSalesConfig } from "../../../shared/records/settings";
import { NO_SPLIT, SPLIT_TENDERS } from "../../../shared/sale/splitPayments";
import { TENDERS } from "../../../shared/sale/tenders";
import { READ_MS, showToast } from "../../core/showToast";
import { rupees } from "../../core/text/rupees";
import { saleCustomer } from "../draft/saleCustomer";
import { type DroppedTerms, EMPTY_SALE, type SaleNow, type SaleTerms } from "../draft/saleDraft";
import { isBorrowed } from "./fromHold";

/** What decides how much of a sale's terms somebody may sell it with. */
export interface RoleAtTill {
  canApplyOrderDiscount: boolean;
  canToggleTax: boolean;
  canWholesale: boolean;
  canSplitPayment: boolean;
  canCreditSale: boolean;
}

/** The terms as the role and the shop's settings allow them; what is allowed is the same object. */
export function allowedTerms(agreed: SaleTerms, role: RoleAtTill, settings: CustomerSalesConfig): SaleTerms {
  const creditSales = settings.creditSales && role.canCreditSale;
  const searchedFor = creditSales ? agreed.searchedFor : agreed.searchedFor && "cash";
  return {
    discountInput: role.canApplyOrderDiscount ? agreed.discountInput : "",
    cartTaxEnabled: role.canToggleTax ? agreed.cartTaxEnabled : true,
    wholesale: role.canWholesale && agreed.wholesale,
    account: saleCustomer(agreed.account, { ...settings, creditSales }),
    searchedFor: settings.customerSelection ? searchedFor : null,
    showSplit: role.canSplitPayment && agreed.showSplit,
    splitAmounts: role.canSplitPayment ? agreed.splitAmounts : NO_SPLIT,
  };
}

const KEYS = Object.keys({
  discountInput: true,
  cartTaxEnabled: true,
  wholesale: true,
  account: true,
  searchedFor: true,
  showSplit: true,
  splitAmounts: true,
} satisfies Record<keyof SaleTerms, true>) as readonly (keyof SaleTerms)[];

/** What of the agreed terms isn't allowed. */
export const notAllowed = (agreed: SaleTerms, allowed: SaleTerms): Partial<SaleTerms> =>
  Object.fromEntries(KEYS.filter((key) => agreed[key] !== allowed[key]).map((key) => [key, agreed[key]]));

/** Notes what was taken off the open sale, beside what it has lost before. */
export function noteDropped({ set }: SaleNow, { terms, ...more }: Partial<DroppedTerms>): void {
  set("dropped", (before) => ({ ...before, ...more, terms: { ...before?.terms, ...terms }, isAsked: undefined }));
}

/** What the sale still lacks of the terms that were taken off it: nobody has agreed on anything else since. */
export function stillDropped(sale: SaleNow): Partial<SaleTerms> {
  const { get } = sale;
  const { terms = {}, isCustomerGone = false } = get("dropped") ?? {};
  const customer = get("account");
  const isLacking = (key: keyof SaleTerms): boolean => {
    if (key === "account") {
      return customer ? customer.customerId === terms.account?.customerId && !customer.credit : isCustomerGone;
    }
    // Agreed for that order alone: with its last line it went back on hold, and the next goods can be anybody's.
    if (!isBorrowed(sale)) return false;
    return key === "searchedFor" ? !customer && get(key) !== terms[key] : get(key) === EMPTY_SALE[key];
  };
  return Object.fromEntries(KEYS.filter((key) => key in terms && isLacking(key)).map((key) => [key, terms[key]]));
}

/** The terms without the money that was typed as paid. */
export const withoutPayments = (terms: SaleTerms): SaleTerms => ({
  ...terms,
  account: terms.account && { ...terms.account, paid: "" },
  showSplit: false,
  splitAmounts: NO_SPLIT,
});

/** What was typed as paid, each with its name. */
export function typedPayments({ account, splitAmounts }: Pick<SaleTerms, "account" | "splitAmounts">): string[] {
  const split = SPLIT_TENDERS.map((tender) => [TENDERS[tender].name, splitAmounts[tender]] as const);
  return [["Paid now", account?.paid] as const, ...split].flatMap(([name, typed]) =>
    Number(typed) > 0 ? [`${name} ${rupees(Number(typed))}`] : [],
  );
}

/** The order is on hold: what was typed as paid can lie in the drawer, and is in no book. */
export function sayNotTaken(terms: Pick<SaleTerms, "account" | "splitAmounts">): void {
  const unpaid = typedPayments(terms);
  if (unpaid.length === 0) return;
  const advice = 'An advance is received under Customers, with "Receive Payment".';
  showToast.warning(`${unpaid.join(", ")}: typed for this order, and not taken yet. ${advice}`, READ_MS);
}

/** What the sale lacks since somebody else has agreed on it, in the cashier's words. */
export function droppedNames(sale: SaleNow): string[] {
  const { discountInput, cartTaxEnabled, wholesale, account, searchedFor, splitAmounts } = stillDropped(sale);
  const { tradeOffers = [] } = sale.get("dropped") ?? {};
  const lostOffers = sale.get("cart").some((line) => tradeOffers.includes(line.cartId) && !line.tradeDiscount);
  return [
    discountInput && `discount of ${rupees(Number(discountInput))}`,
    cartTaxEnabled === false && "tax exemption",
    wholesale && "wholesale rates",
    lostOffers && "trade offers",
    account && (account.credit ? `credit for ${account.name}` : `customer ${account.name}`),
    searchedFor === "credit" && "credit",
    ...typedPayments({ account: account ?? null, splitAmounts: splitAmounts ?? NO_SPLIT }),
  ].filter((each) => typeof each === "string" && each !== "") as string[];
}

/** What was typed as paid for the order and isn't on the bill, as long as nobody types it again. */
export function lostPayments(sale: SaleNow): readonly string[] {
  const typed = typedPayments({ account: sale.get("account"), splitAmounts: sale.get("splitAmounts") });
  return isBorrowed(sale) && typed.length === 0 ? (sale.get("dropped")?.payments ?? []) : [];
}
