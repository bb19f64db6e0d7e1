import { createContext, type ReactNode, useMemo } from "react";
import { momentId } from "../../../shared/ids";
import type { CashEntry } from "../../../shared/records/cash";
import { useShopOffice } from "../shopServer/counterQueue";
import { showToast } from "../showToast";
import { changeStored } from "../store/changeStored";
import { findRecord } from "../store/storeClient";
import { useStoredState } from "../store/storedState";
import { withSerializedDataWrite } from "../store/withSerializedDataWrite";
import { officeData } from "./officeData";
import { changeRecord, useProvided, useStoredLists } from "./provider";

/** Only written together with the supplier's ledger. */
export const SUPPLIER_PAYMENT = "Supplier Payment";

/** The heads of a shop that has not changed them. */
export const SEED_HEADS: readonly string[] = [
  "Cash in Hand",
  "Bank",
  "Sales Receipt",
  SUPPLIER_PAYMENT,
  "Salary",
  "Rent",
  "Utilities",
  "Owner Drawings",
  "Owner Investment",
  "Miscellaneous",
];

export type CashEntryFields = Omit<CashEntry, "id" | "createdAt" | "updatedAt" | "documentId">;

export interface CashBook {
  /** Where the shop server keeps the cash book, its entries and those that belong to a document. */
  txns: readonly CashEntry[];
  heads: readonly string[];
  loading: boolean;
  /** Whether the entries were read: without it, none doesn't mean that there are none. */
  ready: boolean;
  /** How the link to the shop server stands; null where this PC keeps the cash book. */
  officePanel: ReactNode;
  /**
   * False when it was refused; the user has been told why. An `id` that is made once for each opened form stores the
   * same entry once, however often it is sent.
   */
  addTxn(entry: CashEntryFields & { id?: string }): Promise<boolean>;
  updateTxn(id: string, changes: Partial<CashEntryFields>): Promise<boolean>;
  removeTxn(id: string): Promise<boolean>;
  addHead(name: string): Promise<true>;
  /** Entries keep the head. */
  removeHead(name: string): Promise<true>;
}

export const newCashEntryId = (): string => momentId("ctxn-", Date.now());

const CashBookContext = createContext<CashBook | null>(null);

export const useCashBook = (): CashBook =>
  useProvided(CashBookContext, "useCashBook must be used within CashBookProvider");

function refuse(message: string): false {
  showToast.error(message);
  return false;
}

type Operations = Pick<CashBook, "addTxn" | "updateTxn" | "removeTxn" | "addHead" | "removeHead">;

/** `saveInOffice` is there where the shop server keeps the cash book. */
function cashBookOperations(saveInOffice: ReturnType<typeof useShopOffice>["save"] | null): Operations {
  return {
    async addTxn(entry) {
      if (entry.head === SUPPLIER_PAYMENT) {
        return refuse("Pay suppliers from their Supplier Ledger so both records are saved together.");
      }
      if (saveInOffice) return saveInOffice("cash", null, officeData(entry));
      const now = new Date().toISOString();
      const stored = { ...entry, id: entry.id ?? newCashEntryId(), createdAt: now, updatedAt: now };
      await withSerializedDataWrite({}, () => ({ changes: { pos_cash_txns: { upsert: [stored] } } }));
      return true;
    },
    async updateTxn(id, changes) {
      const entry = await findRecord("pos_cash_txns", id);
      if (entry?.documentId || changes.head === SUPPLIER_PAYMENT) {
        return refuse("Use the source document to correct linked payments.");
      }
      if (saveInOffice) return entry ? saveInOffice("cash", entry, officeData({ ...entry, ...changes })) : false;
      await changeRecord(
        "pos_cash_txns",
        id,
        { ...changes, updatedAt: new Date().toISOString() },
        "This cash entry is no longer available. Refresh the list and try again.",
      );
      return true;
    },
    async removeTxn(id) {
      const entry = await findRecord("pos_cash_txns", id);
      if (entry?.documentId) return refuse("Linked payments cannot be deleted separately.");
      if (saveInOffice) return entry ? saveInOffice("cash", entry, officeData(entry), true) : false;
      await withSerializedDataWrite({}, () => ({ changes: { pos_cash_txns: { remove: [id] } } }));
      return true;
    },
    addHead: (name) => changeHeads((heads) => (heads.includes(name) ? heads : [...heads, name])),
    removeHead: (name) => changeHeads((heads) => heads.filter((head) => head !== name)),
  };
}

async function changeHeads(next: (heads: readonly string[]) => readonly string[]): Promise<true> {
  await changeStored("pos_account_heads", SEED_HEADS, next);
  return true;
}

const KEYS = { txns: "pos_cash_txns" } as const;

export function CashBookProvider({ children }: { children: ReactNode }) {
  const { active, save, panel } = useShopOffice();
  const { lists, loading, ready } = useStoredLists(KEYS, "Cash Book could not be loaded.");
  const [storedHeads] = useStoredState("pos_account_heads", SEED_HEADS);

  const shown = useMemo(() => {
    if (!active) return { txns: lists.txns, heads: storedHeads };
    return {
      txns: lists.txns.filter((entry) => entry.serverOfficeRevision !== undefined || entry.documentId),
      heads: [...new Set([...storedHeads, ...lists.txns.map(({ head }) => head)])],
    };
  }, [active, lists.txns, storedHeads]);
  const operations = useMemo(() => cashBookOperations(active ? save : null), [active, save]);
  const cashBook = useMemo<CashBook>(
    () => ({ ...shown, ...operations, loading, ready, officePanel: panel }),
    [shown, operations, loading, ready, panel],
  );
  return <CashBookContext value={cashBook}>{children}</CashBookContext>;
}
