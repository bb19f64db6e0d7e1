/*
 * Maps the money records of the shop to table rows. Ledger entries, cash movements and expenses
 * each have a function that answers with the columns of one record, turning amounts into paisa;
 * `family` ties these tables to the stored lists by name. Day closes get no table of their own
 * here, just a log rule.
 */
import { paisa } from "../engine/codec";
import { reference, text } from "../engine/columns";
import { family, type RecordTable } from "./family";

const ledger: RecordTable = {
  name: "ledger",
  // Without an amount, the sign comes from the two sides: debit 200 and credit 500 give minus 300
  // rupees in paisa. An amount of 0 counts as given. A party other than "supplier" is looked up
  // among the customers.
  columns: (entry) => ({
    party_id: reference(entry.party === "supplier" ? "pos_suppliers" : "pos_customers", entry.partyId),
    party_type: text(entry.party),
    type: text(entry.type),
    amount_paisa: entry.amount == null ? paisa(entry.debit) - paisa(entry.credit) : paisa(entry.amount),
    description: text(entry.description),
    date: text(entry.date),
  }),
};

const cashTxns: RecordTable = {
  name: "cash_txns",
  // No sign is put on the amount for the direction, so a sum over this table has to take the
  // direction into account.
  columns: (entry) => ({
    direction: text(entry.direction),
    method: text(entry.method),
    amount_paisa: paisa(entry.amount),
    description: text(entry.description),
    date: text(entry.date),
    account_head: text(entry.head),
  }),
};

const expenses: RecordTable = {
  name: "expenses",
  columns: (expense) => ({
    category: text(expense.category || ""),
    description: text(expense.description),
    amount_paisa: paisa(expense.amount),
    date: text(expense.date),
  }),
};

/** The accounts of customers and suppliers, the cash book, and the days that are counted and closed. */
export const money = family(
  { ledger, cashTxns, expenses },
  {
    pos_ledger_txns: { table: "ledger", log: { writtenWithDocument: "new row" } },
    pos_cash_txns: { table: "cashTxns", log: { writtenWithDocument: "new row" } },
    pos_expenses: { table: "expenses", log: {} },
    pos_day_closes: { log: {} },
  },
);
