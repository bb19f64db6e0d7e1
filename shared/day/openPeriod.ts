import { wholePaisa } from "../money/money";
import type { CashEntry, Expense } from "../records/cash";
import type { DayCloseRecord, DayCloseTotals } from "../records/dayClose";
import type { SaleOrder } from "../records/sale";
import type { SaleReturn } from "../records/saleReturn";
import { lastClosedAt, localDay, startOfDay } from "./businessDay";
import type { BusinessDays } from "./businessDays";
import {
  type CountedReturn,
  type CountedSale,
  dayCloseTotals,
  dayTotalSummary,
  inCloseScope,
  isPaidBackIn,
  NO_LAST_DAY,
  type Period,
} from "./dayCloseTotals";
import { withTimes } from "./recordTime";

const DAY = 24 * 3_600_000;

/** The time since the last day close. */
export interface OpenPeriod {
  /** The business date that the next close begins with. */
  openDate: string;
  /** The business date of a bill made now. */
  today: string;
  /** Milliseconds. */
  from: number;
  /**
   * What earlier closes have counted of it. Missing where the last one doesn't tell: then the dates up to today are counted,
   * and what is dated later lay in older drawers.
   */
  counted?: DayCloseRecord["countedAhead"];
}

/** Everything that moves the cash of a shop. */
export interface DayRecords {
  sales: readonly CountedSale[];
  returns: readonly CountedReturn[];
  cash: readonly CashEntry[];
  expenses: readonly Expense[];
}

/**
 * The period that the next close counts: what no earlier close of its drawer has counted. With `byDates` it goes by the dates
 * alone, as counters of the version before do.
 */
export function openPeriod(
  { open, today }: BusinessDays,
  closes: readonly DayCloseRecord[] = [],
  byDates = false,
): OpenPeriod {
  const closedAt = lastClosedAt(closes);
  const last = closes.find((close) => Date.parse(close.closedAt) === closedAt);
  // A restored shop can have another day open than the one that this close has opened.
  const countedBefore = last?.nextBusinessDate === open ? last.countedAhead : undefined;
  const counted = closes.length === 0 ? {} : countedBefore;
  return { openDate: open, today, from: closedAt ?? startOfDay(open), ...(!byDates && counted && { counted }) };
}

const scopeOf = ({ openDate, today, from, counted }: OpenPeriod): Period => ({
  from,
  to: Number.POSITIVE_INFINITY,
  firstDate: openDate,
  ...(counted ? { businessDate: NO_LAST_DAY, today } : { businessDate: today }),
});

/** The earliest day whose sales can belong to the period, or tell which day its close ends: the one before the last close. */
export const firstDayOf = ({ openDate, from }: Pick<OpenPeriod, "openDate" | "from">): string =>
  localDay(Math.min(from, startOfDay(openDate)) - DAY);

/** What lies in the drawer, which is what the cashier counts against. The close stores exactly this. */
export function periodTotals(period: OpenPeriod, opening: number, records: DayRecords): DayCloseTotals {
  const { sales, returns, cash, expenses } = records;
  const totals = dayCloseTotals(scopeOf(period), opening, sales, cash, expenses, returns);
  const { counted = {} } = period;
  return eachAmount(totals, (amount, name) => (wholePaisa(amount) - wholePaisa(counted[name] ?? 0)) / 100);
}

/** What the close of a period has counted of the day that it opens, and of later ones. */
export function countedAhead(period: OpenPeriod, next: { openDate: string; from: number }, records: DayRecords) {
  const { sales, returns, cash, expenses } = records;
  const scope = scopeOf({ ...period, ...next, counted: {} });
  const totals = dayCloseTotals(scope, 0, sales, cash, expenses, returns);
  return Object.fromEntries(Object.entries(totals).filter(([, amount]) => amount !== 0)) as Partial<DayCloseTotals>;
}

const eachAmount = (totals: DayCloseTotals, change: (amount: number, name: keyof DayCloseTotals) => number) =>
  Object.fromEntries(
    Object.entries(totals).map(([name, amount]) => [name, change(amount, name as keyof DayCloseTotals)]),
  ) as unknown as DayCloseTotals;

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

/** The dates of the period up to today, with what was counted of them: the takings of these days. */
export const datesOf = ({ openDate, today, from }: OpenPeriod): OpenPeriod => ({ openDate, today, from });

export const periodSummary = (period: OpenPeriod, { sales, returns }: DayRecords) =>
  dayTotalSummary(scopeOf(datesOf(period)), sales, returns);

/** Where the opening cash of the period is kept: a date that is closed a second time has a second one. */
export function openingKey(
  openDate: string,
  closes: readonly Pick<DayCloseRecord, "date" | "nextBusinessDate" | "leavesDayOpen">[],
): string {
  const earlier = closes.filter(
    ({ date, nextBusinessDate, leavesDayOpen }) => (leavesDayOpen ? nextBusinessDate : date) === openDate,
  ).length;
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
