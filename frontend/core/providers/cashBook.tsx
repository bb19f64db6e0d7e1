import { createContext, type ReactNode, useMemo } from "react";
import { type CashEntry, SUPPLIER_PAYMENT } from "../../../shared/records/cash";
import { useAuth } from "../auth";
import { useStoredState } from "../store/storedState";
import { useProvided, useStoredLists } from "./provider";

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

/** Money that moves outside the counter sales. `recordCashEntry` changes it. */
export interface CashBook {
  /** Where the shop server keeps the cash book, its entries and those that belong to a document. */
  txns: readonly CashEntry[];
  heads: readonly string[];
  loading: boolean;
  /** Whether the entries were read: without it, none doesn't mean that there are none. */
  ready: boolean;
}

const CashBookContext = createContext<CashBook | null>(null);

export const useCashBook = (): CashBook =>
  useProvided(CashBookContext, "useCashBook must be used within CashBookProvider");

const KEYS = { txns: "pos_cash_txns" } as const;

export function CashBookProvider({ children }: { children: ReactNode }) {
  const { isShared } = useAuth();
  const { lists, loading, ready } = useStoredLists(KEYS, "Cash Book could not be loaded.");
  const [storedHeads] = useStoredState("pos_account_heads", SEED_HEADS);

  const cashBook = useMemo<CashBook>(() => {
    if (!isShared) return { txns: lists.txns, heads: storedHeads, loading, ready };
    return {
      txns: lists.txns.filter((entry) => entry.serverOfficeRevision !== undefined || entry.documentId),
      heads: [...new Set([...storedHeads, ...lists.txns.map(({ head }) => head)])],
      loading,
      ready,
    };
  }, [isShared, lists.txns, storedHeads, loading, ready]);
  return <CashBookContext value={cashBook}>{children}</CashBookContext>;
}
