import { calendarBusinessDay, daysBefore, localDay, nextBusinessDate } from "../../shared/day/businessDay";
import { isAheadOfCalendar, isWorkedOn } from "../../shared/day/closing";
import {
  type CloseScope,
  countedBefore,
  type DayTotalSummary,
  dayCloseTotals,
  inCloseScope,
  shownScope,
} from "../../shared/day/dayCloseTotals";
import type { DayCloseRecord, DayCloseTotals } from "../../shared/records/dayClose";
import type { SaleOrder } from "../../shared/records/sale";
import type { SaleReturn } from "../../shared/records/saleReturn";
import { type ProductPerformanceRow, productPerformance } from "../../shared/reports/figures/productPerformance";
import type { SalesSummary } from "../../shared/reports/figures/summarizeSales";
import { reportedDate } from "../../shared/reports/reportedDate";
import { cashierTakings, type Takings } from "../../shared/reports/tables/salesTables";
import type { HostContext } from "../context";
import type { ShopDatabase } from "../database/engine/types";
import { isCounter } from "../database/place";
import type { CustomerCredit } from "../database/queries/customerCredit";
import type { ReportSums } from "../database/queries/reportLetters";
import { countedDrawers, reportedAlone, reportWith, type ShopDrawers, shopDays } from "./countedDrawers";
import { querySales, readDays, readValue, sumsOf, type ToldDays } from "./daysRecords";
import { type StockAlert, soldItems, stockAlerts } from "./goods";
import { openPcs } from "./openPcs";
import { soldBetween } from "./soldBetween";

/** For so many days a drawer is named that nobody counts: until then its sales are in no report. */
const OPEN_FOR = 7;

/** The day that a report is asked for; `closeId` names its close on a single PC. */
export interface AskedDay {
  date: string;
  closeId?: string;
}

/** A business day, or the several that one close covers, with everything that a report can tell of it. */
export interface ReportedDay {
  shop: string;
  from: string;
  to: string;
  /** What is sold after a day was counted has the next date. */
  isStillToCome: boolean;
  /** On a single PC, once the day is closed. */
  close?: DayCloseRecord;
  drawer: DayCloseTotals | ShopDrawers;
  summary: DayTotalSummary;
  /** What earlier reports have told of these days: a day can be counted before it is over. */
  told?: ReportSums;
  figures: SalesSummary;
  sales: readonly SaleOrder[];
  returns: readonly SaleReturn[];
  items: readonly ProductPerformanceRow[];
  cashiers: readonly Takings[];
  credit: CustomerCredit;
  stock: readonly StockAlert[];
}

export function readReportedDay(
  { database, clock }: Pick<HostContext, "database" | "clock">,
  asked: AskedDay,
): ReportedDay {
  const drawers = isCounter({ database }) ? countedDrawers(database) : undefined;
  const date = drawers ? reportWith(database)(asked.date) : asked.date;
  const days: CoveredDays = drawers ? shopDays(drawers, date) : dayOfPc(database, asked);
  const { from, to, scope, close, told } = days;
  const { orders, sales, returns, expenses, records, summary, figures } = readDays(database, days);
  return {
    shop: database.get("biz_name") ?? "",
    from,
    to,
    isStillToCome: isAheadOfCalendar(to, calendarBusinessDay(clock())),
    close,
    drawer: drawers
      ? {
          counted: drawers.filter((drawer) => drawer.date === date),
          open: openPcs(
            drawers,
            soldBetween(database, daysBefore(from, OPEN_FOR), nextBusinessDate(to)),
            date,
            clock(),
          ),
        }
      : (close?.totals ?? openDrawer(database, scope, date, { sales: orders, returns, expenses })),
    summary,
    told: drawers ? reportedAlone(drawers, date) : told && sumsOf(readDays(database, told)),
    figures,
    sales,
    returns: returns.filter((record) => inCloseScope(scope, record, record.time)),
    items: productPerformance(records, soldItems(database, orders)),
    cashiers: cashierTakings(records),
    credit: database.queries.customerCredit(from, to),
    stock: stockAlerts(database, localDay(clock())),
  };
}

interface CoveredDays extends ToldDays {
  close?: DayCloseRecord;
  /** What the report of the close before has told of them. */
  told?: ToldDays;
}

/** What one close covers, on a single PC. */
function dayOfPc(database: ShopDatabase, { date, closeId }: AskedDay): CoveredDays {
  const closes = readValue(database, "pos_day_closes") ?? [];
  const close = closes.find(({ id }) => id === closeId) ?? closes.find((record) => record.date === date);
  if (!close) return { from: date, to: date, scope: date };
  const to = reportedDate(close);
  const from = firstDayOf(close) ?? to;
  const days = { from, to, close, scope: shownScope(close) };
  const before = closes[closes.indexOf(close) + 1];
  const counted = countedBefore(close, before);
  if (!before || !counted) return days;
  // After a day of rest, the evening before it would be in the reports of two dates.
  const isTold = from < to && !isWorkedOn(from, Date.parse(before.closedAt), drawerRecords(database, from));
  if (!isTold) return { ...days, told: { from, to: from, scope: counted } };
  const next = nextBusinessDate(from);
  return { ...days, from: next, scope: shownScope({ ...close, firstDate: next }) };
}

/** What the report of a close on a single PC would tell now. */
export const sumsOfClose = (database: ShopDatabase, { id: closeId, date }: DayCloseRecord): ReportSums =>
  sumsOf(readDays(database, dayOfPc(database, { date, closeId })));

const drawerRecords = (database: ShopDatabase, date: string) => ({
  // Whoever edits a bill works on its day.
  sales: querySales(database, { businessFrom: date, businessTo: date }).map(({ billEdits = [], ...sale }) => ({
    ...sale,
    time: billEdits.at(-1)?.time ?? sale.time,
  })),
  returns: readValue(database, "pos_returns") ?? [],
  cash: readValue(database, "pos_cash_txns") ?? [],
  expenses: readValue(database, "pos_expenses") ?? [],
});

/** A close of the older form covers a time, not dates. */
function firstDayOf({ firstDate, nextBusinessDate, periodFrom }: DayCloseRecord): string | undefined {
  return firstDate ?? (periodFrom && !nextBusinessDate ? localDay(periodFrom) : undefined);
}

function openDrawer(
  database: ShopDatabase,
  scope: CloseScope,
  date: string,
  { sales, returns, expenses }: Pick<ReturnType<typeof drawerRecords>, "sales" | "returns" | "expenses">,
): DayCloseTotals {
  const opening = Number(readValue(database, "pos_day_openings")?.[date]) || 0;
  return dayCloseTotals(scope, opening, sales, readValue(database, "pos_cash_txns") ?? [], expenses, returns);
}
