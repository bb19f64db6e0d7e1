import { useMemo } from "react";
import { owed } from "../../../shared/events/customerAccount";
import type { LedgerParty } from "../../../shared/records/ledger";
import { useLedger } from "../../core/providers/ledger";
import { useDateRange, useWhileShown } from "../../kit";
import { accountView } from "./accountView";

/** The account of a customer or a supplier: the whole of it, and what of it lies within the chosen days. */
export function useAccount(party: LedgerParty, id: string) {
  const { txnsFor, loading } = useWhileShown(useLedger());
  const range = useDateRange();
  const { from, to } = range;
  const rows = txnsFor(party, id);
  const balance = useMemo(() => owed(party, rows), [party, rows]);
  const view = useMemo(() => accountView(party, rows, from, to), [party, rows, from, to]);
  return { party, id, rows, balance, range, view, loading };
}

export type Account = ReturnType<typeof useAccount>;
