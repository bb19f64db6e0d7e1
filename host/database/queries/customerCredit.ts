import type { Database } from "better-sqlite3";
import { RECEIPT_ID } from "../../../shared/events/customerPayment";

/** What customers have paid into their accounts in a period, and what all of them owe now. In rupees, as Collection has it. */
export interface CustomerCredit {
  received: number;
  owed: number;
  debtors: number;
}

/** Summed by the database: the accounts of a shop can have a hundred thousand rows. */
export const customerCredit =
  (connection: Database) =>
  (from: string, to: string): CustomerCredit => {
    // What was paid with a sale is among the sales.
    const received = connection
      .prepare<[string, string], number>(`
        SELECT ifnull(-sum(amount_paisa), 0) FROM ledger
        WHERE party_type = 'customer' AND type = 'receipt' AND id GLOB 'pos_ledger_txns:${RECEIPT_ID}*'
          AND date BETWEEN ? AND ?`)
      .pluck()
      .get(from, to) as number;
    // Nobody collects from a deleted customer.
    const { owed, debtors } = connection
      .prepare(`
        SELECT ifnull(sum(balance), 0) AS owed, count(*) AS debtors FROM (
          SELECT party_id, sum(amount_paisa) AS balance FROM ledger
          WHERE party_type = 'customer' GROUP BY party_id HAVING balance > 0)
        JOIN customers ON customers.id = party_id AND ifnull(customers.payload ->> '$.deletedAt', '') = ''`)
      .get() as CustomerCredit;
    return { received: received / 100, owed: owed / 100, debtors };
  };
