import { useMemo } from "react";
import { sameId } from "../../../shared/ids";
import type { Customer } from "../../../shared/records/party";
import { customerCodeIndex } from "../../core/providers/customerCodes";
import { owed } from "../../core/providers/customerCredit";
import { useLedger } from "../../core/providers/ledger";
import { useStoredList } from "../../core/store/storedState";
import { useDateRange, useWhileShown } from "../../frame/kit";
import { accountView } from "./accountView";

/** Whose account is shown. */
export interface LedgerCustomer extends Omit<Customer, "id"> {
  /** As text, as the account's rows name the customer. */
  id: string;
}

/** A customer by the id in the address, also a removed one. */
export function useLedgerCustomer(id: string): LedgerCustomer | undefined {
  const [customers] = useStoredList("pos_customers");
  return useMemo(() => {
    const customer = customers.find((known) => sameId(known.id, id));
    return customer && { ...customer, id, customerCode: customerCodeIndex(customers).get(id) };
  }, [customers, id]);
}

/** A customer's account: the whole of it, and what of it lies within the chosen days. */
export function useCustomerLedger(id: string) {
  const { txnsFor, loading } = useWhileShown(useLedger());
  const range = useDateRange();
  const { from, to } = range;
  const rows = txnsFor("customer", id);
  const balance = useMemo(() => owed("customer", rows), [rows]);
  const view = useMemo(() => accountView(rows, from, to), [rows, from, to]);
  return { rows, balance, range, view, loading };
}

export type CustomerAccount = Pick<ReturnType<typeof useCustomerLedger>, "rows" | "balance">;
