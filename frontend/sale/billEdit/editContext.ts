import { BUSINESS_DAY, businessDays } from "../../../shared/day/businessDays";
import type { LedgerEntry } from "../../../shared/records/ledger";
import type { Variant } from "../../../shared/records/product";
import type { SaleOrder } from "../../../shared/records/sale";
import type { SaleReturn } from "../../../shared/records/saleReturn";
import type { BillEditContext } from "../../../shared/sale/billEdits";
import { customerDue } from "../../core/providers/customerCredit";
import { readStored, sharedRows } from "../../core/store/storeClient";

/** The stored keys that decide what may become of a bill. */
export const EDIT_RECORDS = {
  ...BUSINESS_DAY,
  returns: "pos_returns",
  variants: "pos_variants",
  ledger: "pos_ledger_txns",
} as const;

type DayRecords = Parameters<typeof businessDays>[0];

interface EditRecords extends DayRecords {
  returns?: readonly SaleReturn[];
  variants?: readonly Variant[];
  ledger?: readonly LedgerEntry[];
}

/** What an edit of this bill depends on, as far as it is stored. */
export function billEditContext({ customerId }: SaleOrder, records: EditRecords): BillEditContext {
  const { returns = [], variants = [], ledger = [], ...days } = records;
  return {
    day: businessDays(days, Date.now()).today,
    closes: days.closes ?? [],
    returns,
    variants,
    customerBalance: customerId ? customerDue(ledger, customerId) : 0,
  };
}

/** The same as this window knows it. What has changed since is found when the edit is saved. */
export function heldEditContext(order: SaleOrder): BillEditContext {
  return billEditContext(order, {
    openDay: readStored(EDIT_RECORDS.openDay)?.value,
    closes: sharedRows(EDIT_RECORDS.closes),
    returns: sharedRows(EDIT_RECORDS.returns),
    variants: sharedRows(EDIT_RECORDS.variants),
    ledger: sharedRows(EDIT_RECORDS.ledger),
  });
}
