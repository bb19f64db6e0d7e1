import { wholePaisa } from "../money/money";
import type { CashEntry, Expense } from "../records/cash";
import type { DayCloseRecord, DayCloseTotals } from "../records/dayClose";
import type { SaleOrder } from "../records/sale";
import type { SaleReturn } from "../records/saleReturn";
import { localDay } from "./businessDay";
import {
  type CountedReturn,
  type CountedSale,
  closingDate,
  dayCloseTotals,
  dayTotalSummary,
  hasEarlierRecords,
  inCloseScope,
  isPaidBackIn,
  type Period,
} from "./dayClose";
import { withTimes } from "./recordTime";

/** The time since the last day close. */
export interface OpenPeriod {
  /** The business date that the next close begins with. */
  openDate: string;
  /** The business date of a bill made now. */
  today: string;
  /** Milliseconds. */
  from: number;
}

/** Everything that moves the cash of a shop. */
export interface DayRecords {
  sales: readonly CountedSale[];
  returns: readonly CountedReturn[];
  cash: readonly CashEntry[];
  expenses: readonly Expense[];
}

const scopeOf = ({ openDate, today, from }: OpenPeriod): Period => ({
  from,
  to: Number.POSITIVE_INFINITY,
  businessDate: today,
  firstDate: openDate,
});

/** The earliest day whose sales can belong to the period. */
export function firstDayOf({ openDate, from }: Pick<OpenPeriod, "openDate" | "from">): string {
  const startDay = localDay(from);
  return startDay < openDate ? startDay : openDate;
}

/** What lies in the drawer, which is what the cashier counts against. The close stores exactly this. */
export function periodTotals(period: OpenPeriod, opening: number, records: DayRecords): DayCloseTotals {
  const { sales, returns, cash, expenses } = records;
  return dayCloseTotals(scopeOf(period), opening, sales, cash, expenses, returns);
}

const EVER: Period = { from: Number.NEGATIVE_INFINITY, to: Number.POSITIVE_INFINITY };

/** What these have left in the drawer, in paisa, whenever that was; below 0 for what they have taken out of it. */
export function leftInDrawer({ sales = [], returns = [], cash = [], expenses = [] }: Partial<DayRecords>): number {
  return wholePaisa(dayCloseTotals(EVER, 0, sales, cash, expenses, returns).expected);
}

/** Those of the sales that the totals hold. */
export const salesOfPeriod = <Sale extends CountedSale>(period: OpenPeriod, sales: readonly Sale[]): Sale[] =>
  sales.filter((sale) => inCloseScope(scopeOf(period), sale, sale.time));

/** The returns whose money has left the drawer in the period. */
export const paidBackInPeriod = <Return extends CountedReturn>(period: OpenPeriod, returns: readonly Return[]) =>
  returns.filter((record) => isPaidBackIn(scopeOf(period), record));

/** What a counter has done and the shop server has refused: its cash has moved all the same. */
export interface RefusedRecords {
  sales: readonly SaleOrder[];
  /** As the counter has settled them. The shop has each with an exchange credit that is still open, or not at all. */
  returns: readonly SaleReturn[];
}

/**
 * A counter's bills and returns together with what the shop has refused. A PC that was set back to an earlier state can give
 * a number a second time. It shows its own bill alone, and could close no day that has both.
 */
export function withRefused(sales: readonly SaleOrder[], returns: readonly SaleReturn[], refused: RefusedRecords) {
  return {
    sales: withTimes([...without(refused.sales, sales), ...refused.sales]),
    returns: withTimes([...without(refused.returns, returns), ...refused.returns]),
  };
}

function without<Row extends { id: unknown }>(left: readonly Row[], rows: readonly Row[]): Row[] {
  const ids = new Set(left.map(({ id }) => String(id)));
  return rows.filter(({ id }) => !ids.has(String(id)));
}

export const periodSummary = (period: OpenPeriod, { sales, returns }: DayRecords) =>
  dayTotalSummary(scopeOf(period), sales, returns);

/** All that a day close counts. What an exchange has left is paid on another day than the goods came back. */
const datedRows = ({ sales, returns, cash, expenses }: DayRecords) => [
  ...[sales, returns, cash, expenses],
  returns.map(({ exchangeSettledDate: date }) => ({ date })),
];

export const periodClosingDate = ({ openDate, today }: OpenPeriod, records: DayRecords): string =>
  closingDate(openDate, today, ...datedRows(records));

/** Whether days before the closing date are closed along with it that somebody has worked on, or paid something back on. */
export const closesEarlierDay = ({ openDate }: OpenPeriod, closing: string, records: DayRecords): boolean =>
  hasEarlierRecords(openDate, closing, ...datedRows(records));

/** Where the opening cash of the period is kept: a date that is closed a second time has a second one. */
export function openingKey(openDate: string, closes: readonly Pick<DayCloseRecord, "date">[]): string {
  const earlier = closes.filter(({ date }) => date === openDate).length;
  return earlier === 0 ? openDate : `${openDate}#${earlier + 1}`;
}

/** On an account of the shop server: whether this counter made a record. The copies of the others' name their counter. */
export function isOfCounter(record: object, counterId: string | null): boolean {
  const { counterId: maker } = record as { counterId?: string | null };
  return maker == null || maker === "" || maker === counterId;
}

/** What this counter has taken and given, without the copies of the others' records. */
export function ofCounter(records: DayRecords, counterId: string | null): DayRecords {
  const own = <Row extends object>(rows: readonly Row[]) => rows.filter((row) => isOfCounter(row, counterId));
  const { sales, returns, cash, expenses } = records;
  return { sales: own(sales), returns: own(returns), cash: own(cash), expenses: own(expenses) };
}
