import { useMemo } from "react";
import type { Customer, Supplier } from "../../../shared/records/party";
import { useStoredState } from "../storedState";
import { assignCustomerCodes } from "./customerCodes";

export const CUSTOMERS_KEY = "pos_customers";
export const SUPPLIERS_KEY = "pos_suppliers";

export type CustomerSummary = Pick<
  Customer,
  "name" | "phone" | "customerCode" | "address" | "city" | "status" | "creditLimit"
> & { id: string };

/** All customers, the removed ones too, each with a code. */
export function useCustomers(): CustomerSummary[] {
  const [customers] = useStoredState<readonly Customer[]>(CUSTOMERS_KEY, []);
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
  const [suppliers] = useStoredState<readonly Supplier[]>(SUPPLIERS_KEY, []);
  return useMemo(() => suppliers.map(({ id, name, phone }) => ({ id: String(id), name, phone })), [suppliers]);
}
