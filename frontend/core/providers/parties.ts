/*
 * Gives screens short summaries of the customers and suppliers in the store, with ids as text.
 * Both hooks follow their stored list and build new summaries when that list changes.
 */
import { useMemo } from "react";
import type { Customer, Supplier } from "../../../shared/records/party";
import { useStoredList } from "../store/storedState";
import { assignCustomerCodes } from "./customerCodes";

export type CustomerSummary = Pick<
  Customer,
  "name" | "phone" | "customerCode" | "address" | "city" | "status" | "creditLimit"
> & { id: string };

/** All customers, the removed ones too, each with a code. */
export function useCustomers(): CustomerSummary[] {
  const [customers] = useStoredList("pos_customers");
  // The mapping makes new objects, so the memo keeps the result the same between renders while the
  // list is unchanged. Codes are assigned over the whole list before fields are dropped.
  return useMemo(
    () =>
      assignCustomerCodes(customers).map(({ id, name, phone, customerCode, address, city, status, creditLimit }) => ({
        id: String(id),
        name,
        phone,
        customerCode,
        address,
        city,
        status,
        creditLimit,
      })),
    [customers],
  );
}

export type SupplierSummary = Pick<Supplier, "name" | "phone"> & { id: string };

/** All suppliers, the archived ones too. */
export function useSuppliers(): SupplierSummary[] {
  const [suppliers] = useStoredList("pos_suppliers");
  // An id stored as the number 1 becomes "1", the form in which ledger accounts are looked up.
  return useMemo(() => suppliers.map(({ id, name, phone }) => ({ id: String(id), name, phone })), [suppliers]);
}
