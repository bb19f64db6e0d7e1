import { localDay } from "../../../shared/day/businessDay";
import { money } from "../../../shared/money/money";
import type { KissanSettlement } from "../../../shared/records/kissanSettlement";
import type { TimedSale } from "../../core/providers/orders";

/** The bank is asked about a bill that has waited so many days. */
export const KISSAN_LATE_DAYS = 7;

/** Where these bills are listed. */
export const KISSAN_PATH = "/sales-history?kissan=1";

type PaidSale = Pick<TimedSale, "paymentMethod" | "payments" | "total" | "exchange">;

/** What a farmer's Kissan Card has paid of a bill, in rupees. The oldest bills say only that it was paid so. */
export function kissanAmount({ paymentMethod, payments, total, exchange }: PaidSale): number {
  const paid = payments?.kissan ?? (paymentMethod === "Kissan Card" ? total - (exchange?.amount ?? 0) : 0);
  return Math.max(0, money(paid));
}

/** A bill that the bank still owes. */
export interface DueLine {
  sale: TimedSale;
  /** The calendar date of the sale. */
  day: string;
  /** Whole days since then. */
  waiting: number;
  amount: number;
}

const DAY = 86_400_000;
const daysBetween = (from: string, to: string) => Math.max(0, Math.round((Date.parse(to) - Date.parse(from)) / DAY));

const compare = (a: string, b: string) => (a < b ? -1 : Number(a > b));

const totalOf = (lines: readonly { amount: number }[]) => money(lines.reduce((sum, { amount }) => sum + amount, 0));

/**
 * The Kissan Card bills that the bank still owes, the oldest first, and what it has paid, the latest first. A bill that
 * came back is owed all the same: the farmer's card was charged.
 */
export function kissanStatus(orders: readonly TimedSale[], settlements: readonly KissanSettlement[], today: string) {
  const settled = new Set(settlements.map(({ invoiceId }) => invoiceId));
  const due = orders.flatMap((sale): DueLine | [] => {
    const amount = kissanAmount(sale);
    if (amount === 0 || settled.has(String(sale.id))) return [];
    const day = localDay(sale.time);
    return { sale, day, amount, waiting: daysBetween(day, today) };
  });
  due.sort((a, b) => compare(a.day, b.day) || a.sale.id.localeCompare(b.sale.id));
  const late = due.filter(({ waiting }) => waiting >= KISSAN_LATE_DAYS);
  return {
    due,
    // Of one day, those that were marked last come first.
    paid: settlements.toReversed().sort((a, b) => compare(b.receivedOn, a.receivedOn)),
    dueTotal: totalOf(due),
    oldestDays: due[0]?.waiting ?? 0,
    lateCount: late.length,
    lateTotal: totalOf(late),
    receivedThisMonth: totalOf(settlements.filter(({ receivedOn }) => receivedOn.startsWith(today.slice(0, 7)))),
  };
}
