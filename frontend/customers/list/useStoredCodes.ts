import { useEffect } from "react";
import { storeCustomerCodes } from "../../../shared/events/customer";
import type { Customer } from "../../../shared/records/party";
import { showFailure } from "../../core/showFailure";
import { performEvent } from "../../core/store/performEvent";

/** Stores the codes that the list shows: customers from older data have none, or one that another has as well. */
export function useStoredCodes(
  customers: readonly Customer[],
  codes: ReadonlyMap<string, string>,
  mayStore: boolean,
): void {
  useEffect(() => {
    if (!mayStore || customers.every(({ id, customerCode }) => codes.get(String(id)) === customerCode)) return;
    performEvent(storeCustomerCodes, undefined).catch((failure) =>
      showFailure(failure, "The customer IDs could not be saved."),
    );
  }, [customers, codes, mayStore]);
}
