import type { Identified, Stamped } from "./common";

/** The head of the cash book that money between the shop and its suppliers goes under. Nobody enters it there by hand. */
export const SUPPLIER_PAYMENT = "Supplier Payment";

/** The head of what customers pay towards their accounts. */
export const CUSTOMER_RECEIPT = "Customer Receipt";

/** One line of the cash book (`pos_cash_txns`), in rupees. */
export interface CashEntry extends Identified, Stamped {
  date: string;
  direction: "in" | "out";
  head: string;
  amount: number;
  method: "cash" | "bank" | "cheque";
  refNo?: string;
  party?: string;
  description?: string;
  /** Set on entries that belong to a document and change only through it. */
  documentId?: string;
  serverOfficeRevision?: number;
  counterId?: string;
  recordedBy?: string;
  externalId?: string;
}

/** A running cost of the shop (`pos_expenses`), in rupees. */
export interface Expense extends Identified, Stamped {
  date: string;
  category: string;
  description: string;
  amount: number;
  paymentMethod: string;
  paidTo?: string;
  receipt?: string;
  notes?: string;
  recordedBy?: string;
  serverExpenseRevision?: number;
}
