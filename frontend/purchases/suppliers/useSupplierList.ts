import { useMemo, useState } from "react";
import { cents } from "../../../shared/events/customerAccount";
import type { Supplier } from "../../../shared/records/party";
import { useLedger } from "../../core/providers/ledger";
import { useStoredList } from "../../core/store/storedState";
import { peopleSearcher } from "../../core/text/recordSearcher";
import { usePagination, useWhileShown } from "../../kit";
import { supplierPurchaseTotals } from "./supplierPurchaseTotals";

const PAGE_SIZE = 25;

/** A supplier with its figures. Rupees. */
export interface SupplierRow {
  supplier: Supplier;
  /** What the shop owes; below 0 the supplier holds an advance. */
  balance: number;
  supplied: number;
}

const sum = (amounts: readonly number[]) => amounts.reduce((total, amount) => total + cents(amount), 0) / 100;

/** The suppliers with what is owed to them, and the page of them that is shown. */
export function useSupplierList() {
  const suppliers = useWhileShown(useStoredList("pos_suppliers"));
  const purchases = useWhileShown(useStoredList("pos_purchases"));
  const ledger = useWhileShown(useLedger());
  const [search, setSearch] = useState("");

  const totals = useMemo(() => supplierPurchaseTotals(purchases), [purchases]);
  const present = useMemo(
    () =>
      suppliers
        .filter(({ deletedAt }) => !deletedAt)
        .map((supplier): SupplierRow => {
          const id = String(supplier.id);
          const supplied = totals.get(id) ?? supplier.totalSupplied ?? 0;
          return { supplier, balance: ledger.balanceFor("supplier", id), supplied };
        }),
    [suppliers, totals, ledger],
  );
  const searcher = useMemo(
    () => peopleSearcher(present, ({ supplier: { name, phone, company } }) => ({ values: [name, company], phone })),
    [present],
  );
  const rows = useMemo(() => searcher.find(search), [searcher, search]);
  const pages = usePagination(rows, PAGE_SIZE, [search]);
  return {
    count: present.length,
    payables: useMemo(() => sum(present.map(({ balance }) => balance)), [present]),
    /** What suppliers hold of the shop's money. The payables are less by it. */
    advances: useMemo(() => sum(present.map(({ balance }) => Math.max(0, -balance))), [present]),
    supplied: useMemo(() => sum(present.map(({ supplied }) => supplied)), [present]),
    balanceOf: ({ id }: Supplier) => ledger.balanceFor("supplier", String(id)),
    search,
    setSearch,
    ...pages,
  };
}
