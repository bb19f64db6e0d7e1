import { billEditContext, EDIT_RECORDS } from "../../../shared/events/billEdit";
import type { SaleOrder } from "../../../shared/records/sale";
import type { BillEditContext } from "../../../shared/sale/billEdits";
import { getGodownSettings } from "../../core/settings";
import { lastCertainDay } from "../../core/store/lastBillDay";
import { readStored, sharedRows } from "../../core/store/storeClient";

/** What an edit of this bill depends on, as this window knows it. What has changed since is found when it is saved. */
export function heldEditContext(order: SaleOrder): BillEditContext {
  const records = {
    openDay: readStored(EDIT_RECORDS.openDay)?.value,
    closes: sharedRows(EDIT_RECORDS.closes),
    lastBillDay: lastCertainDay(),
    returns: sharedRows(EDIT_RECORDS.returns),
    variants: sharedRows(EDIT_RECORDS.variants),
    products: sharedRows(EDIT_RECORDS.products),
    godown: getGodownSettings(),
    customers: sharedRows(EDIT_RECORDS.customers),
    ledger: sharedRows(EDIT_RECORDS.ledger),
  };
  return billEditContext(order, records, new Date());
}
