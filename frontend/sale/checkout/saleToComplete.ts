import type { CartLine } from "../../../shared/records/sale";
import type { CatalogueItem } from "../../catalogue";
import type { useShopCustomers } from "../../core/shopServer/counterQueue";
import type { ExchangeCredit } from "../../returns";
import type { CustomerAccountDraft, KissanCardDraft, SplitAmounts } from "../screen/saleDraft";

/** A sale as it stands on the screen when the cashier completes it. Amounts are texts as typed. */
export interface SaleToComplete {
  cart: readonly CartLine[];
  discountInput: string;
  /** The shop and this bill both carry tax. */
  hasTax: boolean;
  showSplit: boolean;
  splitAmounts: SplitAmounts;
  paymentMethod: string;
  wholesale: boolean;
  exchange: ExchangeCredit | null;
  account: CustomerAccountDraft | null;
  kissanCard: KissanCardDraft | null;
  products: readonly CatalogueItem[];
}

/** What the checkout needs of the link to the shop server. */
export type ShopLink = Pick<ReturnType<typeof useShopCustomers>, "submit" | "pending" | "blocked" | "taxPolicy">;

export interface Seller {
  cashier: string;
  canCreditSale: boolean;
  /** Only on an account of the shop server, which then keeps the customers' accounts. */
  shop?: ShopLink;
}
