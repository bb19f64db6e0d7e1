import { localDay, nextBusinessDate } from "../../shared/day/businessDay";
import { isWorkedOn } from "../../shared/day/closing";
import {
  type CloseScope,
  countedBefore,
  type DayTotalSummary,
  dayCloseTotals,
  dayTotalSummary,
  inCloseScope,
  isPaidBackIn,
  shownScope,
} from "../../shared/day/dayCloseTotals";
import { SALES_KEY } from "../../shared/day/salesWindow";
import type { DayCloseRecord, DayCloseTotals } from "../../shared/records/dayClose";
import type { SaleOrder } from "../../shared/records/sale";
import type { SaleReturn } from "../../shared/records/saleReturn";
import type { SettingKey } from "../../shared/records/storageKeys";
import type { StorageKey, Stored } from "../../shared/records/stored";
import { type ProductPerformanceRow, productPerformance } from "../../shared/reports/figures/productPerformance";
import { recordsAtHand } from "../../shared/reports/figures/recordsAtHand";
import { type SalesSummary, summarizeSales } from "../../shared/reports/figures/summarizeSales";
import { reportedDate } from "../../shared/reports/reportedDate";
import { cashierTakings, type Takings } from "../../shared/reports/tables/salesTables";
import type { HostContext } from "../context";
import type { ShopDatabase } from "../database/engine/types";
import { isCounter } from "../database/place";
import type { CustomerCredit } from "../database/queries/customerCredit";
import { countedDrawers, type ShopDrawers, shopDays } from "./countedDrawers";
import { type StockAlert, soldItems, stockAlerts } from "./goods";
import { openPcs } from "./openPcs";
import { soldBetween } from "./soldBetween";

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
  /** On a single PC, once the day is closed. */
  close?: DayCloseRecord;
  drawer: DayCloseTotals | ShopDrawers;
  summary: DayTotalSummary;
  /** What of its sale the report of the close before has told already, in rupees: a day can be counted before it is over. */
  toldBefore: number;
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
  const { date } = asked;
  const drawers = isCounter({ database }) ? countedDrawers(database) : undefined;
  const days: CoveredDays = drawers ? shopDays(drawers, date) : dayOfPc(database, asked);
  const { from, to, scope, close, told } = days;

  const expenses = readValue(database, "pos_expenses") ?? [];
  const allReturns = readValue(database, "pos_returns") ?? [];
  const returns = allReturns.filter((record) => inCloseScope(scope, record, record.time));
  const sales = querySales(database, { businessFrom: from, businessTo: to });
  const sold = sales.filter((sale) => inCloseScope(scope, sale, sale.time));
  /** Also what was exchanged earlier, and settled now. */
  const settled = allReturns.filter(
    (record) => inCloseScope(scope, record, record.time) || isPaidBackIn(scope, record),
  );
  // What a return gives back was often sold long before.
  const known = new Set(sales.map(({ id }) => id));
  const older = settled.map(({ originalOrderId }) => originalOrderId).filter((id) => id && !known.has(id));
  const orders = older.length > 0 ? [...sales, ...querySales(database, { ids: [...new Set(older)] })] : sales;

  const records = recordsAtHand({ orders, returns: settled, expenses, from, to });
  return {
    shop: database.get("biz_name") ?? "",
    from,
    to,
    close,
    drawer: drawers
      ? {
          counted: drawers.filter((drawer) => drawer.date === date),
          open: openPcs(drawers, soldBetween(database, from, nextBusinessDate(to)), date, clock()),
        }
      : (close?.totals ?? openDrawer(database, scope, date, orders, allReturns)),
    summary: dayTotalSummary(scope, orders, allReturns),
    toldBefore: told ? dayTotalSummary(told, sales, []).total : 0,
    figures: summarizeSales(records),
    sales: sold,
    returns,
    items: productPerformance(records, soldItems(database, orders)),
    cashiers: cashierTakings(records),
    credit: database.queries.customerCredit(from, to),
    stock: stockAlerts(database, localDay(clock())),
  };
}

interface CoveredDays extends Pick<ReportedDay, "from" | "to" | "close"> {
  scope: CloseScope;
  /** What the report of the close before has told of them. */
  told?: CloseScope;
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
  const told = countedBefore(close, before);
  if (!before || !told) return days;
  // After a day of rest, the evening before it would be in the reports of two dates.
  const isTold = from < to && !isWorkedOn(from, Date.parse(before.closedAt), drawerRecords(database, from));
  if (!isTold) return { ...days, told };
  const next = nextBusinessDate(from);
  return { ...days, from: next, scope: shownScope({ ...close, firstDate: next }) };
}

const drawerRecords = (database: ShopDatabase, date: string) => ({
  sales: querySales(database, { businessFrom: date, businessTo: date }),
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
  orders: readonly SaleOrder[],
  returns: readonly SaleReturn[],
): DayCloseTotals {
  const opening = Number(readValue(database, "pos_day_openings")?.[date]) || 0;
  const cash = readValue(database, "pos_cash_txns") ?? [];
  return dayCloseTotals(scope, opening, orders, cash, readValue(database, "pos_expenses") ?? [], returns);
}

function querySales(database: ShopDatabase, criteria: Parameters<ShopDatabase["querySales"]>[1]): SaleOrder[] {
  return JSON.parse(database.querySales(SALES_KEY, criteria));
}

/** A value that is stored as JSON. */
function readValue<Key extends Exclude<StorageKey, SettingKey>>(database: ShopDatabase, key: Key): Stored<Key> | null {
  return JSON.parse(database.get<StorageKey>(key) ?? "null");
}
