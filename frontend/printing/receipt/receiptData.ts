import type { InstallmentPlan, PaymentSplit, SaleOrder } from "../../../shared/records/sale";
import type { SaleReturn } from "../../../shared/records/saleReturn";

/** The shop as it stands at the head of its receipts. Empty texts are not printed. */
export interface ReceiptShop {
  name: string;
  address: string;
  phone: string;
  /** The seller's tax number. */
  ntn: string;
  /** A picture's address. */
  logo: string;
}

/** One sold or returned item. Money is rupees; `price` and the discounts are per unit. */
export interface ReceiptLine {
  name: string;
  size?: string;
  /** The code that is printed. */
  sku?: string;
  /** Only of goods sold by weight or volume, and of samples in trade packs. */
  unit?: string;
  /** What is left on this receipt after returns. */
  qty: number;
  price: number;
  /** Trade discount included. */
  discount: number;
  tradeDiscount?: number;
  tradeDiscountPercent?: number;
  total: number;
  /** Only above 0. */
  returnedQty?: number;
}

/** Goods given back against others: on the receipt of the return, and on that of the sale that replaces it. */
export interface ReceiptExchange {
  returnId: string;
  /** The bill returned against; empty without one. */
  orderId: string;
  /** The value of what came back: its part of the bill's discount and tax is in it. */
  amount: number;
  /** The part of it that was not paid but stood on the customer's account. */
  khata?: number;
  /** What is left of it goes back as money first. */
  moneyFirst?: true;
  /** Missing until the replacement is sold. */
  replacementTotal?: number;
  /** On the sale only. */
  returnedLines?: ReceiptLine[];
  /** What these lines come to before their part of the discount and tax. */
  linesTotal?: number;
}

/** What came back of a sale, and where its value went. */
export interface ReceiptReturns {
  /** Before anything came back. */
  originalTotal: number;
  amount: number;
  /** What the customer owes less for it, the markup of instalments included. */
  offAccount: number;
  /** What was taken in exchange for goods on account, and is owed in their place. */
  inExchange: number;
  /** Of a cancelled bill: what had never been paid of it. */
  notReceived: number;
}

/** What a sale on credit has done to the customer's account. Below 0 the shop owes the customer. */
export interface ReceiptAccount {
  previous: number;
  /** At the sale. */
  paid: number;
  /** The rest of the bill, and the markup of its instalments. */
  onAccount: number;
  markup: number;
  balance: number;
}

/** Where the value of returned goods went. */
export interface ReceiptRefund {
  offAccount: number;
  /** The markup of instalments, which comes off the account besides. */
  markup: number;
  cash: number;
  /** By card or through a bank. */
  bank: number;
  /** The customer had never paid it. */
  notReceived: number;
}

/** Everything that a receipt says. Designs read this record and nothing else. Money is whole rupees, but with the lines. */
export interface ReceiptData {
  kind: "sale" | "return";
  /** The sale is not completed. */
  draft?: boolean;
  /** The bill was cancelled before any money was taken. */
  uncollectedCancellation?: boolean;
  exchange?: ReceiptExchange;
  /** "YYYY-MM-DD" */
  businessDate?: string;
  shop: ReceiptShop;
  number: string;
  /** The bill that a return belongs to. */
  reference?: string;
  time: string | number | Date;
  cashier?: string;
  lines: ReceiptLine[];
  /** What the lines come to with all that came back of them, before the bill's discount and tax. */
  subtotal: number;
  discount: number;
  tax: number;
  taxPercent?: number;
  /** What the receipt closes with: the sale less later returns, or the refund. */
  total: number;
  /** Only when goods of this sale came back. */
  returns?: ReceiptReturns;
  adjustment?: number;
  oldNumber?: string;
  /** Empty on returns. */
  payment: string;
  payments?: PaymentSplit;
  customer?: string;
  cnic?: string;
  village?: string;
  /** The bank's reference of a Kissan Card payment. */
  kissanRef?: string;
  account?: ReceiptAccount;
  /** Only while the customer pays by it. */
  installment?: InstallmentPlan;
  prescription?: { patient: string; doctor: string; ref: string };
  /** The dealer's licences. */
  licences?: readonly string[];
  /** The discounts of the items and of the bill together. */
  saved: number;
  /** Finished markup. */
  fbrHtml?: string;
  footer: string;
  /** Of a return. */
  reason?: string;
  /** Of a return that was not paid out in cash alone. An exchange tells its own. */
  refund?: ReceiptRefund;
}

/** What a receipt says beside the record it is made from. */
export interface ReceiptContext {
  shop: ReceiptShop;
  footer: string;
  fbrHtml?: string;
  licences: readonly string[];
  /** Among them those made against the sale. */
  returns?: readonly SaleReturn[];
}

/** A sale as receipts read it: also an open cart, and a bill of the shop's former program. */
export type PrintableOrder = Omit<SaleOrder, "time" | "items"> & {
  time: string | Date;
  items: readonly SaleOrder["items"][number][];
  draft?: boolean;
  invoiceNo?: string | number;
};

/** A return as receipts read it. */
export type PrintableReturn = Omit<SaleReturn, "time"> & { time: string | Date };
