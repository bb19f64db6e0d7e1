import { createContext, type ReactNode, useMemo } from "react";
import { sameId } from "../../../shared/ids";
import type { CashEntry } from "../../../shared/records/cash";
import type { LedgerEntry, LedgerParty } from "../../../shared/records/ledger";
import { Refusal } from "../../../shared/refusal";
import { showToast } from "../showToast";
import { withSerializedDataWrite } from "../store/withSerializedDataWrite";
import { SUPPLIER_PAYMENT } from "./cashBook";
import { cents, owed } from "./customerCredit";
import { newPaymentId, receiveCustomerPayment } from "./customerPayments";
import { useProvided, useStoredLists } from "./provider";

export type NewLedgerEntry = Omit<LedgerEntry, "id" | "createdAt" | "updatedAt">;

/** An `id` that is made once for each opened form books the same entry once, however often it is sent. */
type SentLedgerEntry = NewLedgerEntry & { id?: string };

const operations = {
  /** Customers' receipts and payments to suppliers go into the cash book as well. What is refused is said in a toast. */
  async addTxn({ id = crypto.randomUUID(), ...entry }: SentLedgerEntry): Promise<void> {
    if (entry.party === "customer" && entry.type === "receipt") return addReceipt(entry, id);
    const now = new Date().toISOString();
    const documentId = entry.documentId ?? (entry.refNo || id);
    const row = { ...entry, id, documentId, createdAt: now, updatedAt: now };
    if (entry.party === "supplier" && entry.type === "payment") return paySupplier(row);
    await withSerializedDataWrite({ booked: ["pos_ledger_txns", id] }, ({ booked }) =>
      isBooked(row, booked) ? null : { changes: { pos_ledger_txns: { upsert: [row] } } },
    );
  },
  async updateTxn(id: string, changes: Partial<NewLedgerEntry>): Promise<void> {
    await withSerializedDataWrite({ row: ["pos_ledger_txns", id] }, ({ row }) => {
      if (row?.documentId) return refuse("Linked transactions must be corrected through their source document.");
      if (!row) return null;
      const changed = { ...row, ...changes, id: row.id, updatedAt: new Date().toISOString() };
      return { changes: { pos_ledger_txns: { upsert: [changed] } } };
    });
  },
  async removeTxn(id: string): Promise<void> {
    await withSerializedDataWrite({ row: ["pos_ledger_txns", id] }, ({ row }) =>
      row?.documentId
        ? refuse("Linked transactions cannot be deleted separately.")
        : { changes: { pos_ledger_txns: { remove: [id] } } },
    );
  },
};

function refuse(message: string): null {
  showToast.error(message);
  return null;
}

/** Whether the store has the row already: then the answer to the first try was lost. */
function isBooked(row: LedgerEntry, booked: LedgerEntry | undefined): boolean {
  if (!booked) return false;
  if (cents(booked.debit) === cents(row.debit) && cents(booked.credit) === cents(row.credit)) return true;
  throw new Refusal(`This entry was already saved as Rs. ${booked.debit + booked.credit}.`);
}

async function addReceipt(entry: NewLedgerEntry, id: string): Promise<void> {
  const { partyId: customerId, debit, credit: amount, date, refNo, description } = entry;
  if (debit !== 0) throw new Refusal("A customer receipt reduces the balance; use Credit (Receipt).");
  const payment = { id: newPaymentId(id), customerId, amount, date, refNo, description };
  await receiveCustomerPayment({ ...payment, userName: "Staff" });
}

async function paySupplier(row: LedgerEntry): Promise<void> {
  const { id, documentId, partyId, date, refNo, description, debit, createdAt, updatedAt } = row;
  if (cents(debit) <= 0 || row.credit !== 0) {
    refuse("Supplier payment must be a positive debit.");
    return;
  }
  const asked = { supplier: ["pos_suppliers", partyId], ledger: "pos_ledger_txns" } as const;
  await withSerializedDataWrite(asked, ({ supplier, ledger = [] }) => {
    const booked = ledger.find((other) => other.id === id);
    if (isBooked(row, booked)) return null;
    const account = ledger.filter((other) => other.party === "supplier" && sameId(other.partyId, partyId));
    if (debit > owed("supplier", account)) showToast.warning("Payment exceeds the outstanding supplier balance.");
    if (!supplier) return refuse("Supplier not found.");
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
    return { changes: { pos_ledger_txns: { upsert: [row] }, pos_cash_txns: { upsert: [payment] } } };
  });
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

const KEYS = { txns: "pos_ledger_txns" } as const;
const NO_ROWS: readonly LedgerEntry[] = [];

const compareTexts = (a = "", b = "") => (a < b ? -1 : Number(a > b));

type Accounts = Map<LedgerParty, Map<string, LedgerEntry[]>>;

function byAccount(rows: readonly LedgerEntry[]): Accounts {
  const accounts: Accounts = new Map();
  for (const row of rows) {
    const party = accounts.get(row.party) ?? new Map<string, LedgerEntry[]>();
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
      ...operations,
    };
  }, [lists.txns, loading]);
  return <LedgerContext value={ledger}>{children}</LedgerContext>;
}
