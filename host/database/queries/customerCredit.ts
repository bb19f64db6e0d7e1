import type { Database } from "better-sqlite3";

/** What customers have paid back in a period, and what all of them owe now. In rupees. */
export interface CustomerCredit {
  received: number;
  owed: number;
  debtors: number;
}

/** Summed by the database: the accounts of a shop can have a hundred thousand rows. */
export const customerCredit =
  (connection: Database) =>
  (from: string, to: string): CustomerCredit => {
    const received = connection
      .prepare<[string, string], number>(
        "SELECT ifnull(-sum(amount_paisa), 0) FROM ledger WHERE party_type = 'customer' AND type = 'receipt' AND date BETWEEN ? AND ?",
      )
      .pluck()
      .get(from, to) as number;
    const { owed, debtors } = connection
      .prepare(`
        SELECT ifnull(sum(balance), 0) AS owed, count(*) AS debtors FROM (
          SELECT sum(amount_paisa) AS balance FROM ledger
          WHERE party_type = 'customer' GROUP BY party_id HAVING balance > 0)`)
      .get() as CustomerCredit;
    return { received: received / 100, owed: owed / 100, debtors };
  };
