/*
 * Works out from the old books which accounts are customers, suppliers or cash, and what each has
 * come to. The group, configuration, account and movement tables are read once, in that order,
 * into sets and a map. The functions handed back close over these and answer for one account row
 * at a time without reading again. Sums are kept in whole paisa, so that adding many movements
 * brings no rounding errors.
 */
import { toPaisa } from "../../../../shared/money/money";
import { Refusal } from "../../../../shared/refusal";
import type { ImportSource } from "../../sources/importSource";
import type { ReadColumn } from "../importProfile";
import { withLeadingZero } from "../mapping/normalize";
import { isPresent, readTable } from "../sourceColumns";
import type { FoxproTables } from "./foxproTables";

/**
 * These match anywhere in a group's name, so "SUNDRY DEBTORS" marks a customer group. A name that
 * fits both patterns puts its group in both sets.
 */
const CUSTOMERS = /DEBTOR|CUSTOMER/i;
const SUPPLIERS = /VENDOR|CREDITOR/i;
/** Accounts that stand for whoever pays at the counter. */
const WALK_IN = /COUNTER\s*SALE|WALK[ -]?IN/i;

const text = (value: unknown) => String(value ?? "");

/** An amount in whole paisa. */
export const paisa = (value: unknown): number => (isPresent(value) ? toPaisa(withLeadingZero(value)) : 0);

/** Who is a customer and who a supplier in the old program's accounts, and how their accounts stand. */
export interface FoxproAccounts {
  isCustomer: (read: ReadColumn) => boolean;
  isSupplier: (read: ReadColumn) => boolean;
  isCash: (account: unknown) => boolean;
  /** What an account has come to, its debits less its credits, in paisa. */
  balance: (read: ReadColumn) => number;
  /**
   * False when no group name fitted either pattern; then no account counts as a customer or a
   * supplier.
   */
  hasGroups: boolean;
  /** Movements whose amounts are no money. */
  invalidMovements: number;
}

export async function foxproAccounts(
  source: ImportSource,
  tables: FoxproTables,
  checkCancelled: () => void,
): Promise<FoxproAccounts> {
  const customers = new Set<string>();
  const suppliers = new Set<string>();
  for await (const read of readTable(source, tables.groups?.name, checkCancelled)) {
    const [group, name] = [text(read("MASTER")), text(read("DESC"))];
    if (CUSTOMERS.test(name)) customers.add(group);
    if (SUPPLIERS.test(name)) suppliers.add(group);
  }

  const cash = new Set<string>();
  for await (const read of readTable(source, "CFG", checkCancelled)) {
    // Either column may name a cash account; an empty value or "0" names none.
    for (const account of [read("CASH"), read("CSCODE")].map(text)) if (account && account !== "0") cash.add(account);
  }
  for await (const read of readTable(source, tables.accounts?.name, checkCancelled)) {
    if (WALK_IN.test(text(read("DESC")))) cash.add(text(read("ACODE")));
  }

  const { balances, invalid } = await movementBalances(source, tables, checkCancelled);
  const belongsTo = (groups: ReadonlySet<string>) => (read: ReadColumn) => {
    const [account, group] = [text(read("ACODE")), text(read("MASTER"))];
    // A row whose account equals its group is the group itself, such as D in group D. Those rows,
    // rows flagged in MAST and cash accounts are no parties, even in a matching group.
    return account !== group && read("MAST") !== true && !cash.has(account) && groups.has(group);
  };
  return {
    isCustomer: belongsTo(customers),
    isSupplier: belongsTo(suppliers),
    isCash: (account) => cash.has(text(account)),
    // An opening 1000.00 with debits of 500 and credits of 200 gives 130000 paisa. An account
    // without movements keeps its opening amount.
    balance: (read) => paisa(read("OBAL")) + (balances.get(text(read("ACODE"))) ?? 0),
    hasGroups: customers.size + suppliers.size > 0,
    invalidMovements: invalid,
  };
}

async function movementBalances(source: ImportSource, { movements }: FoxproTables, checkCancelled: () => void) {
  const balances = new Map<string, number>();
  let invalid = 0;
  for await (const read of readTable(source, movements?.name, checkCancelled)) {
    const account = text(read("ACODE"));
    if (!account) continue;
    try {
      // Both amounts are converted before the map is changed, so a row with one bad amount leaves
      // the balance untouched.
      balances.set(account, (balances.get(account) ?? 0) + paisa(read("DEBIT")) - paisa(read("CREDIT")));
    } catch (error) {
      // A refused amount is counted and passed over; any other error must still stop the reading.
      if (!(error instanceof Refusal)) throw error;
      invalid += 1;
    }
  }
  return { balances, invalid };
}
