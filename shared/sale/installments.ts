import { localDay } from "../day/businessDay";
import { ledgerRow } from "../events/customerAccount";
import { money, wholePaisa, wholeRupees } from "../money/money";
import type { LedgerEntry } from "../records/ledger";
import type { InstallmentPlan, SaleOrder } from "../records/sale";
import { Refusal } from "../refusal";
import { keepsPlan } from "../returns/keepsPlan";
import { type AccountEntry, settleInstallments } from "./settledInstallments";

const MAX_INSTALLMENT_MONTHS = 60;

/** The monthly plan of a credit sale, in whole rupees. The last instalment takes what doesn't divide evenly. */
export function buildInstallmentPlan(
  bill: number,
  advance: number,
  months: number,
  markupPercent: number,
  start = new Date(),
): InstallmentPlan {
  const total = wholeRupees(bill);
  if (!Number.isInteger(months) || months < 1 || months > MAX_INSTALLMENT_MONTHS) {
    throw new Refusal(`Enter 1 to ${MAX_INSTALLMENT_MONTHS} installments.`);
  }
  if (!(markupPercent >= 0 && markupPercent <= 100)) throw new Refusal("Enter a markup between 0 and 100%.");
  const paid = wholeRupees(advance);
  if (!(paid >= 0 && paid < total)) throw new Refusal("The advance must be less than the bill.");

  const markup = wholeRupees(((total - paid) * markupPercent) / 100);
  const financed = total - paid + markup;
  const monthly = Math.floor(financed / months);
  const schedule = Array.from({ length: months }, (_, index) => ({
    no: index + 1,
    due: addMonths(start, index + 1),
    amount: index + 1 < months ? monthly : financed - monthly * (months - 1),
  }));
  return { months, markupPercent, markup, advance: paid, financed, monthly, schedule };
}

/** The same day some months later (YYYY-MM-DD), or the last day of a month that is too short for it. */
export function addMonths(start: Date, months: number): string {
  const month = start.getMonth() + months;
  const lastDay = new Date(start.getFullYear(), month + 1, 0).getDate();
  return localDay(new Date(start.getFullYear(), month, Math.min(start.getDate(), lastDay)));
}

/** The account row of an instalment markup. */
export function markupRow(orderId: string, customerId: string, markup: number, now = new Date()): LedgerEntry {
  const sale = { partyId: customerId, reference: orderId, date: localDay(now), time: now.toISOString() };
  return ledgerRow(sale, {
    id: `${orderId}:khata:markup`,
    type: "markup",
    description: `Installment markup, ${orderId}`,
    debit: wholeRupees(markup),
  });
}

/** Takes the markup of a bill back off the account. */
export function markupReturnRow(
  returnId: string,
  orderId: string,
  customerId: string,
  markup: number,
  now: Date,
): LedgerEntry {
  const record = { partyId: customerId, reference: returnId, date: localDay(now), time: now.toISOString() };
  return ledgerRow(record, {
    id: `${returnId}:khata:markup`,
    type: "markup",
    description: `Installment markup taken back, ${orderId}`,
    credit: wholeRupees(markup),
  });
}

/** One instalment of a customer, with what is still to be paid of it. */
export interface InstallmentRow {
  no: number;
  due: string;
  amount: number;
  orderId: string;
  customerId: string;
  customerName: string;
  unpaid: number;
}

type PlannedSale = Pick<SaleOrder, "id" | "customerId" | "customerName" | "status" | "installment">;

/**
 * The instalments of all customers, with what is still to be paid of each. `returns` are all that the shop has: they tell
 * whether the goods of a bill were exchanged for others.
 */
export function installmentRows(
  orders: readonly PlannedSale[],
  txns: readonly AccountEntry[],
  returns: Parameters<typeof keepsPlan>[1],
): InstallmentRow[] {
  const byCustomer = new Map<string, InstallmentRow[]>();
  for (const order of orders) {
    const { id, customerId, customerName = "", installment } = order;
    if (!installment || !customerId || !keepsPlan(order, returns)) continue;
    const rows = byCustomer.get(String(customerId)) ?? [];
    for (const { no, due, amount } of installment.schedule) {
      rows.push({ no, due, amount, orderId: String(id), customerId: String(customerId), customerName, unpaid: 0 });
    }
    byCustomer.set(String(customerId), rows);
  }

  const accounts = new Map<string, AccountEntry[]>([...byCustomer.keys()].map((id) => [id, []]));
  for (const row of byCustomer.size > 0 ? txns : []) {
    if (row.party === "customer") accounts.get(String(row.partyId))?.push(row);
  }
  return [...byCustomer].flatMap(([customerId, rows]) => {
    rows.sort((a, b) => inOrder(a.due, b.due) || inOrder(a.orderId, b.orderId) || a.no - b.no);
    const open = rows.map(({ orderId, due, amount }) => {
      const paisa = wholePaisa(amount);
      return { orderId, due, amount: paisa, left: paisa };
    });
    settleInstallments(open, accounts.get(customerId) ?? []);
    return rows.map((row, place) => ({ ...row, unpaid: (open[place]?.left ?? 0) / 100 }));
  });
}

const inOrder = (a: string, b: string): number => (a < b ? -1 : Number(a > b));

export interface InstallmentSummary {
  remaining: number;
  overdue: number;
  overdueCount: number;
  /** The next one to come, else the oldest that is late. */
  nextDue?: InstallmentRow;
}

export function summarizeInstallments(
  rows: readonly InstallmentRow[],
  today = localDay(new Date()),
): InstallmentSummary {
  const open = rows.filter(({ unpaid }) => unpaid > 0);
  const late = open.filter(({ due }) => due < today);
  const sum = (some: readonly InstallmentRow[]) => money(some.reduce((total, { unpaid }) => total + unpaid, 0));
  return {
    remaining: sum(open),
    overdue: sum(late),
    overdueCount: late.length,
    nextDue: open.find(({ due }) => due >= today) ?? late[0],
  };
}
