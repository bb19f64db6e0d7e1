import { useMemo } from "react";
import { customerCodeIndex } from "../../../shared/events/customerCodes";
import { sameId } from "../../../shared/ids";
import type { Customer } from "../../../shared/records/party";
import { useStoredList } from "../../core/store/storedState";

/** Whose account is shown. */
export interface LedgerCustomer extends Omit<Customer, "id"> {
  /** As text, as the account's rows name the customer. */
  id: string;
}

/** A customer by the id in the address, also a removed one. */
export function useLedgerCustomer(id: string): LedgerCustomer | undefined {
  const customers = useStoredList("pos_customers");
  return useMemo(() => {
    const customer = customers.find((known) => sameId(known.id, id));
    return customer && { ...customer, id, customerCode: customerCodeIndex(customers).get(id) };
  }, [customers, id]);
}
