import { validBusinessDate } from "../../../shared/businessDay";
import { sameId } from "../../../shared/ids";
import { money } from "../../../shared/money";
import type { CashEntry } from "../../../shared/records/cash";
import type { DayCloseRecord } from "../../../shared/records/dayClose";
import type { LedgerEntry } from "../../../shared/records/ledger";
import type { Customer } from "../../../shared/records/party";
import { Refusal } from "../../../shared/refusal";
import { businessDayForWrite, DAY_CLOSES_KEY } from "../businessDayClient";
import { patchItemsAsync, withSerializedDataWrite } from "../rowPatches";
import { sharedRowsAsync } from "../storeClient";
import { TXNS_KEY } from "./cashBook";
import { LEDGER_KEY, paymentReceivedRows } from "./customerCredit";
import { CUSTOMERS_KEY } from "./parties";
import { findRecord } from "./provider";

const RECEIPT_ID = "RCV-";
const METHODS: readonly unknown[] = ["cash", "bank", "cheque"] satisfies CashEntry["method"][];

export interface CustomerPayment {
  customerId: string;
  amount: number;
  /** Today's business date when not given. */
  date?: string;
  method?: CashEntry["method"];
  refNo?: string;
  description?: string;
  userName: string;
}

/** Stores a payment on a customer's account and in the cash book, both or neither, and answers the account's row. */
export function receiveCustomerPayment(payment: CustomerPayment): Promise<LedgerEntry> {
  return withSerializedDataWrite(async () => {
    const { customerId, method = "cash", userName } = payment;
    const amount = validAmount(payment.amount);
    const customers = await sharedRowsAsync<Customer>(CUSTOMERS_KEY);
    const customer = customers.find(({ id, deletedAt }) => sameId(id, customerId) && !deletedAt);
    if (!customer) throw new Refusal("Customer not found.");
    const date = payment.date ?? (await businessDayForWrite());
    if (!validBusinessDate(date)) throw new Refusal("Enter a valid payment date.");
    checkMethod(method);

    const { ledger, cash } = paymentReceivedRows(
      {
        id: `${RECEIPT_ID}${crypto.randomUUID()}`,
        customerId,
        customerName: customer.name,
        amount,
        date,
        method,
        refNo: payment.refNo?.trim() ?? "",
        description: payment.description?.trim() ?? "",
        userName,
      },
      new Date(),
    );
    await patchItemsAsync({ [LEDGER_KEY]: { upsert: [ledger] }, [TXNS_KEY]: { upsert: [cash] } });
    return ledger;
  });
}

/** Takes a payment back out of the account and the cash book, unless its day is closed. */
export function cancelCustomerPayment(id: string): Promise<void> {
  return withSerializedDataWrite(async () => {
    const receipt = await findReceipt(id);
    await checkOpenDay(receipt.date, "This day is already closed; the payment cannot be cancelled.");
    await patchItemsAsync({ [LEDGER_KEY]: { remove: [id] }, [TXNS_KEY]: { remove: [id] } });
  });
}

/** Corrects a payment on the account and in the cash book, unless its day is closed. */
export function editCustomerPayment(
  id: string,
  correction: { amount: number; method: CashEntry["method"]; refNo?: string },
): Promise<void> {
  return withSerializedDataWrite(async () => {
    const amount = validAmount(correction.amount);
    const { method } = correction;
    checkMethod(method);
    const receipt = await findReceipt(id);
    const entry = await findRecord<CashEntry>(TXNS_KEY, id);
    if (!entry) throw new Refusal("Payment not found.");
    await checkOpenDay(receipt.date, "This day is already closed; the payment cannot be changed.");

    const changed = { refNo: correction.refNo?.trim() || id, updatedAt: new Date().toISOString() };
    await patchItemsAsync({
      [LEDGER_KEY]: { upsert: [{ ...receipt, ...changed, credit: amount }] },
      [TXNS_KEY]: { upsert: [{ ...entry, ...changed, amount, method }] },
    });
  });
}

function validAmount(amount: number): number {
  const rounded = money(amount);
  if (rounded > 0 && Number.isSafeInteger(Math.round(rounded * 100))) return rounded;
  throw new Refusal("Enter a valid positive payment amount.");
}

function checkMethod(method: string): void {
  if (!METHODS.includes(method)) throw new Refusal("Select a valid payment method.");
}

async function findReceipt(id: string): Promise<LedgerEntry> {
  const row = id.startsWith(RECEIPT_ID) ? await findRecord<LedgerEntry>(LEDGER_KEY, id) : undefined;
  if (row?.party !== "customer" || row.type !== "receipt") throw new Refusal("Payment not found.");
  return row;
}

/** The cash of a closed day was counted. One close can cover several days. */
async function checkOpenDay(date: string, refusal: string): Promise<void> {
  const closes = await sharedRowsAsync<DayCloseRecord>(DAY_CLOSES_KEY);
  if (closes.some((close) => date >= (close.firstDate ?? close.date) && date <= close.date)) throw new Refusal(refusal);
}
