import { BUSINESS_DAY, businessDays } from "../../../shared/day/businessDays";
import { wholePaisa } from "../../../shared/money/money";
import type { LedgerEntry } from "../../../shared/records/ledger";
import type { SaleOrder } from "../../../shared/records/sale";
import type { SaleReturn } from "../../../shared/records/saleReturn";
import { Refusal } from "../../../shared/refusal";
import { creditReturnRow } from "../../core/providers/customerCredit";
import { readList } from "../../core/settings";
import { findRecord } from "../../core/store/storeClient";
import { withSerializedDataWrite } from "../../core/store/withSerializedDataWrite";
import { isOnAccount } from "./payout";

/** What a return is worth in the next sale. */
export interface ExchangeCredit {
  returnId: string;
  /** The invoice number of the returned bill; empty for a return without a receipt. */
  orderId: string;
  amount: number;
}

/** What settles the credit when no other goods are taken for it. */
const PAID_BACK = "cash-refund";

const isPending = (record: SaleReturn) => record.exchangeCredit != null && !record.exchangeSettled;

/** The exchange that waits for its new sale, also after a restart. */
export function pendingExchangeCredit(): ExchangeCredit | null {
  const record = readList("pos_returns").find(isPending);
  return record ? { returnId: record.id, orderId: record.originalOrderId, amount: record.refundTotal } : null;
}

/** Only one credit waits in the whole shop, so that nobody spends another customer's. */
export function refuseSecondExchange(returns: readonly SaleReturn[]): void {
  if (returns.some(isPending)) throw new Refusal("Complete or refund the pending exchange first.");
}

/** What settling an exchange asks for: the return and the bill that it gave back, as they are at the moment of writing. */
export async function exchangeRecords(returnId: string | undefined) {
  const record = await findRecord("pos_returns", returnId);
  return {
    exchanged: ["pos_returns", returnId],
    returnedBill: ["pos_completed_orders", record?.originalOrderId],
  } as const;
}

interface Settlement {
  record: SaleReturn;
  /** For goods sold on credit: what is left goes back to the customer's account. */
  ledger: LedgerEntry[];
}

/**
 * Uses an exchange credit for a sale. What the sale leaves of it goes back the way the returned goods were paid, and
 * counts on the day of the settlement: `day` is its business date.
 */
export function settleExchange(
  { exchanged, returnedBill }: { exchanged?: SaleReturn; returnedBill?: SaleOrder },
  saleTotal: number,
  { now, day }: { now: Date; day: string },
  invoice = PAID_BACK,
): Settlement {
  const total = wholePaisa(saleTotal);
  if (!Number.isSafeInteger(total) || total < 0 || Math.abs(total / 100 - saleTotal) > 1e-8) {
    throw new Refusal("Enter a valid replacement sale total.");
  }
  if (!exchanged || exchanged.exchangeSettled) throw new Refusal("Exchange credit is missing or already used.");

  const left = Math.max(0, wholePaisa(exchanged.refundTotal) - total) / 100;
  const settled: SaleReturn = {
    ...exchanged,
    exchangeSaleTotal: saleTotal,
    exchangeSettled: invoice,
    exchangeSettledAt: now.toISOString(),
    exchangeSettledDate: day,
  };
  if (!returnedBill?.customerId || !isOnAccount(returnedBill)) {
    return { record: { ...settled, cashRefund: left }, ledger: [] };
  }
  if (left === 0) return { record: { ...settled, cashRefund: 0 }, ledger: [] };
  const row = creditReturnRow(exchanged.id, returnedBill.id, returnedBill.customerId, left, now);
  return { record: { ...settled, cashRefund: 0, khataRefund: left }, ledger: [{ ...row, date: day }] };
}

/** Drops an exchange: the whole credit is paid back. */
export async function cancelExchange(returnId: string): Promise<void> {
  const asked = { ...(await exchangeRecords(returnId)), ...BUSINESS_DAY };
  await withSerializedDataWrite(asked, ({ exchanged, returnedBill, ...dayRecords }) => {
    const now = new Date();
    const { today: day } = businessDays(dayRecords, now.getTime());
    const { record, ledger } = settleExchange({ exchanged, returnedBill }, 0, { now, day });
    return {
      changes: {
        pos_returns: { upsert: [record] },
        ...(ledger.length > 0 && { pos_ledger_txns: { upsert: ledger } }),
      },
    };
  });
}
