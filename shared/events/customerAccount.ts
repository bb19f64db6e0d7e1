import { localDay } from "../day/businessDay";
import { wholePaisa, wholeRupees } from "../money/money";
import { rupees } from "../money/rupees";
import { type CashEntry, CUSTOMER_RECEIPT } from "../records/cash";
import type { LedgerEntry, LedgerParty } from "../records/ledger";

/** Rupees in whole paisa, so that no sum drifts. What is no number counts as 0. */
export function cents(value: unknown): number {
  return typeof value === "number" && Number.isFinite(value) ? wholePaisa(value) : 0;
}

type AccountRow = Pick<LedgerEntry, "party" | "partyId" | "type" | "debit" | "credit">;

/** What is owed by these rows of one account, in rupees: by a customer to the shop, by the shop to a supplier. */
export function owed(party: LedgerParty, rows: readonly AccountRow[]): number {
  const debits = rows.reduce((sum, row) => sum + cents(row.debit) - cents(row.credit), 0);
  return (party === "customer" ? debits : 0 - debits) / 100;
}

/** What a customer owes the shop; below 0 the shop holds an advance. For many customers take `customerAccounts`. */
export function customerDue(txns: readonly AccountRow[], customerId: string): number {
  return owed(
    "customer",
    txns.filter((row) => row.party === "customer" && row.partyId === customerId),
  );
}

export interface CustomerAccount {
  balance: number;
  /** What came in through payments. */
  received: number;
}

/** The accounts of all customers that have one, by the customer's id as text. */
export function customerAccounts(rows: readonly AccountRow[]): Map<string, CustomerAccount> {
  const accounts = new Map<string, CustomerAccount>();
  for (const row of rows) {
    if (row.party !== "customer") continue;
    const id = String(row.partyId);
    const account = accounts.get(id) ?? { balance: 0, received: 0 };
    const change = cents(row.debit) - cents(row.credit);
    account.balance += change;
    if (row.type === "receipt") account.received -= change;
    accounts.set(id, account);
  }
  for (const account of accounts.values()) {
    account.balance /= 100;
    account.received /= 100;
  }
  return accounts;
}

/** What a customer ever bought: the total carried over from older data and that of the recorded sales. */
export function customerPurchaseTotal(carriedOver: number | undefined, recorded: number | undefined): number {
  return (cents(carriedOver) + cents(recorded)) / 100;
}

/** What the customer pays in cash at the counter of a sale on account: as typed, in whole rupees, or all that is left. */
export function paidNow(account: { paid?: string | number }, total: number): number {
  const typed = wholeRupees(Number(account.paid)) || 0;
  return Math.min(Math.max(typed, 0), total);
}

/** Why a sale must not go on the account, or null. A limit of 0 is none. */
export function creditLimitProblem(
  limit: number | string | undefined,
  previousDue: number,
  addedToKhata: number,
): string | null {
  const cap = wholeRupees(Number(limit)) || 0;
  const after = wholeRupees(previousDue + addedToKhata);
  if (cap <= 0 || addedToKhata <= 0 || after <= cap) return null;
  const available = Math.max(0, cap - wholeRupees(previousDue));
  return (
    `Credit limit ${rupees(cap)} would be crossed ` +
    `(balance after sale ${rupees(after)}). ` +
    `${rupees(available)} more can go on account.`
  );
}

interface LedgerDocument {
  partyId: string;
  /** The document that the row belongs to. */
  reference: string;
  date: string;
  /** ISO 8601. */
  time: string;
}

type RowOfDocument = Pick<LedgerEntry, "id" | "type" | "description"> & Partial<LedgerEntry>;

/** A row of a customer's account that changes only through its document. */
export function ledgerRow({ partyId, reference, date, time }: LedgerDocument, row: RowOfDocument): LedgerEntry {
  return {
    party: "customer",
    partyId,
    date,
    refNo: reference,
    documentId: reference,
    debit: 0,
    credit: 0,
    createdAt: time,
    updatedAt: time,
    ...row,
  };
}

/** How exactly an account has what a sale or a return comes to: the shop server books paisa, a single PC whole rupees. */
export type BookedTo = "rupee" | "paisa";

const booked = (amount: number, to: BookedTo) => (to === "paisa" ? amount : wholeRupees(amount));

const writtenAt = (now: Date) => ({ date: localDay(now), time: now.toISOString() });

const PAID_WITH_BILL = ":khata:paid";

/** Whether an account row is money that was paid with a bill, and not apart from it. */
export const isPaidWithBill = ({ id }: Pick<LedgerEntry, "id">): boolean => id.endsWith(PAID_WITH_BILL);

/** The account rows of a sale on credit. */
export function creditSaleRows(
  invoice: string,
  customerId: string,
  total: number,
  paid: number,
  now: Date,
  bookedTo: BookedTo = "rupee",
): LedgerEntry[] {
  const sale = { partyId: customerId, reference: invoice, ...writtenAt(now) };
  const rows = [
    ledgerRow(sale, {
      id: `${invoice}:khata:sale`,
      type: "sale",
      description: `Sale ${invoice} (credit)`,
      debit: booked(total, bookedTo),
    }),
  ];
  if (paid > 0) {
    rows.push(
      ledgerRow(sale, {
        id: invoice + PAID_WITH_BILL,
        type: "receipt",
        description: `Paid at counter, ${invoice}`,
        credit: paid,
      }),
    );
  }
  return rows;
}

/** The account row of goods that came back and lower what the customer owes. */
export function creditReturnRow(
  returnId: string,
  invoice: string,
  customerId: string,
  amount: number,
  now: Date,
  bookedTo: BookedTo = "rupee",
): LedgerEntry {
  return ledgerRow(
    { partyId: customerId, reference: returnId, ...writtenAt(now) },
    {
      id: `${returnId}:khata`,
      type: "return",
      description: `Return ${returnId} (order ${invoice})`,
      credit: booked(amount, bookedTo),
    },
  );
}

export interface ReceivedPayment {
  /** Of both rows. */
  id: string;
  customerId: string;
  customerName: string;
  amount: number;
  date: string;
  method: CashEntry["method"];
  /** Empty: the id. */
  refNo: string;
  /** Empty: who received it, or from whom it came. */
  description: string;
  userName: string;
}

/** A customer's payment as it stands on the account and in the cash book. */
export function paymentReceivedRows(payment: ReceivedPayment, now: Date): { ledger: LedgerEntry; cash: CashEntry } {
  const { id, amount, date, customerName } = payment;
  const refNo = payment.refNo || id;
  const time = now.toISOString();
  return {
    ledger: ledgerRow(
      { partyId: payment.customerId, reference: id, date, time },
      {
        id,
        type: "receipt",
        refNo,
        description: payment.description || `Payment received (${payment.userName})`,
        credit: amount,
      },
    ),
    cash: {
      id,
      documentId: id,
      date,
      refNo,
      description: payment.description || `Account payment from ${customerName}`,
      amount,
      head: CUSTOMER_RECEIPT,
      party: customerName,
      direction: "in",
      method: payment.method,
      createdAt: time,
      updatedAt: time,
    },
  };
}
