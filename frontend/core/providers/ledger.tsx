/*
 * Offers the stored ledger rows to the screens, as one flat list and as accounts per customer or
 * supplier. Rows are grouped on the first request for an account, and an account is sorted when it
 * is first asked for; both results last until the rows or the loading state change. Balances are
 * worked out by `owed` from the same account rows, so a list and its balance agree.
 */
import { createContext, type ReactNode, useMemo } from "react";
import { owed } from "../../../shared/events/customerAccount";
import type { LedgerEntry, LedgerParty } from "../../../shared/records/ledger";
import { useProvided, useStoredLists } from "./provider";

export interface Ledger {
  txns: readonly LedgerEntry[];
  loading: boolean;
  /** The rows of one account, oldest first. */
  txnsFor(party: LedgerParty, partyId: string): readonly LedgerEntry[];
  /** What the customer owes the shop, or the shop the supplier. */
  balanceFor(party: LedgerParty, partyId: string): number;
}

const LedgerContext = createContext<Ledger | null>(null);

export const useLedger = (): Ledger => useProvided(LedgerContext, "useLedger must be used within a LedgerProvider");

const KEYS = { txns: "pos_ledger_txns" } as const;
/**
 * One shared empty array, so an account without rows gives the same reference at each call.
 */
const NO_ROWS: readonly LedgerEntry[] = [];

/**
 * A missing text counts as empty and sorts first. Equal texts give 0, which lets `byDate` fall
 * through to the time of creation.
 */
const compareTexts = (a = "", b = "") => (a < b ? -1 : Number(a > b));

type Accounts = Map<LedgerParty, Map<string, LedgerEntry[]>>;

/**
 * The party is the outer key because ids repeat between parties: customer 1 and supplier 1 are two
 * accounts.
 */
function byAccount(rows: readonly LedgerEntry[]): Accounts {
  const accounts: Accounts = new Map();
  for (const row of rows) {
    const party = accounts.get(row.party) ?? new Map<string, LedgerEntry[]>();
    // As text, an id stored as the number 5 and one stored as "5" reach the same account.
    const id = String(row.partyId);
    const account = party.get(id);
    if (account) account.push(row);
    else accounts.set(row.party, party.set(id, [row]));
  }
  return accounts;
}

const byDate = (a: LedgerEntry, b: LedgerEntry) =>
  compareTexts(a.date, b.date) || compareTexts(a.createdAt, b.createdAt);

export function LedgerProvider({ children }: { children: ReactNode }) {
  const { lists, loading } = useStoredLists(KEYS, "Ledgers could not be loaded.");
  const ledger = useMemo<Ledger>(() => {
    // Every sale on credit changes the ledger, and the sale screen needs no accounts.
    let accounts: Accounts | undefined;
    // Remembers which accounts are in order already. Sorting in place is allowed because
    // `byAccount` made these arrays; `lists.txns` is shared with other readers and must keep its
    // order.
    const sorted = new Set<LedgerEntry[]>();
    const txnsFor: Ledger["txnsFor"] = (party, partyId) => {
      accounts ??= byAccount(lists.txns);
      const rows = accounts.get(party)?.get(partyId);
      if (rows && !sorted.has(rows)) sorted.add(rows.sort(byDate));
      return rows ?? NO_ROWS;
    };
    return {
      txns: lists.txns,
      loading,
      txnsFor,
      balanceFor: (party, partyId) => owed(party, txnsFor(party, partyId)),
    };
  }, [lists.txns, loading]);
  return <LedgerContext value={ledger}>{children}</LedgerContext>;
}
