import { BUSINESS_DAY, businessDays } from "../day/businessDays";
import { money, wholePaisa } from "../money/money";
import type { LedgerEntry } from "../records/ledger";
import type { SaleOrder } from "../records/sale";
import { type KhataCredit, PAID_BACK, type SaleReturn } from "../records/saleReturn";
import { Refusal } from "../refusal";
import { khataShare } from "../returns/payout";
import { markupReturnRow } from "../sale/installments";
import { isFullyReturned } from "../sale/saleStatus";
import { creditReturnRow } from "./customerAccount";
import { shopEvent } from "./event";

/** What a return is worth in the next sale. */
export interface ExchangeCredit {
  returnId: string;
  /** The invoice number of the returned bill; empty for a return without a receipt. */
  orderId: string;
  amount: number;
  /** The part of it that was never paid but stands on a customer's account. */
  khata?: number;
  moneyFirst?: KhataCredit["moneyFirst"];
}

/** The credit that a saved return has brought. */
export const exchangeCreditOf = ({ id, originalOrderId, refundTotal, khataCredit }: SaleReturn): ExchangeCredit => ({
  returnId: id,
  orderId: originalOrderId,
  amount: refundTotal,
  ...(khataCredit && { khata: khataCredit.amount }),
  ...(khataCredit?.moneyFirst && { moneyFirst: true }),
});

export const isPendingExchange = (record: SaleReturn): boolean =>
  record.exchangeCredit != null && !record.exchangeSettled && !record.mirrored;

/** What of a credit stands on whose account. Older returns don't say it; there it follows from the bill they gave back. */
export const creditOnAccount = (
  { khataCredit, refundTotal }: SaleReturn,
  returnedBill: Parameters<typeof khataShare>[0] | undefined,
): KhataCredit | undefined => khataCredit ?? (returnedBill && khataShare(returnedBill, [], refundTotal));

/** Only one credit waits at each counter, so that nobody spends another customer's. */
export function refuseSecondExchange(returns: readonly SaleReturn[]): void {
  if (returns.some(isPendingExchange)) throw new Refusal("Complete or refund the pending exchange first.");
}

/** What settling an exchange asks for: the return, and the bill that it gave back. */
export const exchangeRecords = (credit?: Pick<ExchangeCredit, "returnId" | "orderId">) =>
  ({
    exchanged: ["pos_returns", credit?.returnId],
    returnedBill: ["pos_completed_orders", credit?.orderId],
  }) as const;

export interface Settlement {
  record: SaleReturn;
  /** What goes back to a customer's account. */
  ledger: LedgerEntry[];
}

/**
 * Uses an exchange credit for a sale. What the sale leaves of it goes back the way the returned goods were paid: first
 * to the account of a customer who owes them. It counts on the day of the settlement: `day` is its business date.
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

  const { id, refundTotal, originalOrderId } = exchanged;
  const khataCredit = creditOnAccount(exchanged, returnedBill);
  const { amount: onAccount, moneyFirst } = khataCredit ?? {};
  const { khata, cash } = exchangeLeft({ amount: refundTotal, khata: onAccount, moneyFirst }, saleTotal);
  const markup = invoice === PAID_BACK && !staysOnBill(khataCredit, returnedBill) ? (khataCredit?.markup ?? 0) : 0;
  const record: SaleReturn = {
    ...exchanged,
    ...(khataCredit && { khataCredit }),
    exchangeSaleTotal: saleTotal,
    exchangeSettled: invoice,
    exchangeSettledAt: now.toISOString(),
    exchangeSettledDate: day,
    cashRefund: cash,
    ...(khata > 0 && { khataRefund: khata }),
    ...(markup > 0 && { markupRefund: markup }),
  };
  const ledger: LedgerEntry[] = [];
  if (khataCredit && khata > 0) ledger.push(creditReturnRow(id, originalOrderId, khataCredit.customerId, khata, now));
  if (khataCredit && markup > 0) {
    ledger.push(markupReturnRow(id, originalOrderId, khataCredit.customerId, markup, now));
  }
  return { record, ledger: ledger.map((row) => ({ ...row, date: day })) };
}

/** Whether the customer keeps goods of a bill whose markup had gone along with the others. */
const staysOnBill = (credit: KhataCredit | undefined, bill: SaleOrder | undefined): boolean =>
  (credit?.advance ?? 0) < 0 && bill !== undefined && !isFullyReturned(bill);

/** The credit as it was before it was used for a sale that never came about. */
export function releasedExchange(used: SaleReturn): { record: SaleReturn; removedRows: string[] } {
  const unused = { exchangeSaleTotal: undefined, exchangeSettled: undefined, khataRefund: undefined };
  const undated = { exchangeSettledAt: undefined, exchangeSettledDate: undefined };
  return {
    record: { ...used, ...unused, ...undated, cashRefund: 0 },
    removedRows: used.khataRefund ? [`${used.id}:khata`] : [],
  };
}

type Worth = Pick<ExchangeCredit, "amount" | "khata" | "moneyFirst">;

/** What a sale leaves of an exchange credit, in rupees: back on the customer's account, and out of the drawer. */
export function exchangeLeft({ amount, khata = 0, moneyFirst }: Worth, saleTotal: number) {
  const left = Math.max(0, wholePaisa(amount) - wholePaisa(saleTotal));
  const money = wholePaisa(amount) - wholePaisa(khata);
  const toAccount = moneyFirst ? Math.max(0, left - money) : Math.min(left, wholePaisa(khata));
  return { khata: toAccount / 100, cash: (left - toAccount) / 100 };
}

/**
 * What a customer owes after a bill on credit, of what stands on the account with it. What the bill leaves of an exchange
 * comes off the same account: goods that another customer owes pay for no bill on credit.
 */
export const owedAfter = (owed: number, exchange: Worth | null | undefined, saleTotal: number): number =>
  money(owed - (exchange ? exchangeLeft(exchange, saleTotal).khata : 0));

/** Drops an exchange: the whole credit is paid back. Answers the markup of instalments that is owed no longer either. */
export const cancelExchange = shopEvent({
  asks: (credit: Pick<ExchangeCredit, "returnId" | "orderId">) => ({ ...exchangeRecords(credit), ...BUSINESS_DAY }),

  plan(_credit, { exchanged, returnedBill, ...dayRecords }, now) {
    if (exchanged?.exchangeSettled === PAID_BACK) return { answer: exchanged.markupRefund ?? 0 };
    const { today: day } = businessDays(dayRecords, now.getTime());
    const { record, ledger } = settleExchange({ exchanged, returnedBill }, 0, { now, day });
    return {
      changes: {
        pos_returns: { upsert: [record] },
        ...(ledger.length > 0 && { pos_ledger_txns: { upsert: ledger } }),
      },
      answer: record.markupRefund ?? 0,
    };
  },
});
