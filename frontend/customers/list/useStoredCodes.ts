import { useEffect } from "react";
import type { Customer } from "../../../shared/records/party";
import { assignCustomerCodes } from "../../core/providers/customerCodes";
import { showFailure } from "../../core/showFailure";
import { withSerializedDataWrite } from "../../core/store/withSerializedDataWrite";

/** Stores the codes that the list shows: customers from older data have none, or one that another has as well. */
export function useStoredCodes(
  customers: readonly Customer[],
  codes: ReadonlyMap<string, string>,
  mayStore: boolean,
): void {
  useEffect(() => {
    if (!mayStore || customers.every(({ id, customerCode }) => codes.get(String(id)) === customerCode)) return;
    storeCodes().catch((failure) => showFailure(failure, "The customer IDs could not be saved."));
  }, [customers, codes, mayStore]);
}

async function storeCodes(): Promise<void> {
  await withSerializedDataWrite({ customers: "pos_customers" }, ({ customers = [] }) => {
    const changed = assignCustomerCodes(customers).filter((customer, index) => customer !== customers[index]);
    return changed.length > 0 ? { changes: { pos_customers: { upsert: changed } } } : null;
  });
}
