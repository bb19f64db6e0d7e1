import type { ExchangeCredit } from "../events/exchange";
import type { CartLine, SplitAmounts } from "../records/sale";

/** The customer chosen for the sale. Amounts are texts as typed. */
export interface CustomerAccountDraft {
  customerId: string;
  name: string;
  phone: string;
  /** The bill goes on the customer's account. */
  credit: boolean;
  /** Paid now, in cash. */
  paid: string;
  /** 0 = no limit. */
  creditLimit: number;
  cnic?: string;
  village?: string;
  dealer?: true;
  installment?: { months: string; markup: string };
}

/** The whole bill paid by Kissan Card; texts as typed. */
export interface KissanCardDraft {
  name: string;
  cnic: string;
  reference: string;
}

/** A sale as it stands on the screen when it is to be billed. Amounts are texts as typed. */
export interface SaleToBill {
  cart: readonly CartLine[];
  discountInput: string;
  /** The shop and this bill both carry tax. */
  hasTax: boolean;
  showSplit: boolean;
  splitAmounts: SplitAmounts;
  paymentMethod: string;
  exchange: ExchangeCredit | null;
  account: CustomerAccountDraft | null;
  kissanCard: KissanCardDraft | null;
}
