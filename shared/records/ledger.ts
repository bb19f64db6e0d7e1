import type { Identified, Stamped } from "./common";

export type LedgerParty = "customer" | "supplier";

/**
 * One row of an account (`pos_ledger_txns`), in rupees. A customer's debit raises what the customer owes;
 * a supplier's credit raises what the shop owes.
 */
export interface LedgerEntry extends Identified, Stamped {
  /** Rows of a document change only through that document. */
  documentId?: string;
  party: LedgerParty;
  partyId: string;
  date: string;
  businessDate?: string;
  type: "opening" | "sale" | "receipt" | "return" | "payment" | "purchase" | "adjustment" | "markup";
  refNo: string;
  description: string;
  debit: number;
  credit: number;
  /** The shop server's revision of a customer's payment. */
  serverReceiptRevision?: number;
  externalId?: string;
}
