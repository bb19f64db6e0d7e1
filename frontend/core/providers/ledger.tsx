import { createContext, type ReactNode, useMemo } from "react";
import { sameId } from "../../../shared/ids";
import type { CashEntry } from "../../../shared/records/cash";
import type { LedgerEntry, LedgerParty } from "../../../shared/records/ledger";
import type { Supplier } from "../../../shared/records/party";
import { Refusal } from "../../../shared/refusal";
import { patchItemsAsync } from "../rowPatches";
import { showToast } from "../showToast";
import { sharedRowsAsync } from "../storeClient";
import { SUPPLIER_PAYMENT, TXNS_KEY } from "./cashBook";
import { cents, LEDGER_KEY, owed } from "./customerCredit";
import { receiveCustomerPayment } from "./customerPayments";
import { SUPPLIERS_KEY } from "./parties";
import { findRecord, useProvided, useStoredLists } from "./provider";

export type NewLedgerEntry = Omit<LedgerEntry, "id" | "createdAt" | "updatedAt">;

const operations = {
  /** Customers' receipts and payments to suppliers go into the cash book as well. What is refused is said in a toast. */
  async addTxn(entry: NewLedgerEntry): Promise<void> {
    if (entry.party === "customer" && entry.type === "receipt") return addReceipt(entry);
    const id = crypto.randomUUID();
    const now = new Date().toISOString();
    const documentId = entry.documentId ?? (entry.refNo || id);
    const row = { ...entry, id, documentId, createdAt: now, updatedAt: now };
    if (entry.party === "supplier" && entry.type === "payment") return paySupplier(row);
    await patchItemsAsync({ [LEDGER_KEY]: { upsert: [row] } });
  },
  async updateTxn(id: string, changes: Partial<NewLedgerEntry>): Promise<void> {
    const row = await findRecord<LedgerEntry>(LEDGER_KEY, id);
    if (row?.documentId) showToast.error("Linked transactions must be corrected through their source document.");
    else if (row) {
      const updatedAt = new Date().toISOString();
      await patchItemsAsync({ [LEDGER_KEY]: { upsert: [{ ...row, ...changes, id: row.id, updatedAt }] } });
    }
  },
  async removeTxn(id: string): Promise<void> {
    const row = await findRecord<LedgerEntry>(LEDGER_KEY, id);
    if (row?.documentId) showToast.error("Linked transactions cannot be deleted separately.");
    else await patchItemsAsync({ [LEDGER_KEY]: { remove: [id] } });
  },
};

async function addReceipt({ partyId, debit, credit, date, refNo, description }: NewLedgerEntry): Promise<void> {
  if (debit !== 0) throw new Refusal("A customer receipt reduces the balance; use Credit (Receipt).");
  await receiveCustomerPayment({ customerId: partyId, amount: credit, date, refNo, description, userName: "Staff" });
}

async function paySupplier(row: LedgerEntry): Promise<void> {
  const { id, documentId, partyId, date, refNo, description, debit, createdAt, updatedAt } = row;
  if (cents(debit) <= 0 || row.credit !== 0) {
    showToast.error("Supplier payment must be a positive debit.");
    return;
  }
  const ledger = await sharedRowsAsync<LedgerEntry>(LEDGER_KEY);
  const account = ledger.filter((other) => other.party === "supplier" && sameId(other.partyId, partyId));
  if (debit > owed("supplier", account)) showToast.warning("Payment exceeds the outstanding supplier balance.");
  const supplier = await findRecord<Supplier>(SUPPLIERS_KEY, partyId);
  if (!supplier) {
    showToast.error("Supplier not found.");
    return;
  }
  const payment: CashEntry = {
    id,
    documentId,
    date,
    refNo,
    description,
    amount: debit,
    head: SUPPLIER_PAYMENT,
    party: supplier.name,
    direction: "out",
    method: "cash",
    createdAt,
    updatedAt,
  };
  await patchItemsAsync({ [LEDGER_KEY]: { upsert: [row] }, [TXNS_KEY]: { upsert: [payment] } });
}

export type Ledger = typeof operations & {
  txns: readonly LedgerEntry[];
  loading: boolean;
  /** The rows of one account, oldest first. */
  txnsFor(party: LedgerParty, partyId: string): readonly LedgerEntry[];
  /** What the customer owes the shop, or the shop the supplier. */
  balanceFor(party: LedgerParty, partyId: string): number;
};

const LedgerContext = createContext<Ledger | null>(null);

export const useLedger = (): Ledger => useProvided(LedgerContext, "useLedger must be used within a LedgerProvider");

const KEYS = { txns: LEDGER_KEY };
const NO_ROWS: readonly LedgerEntry[] = [];

const accountOf = (party: LedgerParty, partyId: string) => `${party}:${partyId}`;

const compareTexts = (a = "", b = "") => (a < b ? -1 : Number(a > b));

function byAccount(rows: readonly LedgerEntry[]): Map<string, LedgerEntry[]> {
  const accounts = new Map<string, LedgerEntry[]>();
  for (const row of rows) {
    const account = accountOf(row.party, row.partyId);
    const known = accounts.get(account);
    if (known) known.push(row);
    else accounts.set(account, [row]);
  }
  for (const account of accounts.values()) {
    account.sort((a, b) => compareTexts(a.date, b.date) || compareTexts(a.createdAt, b.createdAt));
  }
  return accounts;
}

export function LedgerProvider({ children }: { children: ReactNode }) {
  const { lists, loading } = useStoredLists<{ txns: readonly LedgerEntry[] }>(KEYS, "Ledgers could not be loaded.");
  const ledger = useMemo<Ledger>(() => {
    // Every sale on credit changes the ledger, and the sale screen needs no accounts.
    let accounts: Map<string, LedgerEntry[]> | undefined;
    const txnsFor: Ledger["txnsFor"] = (party, partyId) => {
      accounts ??= byAccount(lists.txns);
      return accounts.get(accountOf(party, partyId)) ?? NO_ROWS;
    };
    return {
      txns: lists.txns,
      loading,
      txnsFor,
      balanceFor: (party, partyId) => owed(party, txnsFor(party, partyId)),
      ...operations,
    };
  }, [lists.txns, loading]);
  return <LedgerContext value={ledger}>{children}</LedgerContext>;
}
