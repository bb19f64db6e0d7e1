import { useMemo, useSyncExternalStore } from "react";
import type { Brought, ChosenBefore, FormerCustomer, HeldOrder, RefusedGoods } from "../../../shared/records/heldOrder";
import type { CartLine, SaleOrder, SplitAmounts } from "../../../shared/records/sale";
import type { CustomerAccountDraft, KissanCardDraft } from "../../../shared/sale/saleToBill";
import { NO_SPLIT } from "../../../shared/sale/splitPayments";
import { type DraftStore, useDrafts, usePosDraftState } from "../../core/posDrafts";
import { type NextValue, resolved } from "../../core/store/nextValue";
import type { UsedExchange } from "../../returns";

/** The saved bill that is open for editing. */
export interface BillEditing {
  order: SaleOrder;
  /** What was given back of it, by `cartId`. */
  returned: ReadonlyMap<string, number>;
  /** By which the store knows that nobody has changed the bill since. */
  snapshot: string;
}

/** A code that was scanned or typed; without one, the press of Complete Sale. */
export interface EarlyStep {
  code?: string;
  isScanned?: boolean;
}

export interface TypedPayment {
  /** The one that the payment gets. */
  id: string;
  amount: string;
  /** Receive was pressed, and nobody knows yet that nothing came of it: what is typed from now on is another payment. */
  hasLeft?: true;
}

/** What is typed of a prescription that isn't recorded yet. */
export interface TypedPrescription {
  /** Whose sale it was typed for; nothing for a walk-in customer. */
  customerId?: string;
  patient: string;
  doctor: string;
  ref: string;
}

/** What was typed for a line and is no number, such as 2,5. Until somebody corrects it, the sale goes nowhere. */
export interface UnreadNumber {
  cartId: string;
  box: "quantity" | "trade" | "acres";
  text: string;
}

/** What decides how a sale is paid, and what it costs as a whole. */
export type SaleTerms = Pick<
  SaleDraft,
  "discountInput" | "cartTaxEnabled" | "wholesale" | "account" | "searchedFor" | "showSplit" | "splitAmounts"
>;

/** What was taken off a sale that nobody has changed. */
export interface DroppedTerms {
  /** The role or the shop's settings don't allow it. On hold again, the sale keeps it for whoever may. */
  terms: Partial<SaleTerms>;
  /** The shop asks for no customer any more. */
  isCustomerGone?: true;
  /** The lines that have lost trade offers, which the shop gives no more. */
  tradeOffers?: readonly string[];
  /** Money that was typed before the sale went on hold, and can have been received since. */
  payments?: readonly string[];
  /** The cashier was asked whether to sell without it. */
  isAsked?: true;
}

/** The sale in progress. It outlives the screen, in memory, until its work tab is closed. */
export interface SaleDraft {
  cart: readonly CartLine[];
  /** What the quantities of lines have brought from other batches: it goes as it came. */
  brought: readonly Brought[];
  /** What the cashier has done before the catalogue was there, in its order. */
  early: readonly EarlyStep[];
  /** A quantity that is being typed: it counts in the cart once its field is left, and in what is shown before. */
  typedQuantity: { cartId: string; quantity: number } | null;
  unread: readonly UnreadNumber[];
  billEditing: BillEditing | null;
  account: CustomerAccountDraft | null;
  /** Until a person has said who pays, the sale isn't completed. */
  formerCustomer: FormerCustomer | null;
  chosenBefore: ChosenBefore | null;
  /** Which state of the shop its goods and its customer are of (`mc_goods_of`). */
  goodsOf: string | null;
  /** A customer is being looked for, to pay at once or on account. */
  searchedFor: "cash" | "credit" | null;
  /** The form whose new customer is on the way to the store, for this sale; empty for none. */
  addingCustomer: string;
  wholesale: boolean;
  /** The order discount as typed. */
  discountInput: string;
  cartTaxEnabled: boolean;
  activePaymentMethod: string;
  showSplit: boolean;
  splitAmounts: SplitAmounts;
  kissanCard: KissanCardDraft | null;
  /** The customer as before the Kissan Card, which pays the whole bill, took it off the account. */
  beforeCard: CustomerAccountDraft | null;
  /** What is typed under "Receive" and not received yet. */
  receiving: TypedPayment | null;
  prescription: TypedPrescription | null;
  /** The exchange credit that was ticked for this sale. */
  usedExchange: UsedExchange | null;
  /** The id that the sale has on hold, or gets there; empty until somebody holds it. */
  heldId: string;
  /** The held order that has come into the cart last. It is still in it while the sale has its id. */
  borrowed: Pick<HeldOrder, "id" | "label" | "items"> | null;
  dropped: DroppedTerms | null;
  /** What the till has refused since the last bill, also before there was a line. */
  refused: readonly RefusedGoods[];
  cartSearch: string;
  leftView: "cart" | "products";
  filterCategory: string;
  filterName: string;
  filterPrice: string;
  filterSize: string;
}

