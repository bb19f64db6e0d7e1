import { type CustomerAccount, customerAccounts } from "../../shared/events/customerAccount";
import type { LedgerEntry } from "../../shared/records/ledger";

/** The accounts of all customers, by the customer's id as text. */
export type Accounts = ReadonlyMap<string, CustomerAccount>;

const known = new WeakMap<readonly LedgerEntry[], Accounts>();

/** Adds up years of entries, once for each state of the ledger: a list that is opened again has them at once. */
export function accountsOf(txns: readonly LedgerEntry[]): Accounts {
  const accounts = known.get(txns) ?? customerAccounts(txns);
  known.set(txns, accounts);
  return accounts;
}

export const balanceOf = (accounts: Accounts, customerId: string | number): number =>
  accounts.get(String(customerId))?.balance ?? 0;
