/*
 * Gives screens the few supplier fields they show, with every id as text; the result stays the
 * same array until the stored list changes.
 */
import { useMemo } from "react";
import type { Supplier } from "../../../shared/records/party";
import { useStoredList } from "../store/storedState";

export type SupplierSummary = Pick<Supplier, "name" | "phone" | "company"> & { id: string };

/** All suppliers, the archived ones too. */
export function useSuppliers(): SupplierSummary[] {
  const suppliers = useStoredList("pos_suppliers");
  return useMemo(
    () => suppliers.map(({ id, name, phone, company }) => ({ id: String(id), name, phone, company })),
    [suppliers],
  );
}