/** What a new sale starts with, and what is left after one. */
export const EMPTY_SALE = {
  billEditing: null,
  cart: [],
  brought: [],
  early: [],
  typedQuantity: null,
  unread: [],
  account: null,
  formerCustomer: null,
  chosenBefore: null,
  searchedFor: null,
  addingCustomer: "",
  discountInput: "",
  cartTaxEnabled: true,
  wholesale: false,
  activePaymentMethod: "Cash",
  showSplit: false,
  splitAmounts: NO_SPLIT,
  kissanCard: null,
  beforeCard: null,
  receiving: null,
  prescription: null,
  usedExchange: null,
  heldId: "",
  borrowed: null,
  dropped: null,
  refused: [],
} as const satisfies Partial<SaleDraft>;

const SALE_DEFAULTS: SaleDraft = {
  ...EMPTY_SALE,
  goodsOf: null,
  cartSearch: "",
  leftView: "cart",
  filterCategory: "All",
  filterName: "",
  filterPrice: "",
  filterSize: "",
};

/** One value of the sale in progress, and how to change it. Only its own changes draw the caller again. */
export function useSaleDraft<Key extends keyof SaleDraft>(
  key: Key,
): [SaleDraft[Key], (next: NextValue<SaleDraft[Key]>) => void] {
  return usePosDraftState<SaleDraft[Key]>(key, () => SALE_DEFAULTS[key]);
}

/** The sale as it is at the moment of an event, which may come before the screen is drawn again. */
export interface SaleNow {
  get<Key extends keyof SaleDraft>(key: Key): SaleDraft[Key];
  set<Key extends keyof SaleDraft>(key: Key, next: NextValue<SaleDraft[Key]>): void;
}

export function saleIn(drafts: DraftStore): SaleNow {
  const get: SaleNow["get"] = (key) => drafts.read(key, () => SALE_DEFAULTS[key]);
  return { get, set: (key, next) => drafts.update(key, resolved(next, get(key))) };
}

export function useSaleNow(): SaleNow {
  const drafts = useDrafts("cart");
  return useMemo(() => saleIn(drafts), [drafts]);
}

/** Nobody sees them on a sale that has nothing else. */
const NOTES: readonly string[] = [
  "brought",
  "chosenBefore",
  "beforeCard",
  "heldId",
  "borrowed",
  "dropped",
] satisfies (keyof typeof EMPTY_SALE)[];

/** Whether anything of a customer is on the sale: goods, a name, or how it is to be paid. */
export const isSaleBegun = ({ get }: SaleNow): boolean =>
  (Object.keys(EMPTY_SALE) as (keyof typeof EMPTY_SALE)[]).some((key) => {
    const [usual, now] = [EMPTY_SALE[key], get(key)];
    if (now === usual || NOTES.includes(key)) return false;
    // The last line was taken off, or the last amount.
    const isEmptied = usual !== null && typeof now === "object" && Object.values(now ?? {}).every((each) => !each);
    return !isEmptied;
  });

/** Whether nobody is being served: what comes into the cart by itself now meets no other customer. */
export const isTillFree = (sale: SaleNow): boolean => !isSaleBegun(sale) && sale.get("cartSearch") === "";

export function useIsSaleBegun(): boolean {
  const sale = useSaleNow();
  return useSyncExternalStore(useDrafts("cart").subscribe, () => isSaleBegun(sale));
}

/** Lets what stands in the search go with a sale that ends; answers what brings it back, should the sale go on. */
export function takeSearch({ get, set }: SaleNow): () => void {
  const typed = get("cartSearch");
  set("cartSearch", "");
  return () => set("cartSearch", (since) => since || typed);
}

/** Does what was asked for earlier: what stands in the search by now has come after it. */
export function besideSearch({ get, set }: SaleNow, work: () => void): void {
  const typed = get("cartSearch");
  set("cartSearch", "");
  work();
  set("cartSearch", typed);
}
