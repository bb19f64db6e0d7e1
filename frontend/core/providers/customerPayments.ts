import { validBusinessDate } from "../../../shared/day/businessDay";
import { BUSINESS_DAY, businessDays } from "../../../shared/day/businessDays";
import { isSafeMoney, money } from "../../../shared/money/money";
import type { CashEntry } from "../../../shared/records/cash";
import type { DayCloseRecord } from "../../../shared/records/dayClose";
import type { LedgerEntry } from "../../../shared/records/ledger";
import { Refusal } from "../../../shared/refusal";
import { withSerializedDataWrite } from "../store/withSerializedDataWrite";
import { paymentReceivedRows } from "./customerCredit";

const RECEIPT_ID = "RCV-";
const METHODS: readonly unknown[] = ["cash", "bank", "cheque"] satisfies CashEntry["method"][];

export interface CustomerPayment {
  /** Made once for each opened form: the same payment sent again is booked once. */
  id?: string;
  customerId: string;
  amount: number;
  /** Today's business date when not given. */
  date?: string;
  method?: CashEntry["method"];
  refNo?: string;
  description?: string;
  userName: string;
}

export const newPaymentId = (unique: string = crypto.randomUUID()): string => `${RECEIPT_ID}${unique}`;

/** Stores a payment on a customer's account and in the cash book, both or neither, and answers the account's row. */
export async function receiveCustomerPayment(payment: CustomerPayment): Promise<LedgerEntry> {
  const { customerId, method = "cash", userName } = payment;
  const amount = validAmount(payment.amount);
  const { id = newPaymentId() } = payment;
  const asked = { customer: ["pos_customers", customerId], booked: ["pos_ledger_txns", id], ...BUSINESS_DAY } as const;
  const { receipt } = await withSerializedDataWrite(asked, ({ customer, booked, ...day }) => {
    if (booked && booked.credit !== amount)
      throw new Refusal(`This payment was already saved as Rs. ${booked.credit}.`);
    if (booked) return { receipt: booked };
    if (!customer || customer.deletedAt) throw new Refusal("Customer not found.");
    const now = new Date();
    const date = payment.date ?? businessDays(day, now.getTime()).today;
    if (!validBusinessDate(date)) throw new Refusal("Enter a valid payment date.");
    checkMethod(method);

    const { ledger, cash } = paymentReceivedRows(
      {
        id,
        customerId,
        customerName: customer.name,
        amount,
        date,
        method,
        refNo: payment.refNo?.trim() ?? "",
        description: payment.description?.trim() ?? "",
        userName,
      },
      now,
    );
    return { changes: { pos_ledger_txns: { upsert: [ledger] }, pos_cash_txns: { upsert: [cash] } }, receipt: ledger };
  });
  return receipt;
}

/** What a correction asks for: the payment as it stands on the account and in the cash book, and the closed days. */
const paymentRecords = (id: string) =>
  ({ row: ["pos_ledger_txns", id], entry: ["pos_cash_txns", id], closes: "pos_day_closes" }) as const;

/** Takes a payment back out of the account and the cash book, unless its day is closed. */
export async function cancelCustomerPayment(id: string): Promise<void> {
  await withSerializedDataWrite(paymentRecords(id), ({ row, closes }) => {
    const receipt = receiptOf(row);
    checkOpenDay(receipt.date, closes, "This day is already closed; the payment cannot be cancelled.");
    return { changes: { pos_ledger_txns: { remove: [id] }, pos_cash_txns: { remove: [id] } } };
  });
}

/** Corrects a payment on the account and in the cash book, unless its day is closed. */
export async function editCustomerPayment(
  id: string,
  correction: { amount: number; method: CashEntry["method"]; refNo?: string },
): Promise<void> {
  const amount = validAmount(correction.amount);
  const { method } = correction;
  checkMethod(method);
  await withSerializedDataWrite(paymentRecords(id), ({ row, entry, closes }) => {
    const receipt = receiptOf(row);
    if (!entry) throw new Refusal("Payment not found.");
    checkOpenDay(receipt.date, closes, "This day is already closed; the payment cannot be changed.");

    const changed = { refNo: correction.refNo?.trim() || id, updatedAt: new Date().toISOString() };
    return {
      changes: {
        pos_ledger_txns: { upsert: [{ ...receipt, ...changed, credit: amount }] },
        pos_cash_txns: { upsert: [{ ...entry, ...changed, amount, method }] },
      },
    };
  });
}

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

/** The cash of a closed day was counted. One close can cover several days. */
function checkOpenDay(date: string, closes: readonly DayCloseRecord[] = [], refusal: string): void {
  if (closes.some((close) => date >= (close.firstDate ?? close.date) && date <= close.date)) throw new Refusal(refusal);
}
