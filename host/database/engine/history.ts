import type { Database } from "better-sqlite3";
import type { MovesCriteria, SalesCriteria, SalesStats } from "../../../shared/bridge/storeChannel";
import { SALES_KEY, salesWindowStart, windowStartDay } from "../../../shared/day/salesWindow";
import { inRupees } from "./codec";
import { rowId } from "./collections";
import type { SaleReader } from "./sales";
import { statementCache } from "./statements";

const MOVES_KEY = "pos_stock_moves";

/*
 * A plus sign before a column keeps SQLite from choosing that column's index: each of these reads is to be driven by
 * the one that leaves the fewest rows, and put in order afterwards.
 */

const HELD_SALES = `
  SELECT id FROM (
    SELECT id, position FROM sales WHERE source_key = @key AND time >= @start
    UNION ALL
    SELECT id, position FROM sales WHERE source_key = @key AND time IS NULL
    UNION ALL
    SELECT id, position FROM sales WHERE has_installment = 1 AND +source_key = @key AND +time < @start
  ) ORDER BY position`;

const HELD_MOVES = `
  SELECT payload FROM (
    SELECT payload, position FROM stock_moves WHERE date >= @day AND +source_key = @key
    UNION ALL
    SELECT payload, position FROM stock_moves WHERE date IS NULL AND +source_key = @key
    UNION ALL
    SELECT payload, position FROM stock_moves WHERE date = '' AND +source_key = @key
  ) ORDER BY position`;

const CUSTOMER_TOTALS = `
  SELECT customer_id, count(*), sum(total_paisa) FROM sales WHERE source_key = ? GROUP BY customer_id`;

/** The part of the sales and stock moves that screens hold, and the queries for everything older. */
export function createHistory(
  connection: Database,
  clock: () => number,
  hasKey: (key: string) => boolean,
  sales: SaleReader,
) {
  const column = statementCache(connection, (statement) => statement.pluck());
  const rows = statementCache(connection, (statement) => statement.raw());

  return {
    /** The sales of the last 90 days, with undated and instalment sales however old. */
    heldSales(): string {
      const ids = column(HELD_SALES).all({ key: SALES_KEY, start: salesWindowStart(clock()) }) as string[];
      return sales.list(SALES_KEY, ids, true);
    },

    heldMoves(): string {
      const moves = column(HELD_MOVES).all({ key: MOVES_KEY, day: windowStartDay(clock()) });
      return inRupees(`[${moves.join(",")}]`);
    },

    querySales(key: string, criteria: SalesCriteria): string {
      if (key !== SALES_KEY || !hasKey(key)) return "[]";
      const { ids, from, to, businessFrom, businessTo, idsOnly } = criteria;
      const byId = ids !== undefined;
      const byDay = !byId && (businessFrom !== undefined || businessTo !== undefined);
      const day = byId ? "+business_date" : "business_date";
      const time = byId || byDay ? "+time" : "time";
      const conditions: Condition[] = [[byId ? "+source_key = ?" : "source_key = ?", key]];
      if (ids) conditions.push(["id IN (SELECT value FROM json_each(?))", rowIds(key, ids)]);
      if (businessFrom !== undefined) conditions.push([`${day} >= ?`, businessFrom]);
      if (businessTo !== undefined) conditions.push([`${day} <= ?`, businessTo]);
      if (from !== undefined) conditions.push([`${time} >= ?`, from]);
      if (to !== undefined) conditions.push([`${time} < ?`, to]);
      const found = select("SELECT id FROM sales", conditions) as string[];
      return idsOnly ? JSON.stringify(found.map((id) => id.slice(key.length + 1))) : sales.list(key, found, true);
    },

    queryMoves(key: string, { from, to, productIds }: MovesCriteria): string {
      if (key !== MOVES_KEY || !hasKey(key)) return "[]";
      const conditions: Condition[] = [];
      if (from !== undefined) conditions.push(["date >= ?", from]);
      if (to !== undefined) conditions.push(["date < ?", to]);
      if (productIds) {
        conditions.push(["variant_id IN (SELECT value FROM json_each(?))", rowIds("pos_variants", productIds)]);
      }
      conditions.push([conditions.length > 0 ? "+source_key = ?" : "source_key = ?", key]);
      return inRupees(`[${select("SELECT payload FROM stock_moves", conditions).join(",")}]`);
    },

    salesStats(key: string): SalesStats {
      const stats: SalesStats = { count: 0, byCustomer: {} };
      if (key !== SALES_KEY || !hasKey(key)) return stats;
      for (const [customer, count, total] of rows(CUSTOMER_TOTALS).all(key) as [string | null, number, number][]) {
        stats.count += count;
        if (customer !== null) stats.byCustomer[customer.slice("pos_customers:".length)] = total / 100;
      }
      return stats;
    },
  };

  function select(columns: string, conditions: Condition[]): unknown[] {
    const where = conditions.map(([condition]) => condition).join(" AND ");
    return column(`${columns} WHERE ${where} ORDER BY +position`).all(...conditions.map(([, value]) => value));
  }
}

type Condition = [sql: string, value: string | number];

const rowIds = (key: string, ids: readonly (string | number)[]): string =>
  JSON.stringify(ids.map((id) => rowId(key, id)));

export type History = ReturnType<typeof createHistory>;
