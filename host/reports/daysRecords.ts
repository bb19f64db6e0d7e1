import { type CloseScope, dayTotalSummary, inCloseScope, isPaidBackIn, rowTime } from "../../shared/day/dayCloseTotals";
import { SALES_KEY } from "../../shared/day/salesWindow";
import { money } from "../../shared/money/money";
import type { SaleOrder } from "../../shared/records/sale";
import type { SettingKey } from "../../shared/records/storageKeys";
import type { StorageKey, Stored } from "../../shared/records/stored";
import { recordsAtHand } from "../../shared/reports/figures/recordsAtHand";
import { summarizeSales } from "../../shared/reports/figures/summarizeSales";
import type { ShopDatabase } from "../database/engine/types";
import type { ReportSums } from "../database/queries/reportLetters";

/** The business days from one to another, and what of them is told. */
export interface ToldDays {
  from: string;
  to: string;
  scope: CloseScope;
}

/** What was done on some days. Of a day that was counted before it was over, all is as it stood then. */
export function readDays(database: ShopDatabase, { from, to, scope }: ToldDays) {
  const countedAt = typeof scope === "object" && scope.isCut ? scope.to : Number.POSITIVE_INFINITY;
  const expenses = (readValue(database, "pos_expenses") ?? []).filter((expense) => !(rowTime(expense) > countedAt));
  const returns = readValue(database, "pos_returns") ?? [];
  const sales = querySales(database, { businessFrom: from, businessTo: to })
    .filter((sale) => !(rowTime(sale, sale.time) > countedAt))
    .map((sale) => billAt(sale, countedAt));
  /** Also what was exchanged earlier, and settled now. */
  const settled = returns.filter((record) => inCloseScope(scope, record, record.time) || isPaidBackIn(scope, record));
  // What a return gives back was often sold long before.
  const known = new Set(sales.map(({ id }) => id));
  const older = settled.map(({ originalOrderId }) => originalOrderId).filter((id) => id && !known.has(id));
  const orders = older.length > 0 ? [...sales, ...querySales(database, { ids: [...new Set(older)] })] : sales;
  const records = recordsAtHand({ orders, returns: settled, expenses, from, to });
  return {
    orders,
    sales: sales.filter((sale) => inCloseScope(scope, sale, sale.time)),
    returns,
    expenses,
    records,
    summary: dayTotalSummary(scope, orders, returns),
    figures: summarizeSales(records),
  };
}

/** What the owner adds up of the reports. */
export const sumsOf = ({ summary, figures }: Pick<ReturnType<typeof readDays>, "summary" | "figures">): ReportSums => ({
  total: summary.total,
  profit: money(figures.profit),
});

/** A bill as it stood at a moment: it can be edited after its day was counted. */
function billAt(bill: SaleOrder, moment: number): SaleOrder {
  const { billEdits = [] } = bill;
  const later = billEdits.findIndex(({ time }) => Date.parse(time) > moment);
  const before = billEdits[later]?.before;
  return before ? { ...before, billEdits: billEdits.slice(0, later) } : bill;
}

export function querySales(database: ShopDatabase, criteria: Parameters<ShopDatabase["querySales"]>[1]): SaleOrder[] {
  return JSON.parse(database.querySales(SALES_KEY, criteria));
}

/** A value that is stored as JSON. */
export function readValue<Key extends Exclude<StorageKey, SettingKey>>(
  database: ShopDatabase,
  key: Key,
): Stored<Key> | null {
  return JSON.parse(database.get<StorageKey>(key) ?? "null");
}
