import type { ShopCommand } from "../bridge/shopCommands";
import { validBusinessDate } from "../day/businessDay";
import { BUSINESS_DAY, businessDays } from "../day/businessDays";
import { cashDate, isCountedAhead } from "../day/cashDate";
import { isSafeMoney, money } from "../money/money";
import { rupees } from "../money/rupees";
import type { CashEntry } from "../records/cash";
import type { DayCloseRecord } from "../records/dayClose";
import type { LedgerEntry } from "../records/ledger";
import { Refusal } from "../refusal";
import type { ShopAction } from "../shopServer/commandSchema";
import { paymentReceivedRows } from "./customerAccount";
import { shopEvent } from "./event";

export const RECEIPT_ID = "RCV-";
/** The drawer has been counted with the payment in it: only the account can still be put right. */
const LATER = "A manager or the administrator can put the account right with an Adjustment in the Customer Ledger.";
const METHODS: readonly unknown[] = ["cash", "bank", "cheque"] satisfies CashEntry["method"][];

export const newPaymentId = (unique: string = crypto.randomUUID()): string => `${RECEIPT_ID}${unique}`;

/** Under which the shop server knows the payment: it stands in the books there by the same id. */
const requestOf = (paymentId: string): string => paymentId.slice(RECEIPT_ID.length);

interface PaymentRequest {
  /** From `newPaymentId`, made with the form that it is entered on. */
  id: string;
  customerId: string;
  amount: number;
  /** YYYY-MM-DD. */
  date: string;
  method?: CashEntry["method"];
  refNo?: string;
  /** Who has received it, or what was noted. */
  description?: string;
  userName: string;
}

const inShop = (action: ShopAction): ShopCommand => ({ to: "customer", request: { op: "submit", action } });

/** Takes money that a customer pays into the account: it stands there and in the cash book. */
export const receivePayment = shopEvent({
  asks: ({ id, customerId }: PaymentRequest) => ({
    customer: ["pos_customers", customerId],
    booked: ["pos_ledger_txns", id],
    entry: ["pos_cash_txns", id],
    ...BUSINESS_DAY,
  }),

  plan({ method = "cash", refNo = "", description = "", ...payment }, { customer, booked, entry, ...day }, now) {
    const amount = validAmount(payment.amount);
    if (booked) {
      const isSame = booked.credit === amount && booked.date === payment.date && (entry?.method ?? method) === method;
      if (isSame) return { answer: undefined };
      throw new Refusal(`This payment was already saved as ${rupees(booked.credit)}. Correct it under Collection.`);
    }
    if (!customer || customer.deletedAt) throw new Refusal("Customer not found.");
    if (!validBusinessDate(payment.date)) throw new Refusal("Enter a valid payment date.");
    checkMethod(method);
    const texts = { refNo: refNo.trim(), description: description.trim() };
    const { ledger, cash } = paymentReceivedRows(
      { ...payment, ...texts, amount, method, customerName: customer.name },
      now,
    );
    const counted = { ...cash, date: cashDate(payment.date, businessDays(day, now.getTime())) };
    return {
      changes: { pos_ledger_txns: { upsert: [ledger] }, pos_cash_txns: { upsert: [counted] } },
      answer: undefined,
    };
  },

  inShop: {
    command({ id, customerId, amount, date, method = "cash", refNo = "", description = "" }, { customer }) {
      const about = description.trim() || `Payment received from ${customer?.name ?? "customer"}`;
      const payment = { amount, date, method, refNo: refNo.trim(), description: about };
      return inShop({ kind: "receive", requestId: requestOf(id), localId: Number(customerId), ...payment });
    },
    answer: () => undefined,
  },
});

interface PaymentCorrection {
  id: string;
  amount: number;
  method: CashEntry["method"];
  refNo?: string;
  /** What the shop server had of it when the correction began. */
  expectedRevision?: number;
}

/** What a change asks for: the payment as it stands on the account and in the cash book, and the closed days. */
const paymentRecords = ({ id }: { id: string }) =>
  ({ row: ["pos_ledger_txns", id], entry: ["pos_cash_txns", id], closes: "pos_day_closes" }) as const;

/** Corrects a payment on the account and in the cash book, unless its day is closed. */
export const correctPayment = shopEvent({
  asks: (correction: PaymentCorrection) => paymentRecords(correction),

  plan({ id, method, ...correction }, { row, entry, closes }, now) {
    const amount = validAmount(correction.amount);
    checkMethod(method);
    const receipt = receiptOf(row);
    if (!entry) throw new Refusal("Payment not found.");
    const refNo = correction.refNo?.trim() || id;
    if (receipt.credit === amount && receipt.refNo === refNo && entry.method === method) return { answer: undefined };
    if (isCounted(receipt, entry, closes)) {
      throw new Refusal(`This day is already closed; the payment cannot be changed. ${LATER}`);
    }
    const changed = { refNo, updatedAt: now.toISOString() };
    return {
      changes: {
        pos_ledger_txns: { upsert: [{ ...receipt, ...changed, credit: amount }] },
        pos_cash_txns: { upsert: [{ ...entry, ...changed, amount, method }] },
      },
      answer: undefined,
    };
  },

  inShop: {
    command({ id: receiptId, amount, method, refNo = "", expectedRevision = 0 }) {
      return inShop({
        kind: "editReceipt",
        receiptId,
        expectedRevision,
        amount: validAmount(amount),
        method,
        refNo: refNo.trim(),
      });
    },
    answer: () => undefined,
  },
});

/** Takes a payment back out of the account and the cash book, unless its day is closed. */
export const cancelPayment = shopEvent({
  asks: (payment: Pick<PaymentCorrection, "id" | "expectedRevision">) => paymentRecords(payment),

  plan({ id }, { row, entry, closes }) {
    if (!row && !entry && id.startsWith(RECEIPT_ID)) return { answer: undefined };
    const receipt = receiptOf(row);
    if (isCounted(receipt, entry, closes)) {
      throw new Refusal(`This day is already closed; the payment cannot be cancelled. ${LATER}`);
    }
    return { changes: { pos_ledger_txns: { remove: [id] }, pos_cash_txns: { remove: [id] } }, answer: undefined };
  },

  inShop: {
    command: ({ id: receiptId, expectedRevision = 0 }) =>
      inShop({ kind: "cancelReceipt", receiptId, expectedRevision }),
    answer: () => undefined,
  },
});

function validAmount(amount: number): number {
  const rounded = money(amount);
  if (rounded > 0 && isSafeMoney(rounded)) return rounded;
  throw new Refusal("Enter a valid positive payment amount.");
}

function checkMethod(method: string): void {
  if (!METHODS.includes(method)) throw new Refusal("Select a valid payment method.");
}

function receiptOf(row: LedgerEntry | undefined): LedgerEntry {
  if (row?.id.startsWith(RECEIPT_ID) && row.party === "customer" && row.type === "receipt") return row;
  throw new Refusal("Payment not found.");
}

/**
 * Whether the payment lies in a drawer that was counted. One that is dated back counts on the day on which it was entered.
 * One close can cover several days.
 */
function isCounted(receipt: LedgerEntry, entry: CashEntry | undefined, closes: readonly DayCloseRecord[] = []) {
  const day = entry?.date ?? receipt.date;
  return closes.some(
    (close) => (day >= (close.firstDate ?? close.date) && day <= close.date) || (entry && isCountedAhead(entry, close)),
  );
}
