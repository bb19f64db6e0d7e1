/*
 * Chooses which rows of a list are read: for screens the recent part of the sales and stock moves,
 * on request older ones by criteria. Each query first selects row numbers in stored order, and the
 * record reader then turns them into the JSON text of the list. Criteria become a list of
 * conditions that `select` joins into one statement. Which columns carry a plus sign depends on
 * the criteria present, so the conditions and their signs have to be changed together.
 */
import type { Database } from "better-sqlite3";
import type { MovesCriteria, SalesCriteria, SalesStats } from "../../../shared/bridge/storeChannel";
import { SALES_KEY, salesWindowStart, windowStartDay } from "../../../shared/day/salesWindow";
import { OWN_BILLS } from "../schema/indexes";
import { type Entity, rowId, tables } from "./collections";
import type { RecordReader } from "./records";
import { fittingSales, foundOrWithin } from "./salesLists";
import { allOf, type Condition, statementCache } from "./statements";

const MOVES_KEY = "pos_stock_moves";

/*
 * A plus sign before a column keeps SQLite from choosing that column's index: each of these reads is to be driven by
 * the one that leaves the fewest rows, and put in order afterwards.
 */

/**
 * The sales of the last 90 days. Where the PC's clock begins anew with each start, their business date alone says so. However
 * old, undated ones stay, and those in instalments.
 */
const HELD_SALES = `
  SELECT row FROM (
    SELECT rowid AS row, position FROM sales WHERE source_key = @key AND time >= @start
    UNION ALL
    SELECT rowid, position FROM sales WHERE source_key = @key AND business_date >= @day AND +time < @start
      AND rowid NOT IN (SELECT rowid FROM sales WHERE source_key = @key AND time >= @start)
    UNION ALL
    SELECT rowid, position FROM sales WHERE source_key = @key AND time IS NULL
    UNION ALL
    SELECT rowid, position FROM sales WHERE has_installment = 1 AND +source_key = @key AND +time < @start
      AND coalesce(+business_date, '') < @day
  ) ORDER BY position`;

/**
 * Moves without a date, stored as NULL or as an empty text, are held however old they are. The
 * three parts exclude each other, so UNION ALL brings no move twice.
 */
const HELD_MOVES = `
  SELECT row FROM (
    SELECT rowid AS row, position FROM stock_moves WHERE date >= @day AND +source_key = @key
    UNION ALL
    SELECT rowid, position FROM stock_moves WHERE date IS NULL AND +source_key = @key
    UNION ALL
    SELECT rowid, position FROM stock_moves WHERE date = '' AND +source_key = @key
  ) ORDER BY position`;

/**
 * Sale ids carry their key as a prefix, so it is put before each settlement's invoiceId: "INV-1"
 * is compared as the sales key, a colon and INV-1. The settlements are no table of their own but a
 * JSON list inside one row of `settings`.
 */
const OWED_BY_BANK = `
  payment_method = 'Kissan Card' AND +id NOT IN (
    SELECT '${SALES_KEY}:' || (json_each.value ->> '$.invoiceId')
    FROM settings, json_each(settings.value, '$.data') WHERE settings.id = 'pos_kissan_settlements')`;

/**
 * Takes a JSON array of variant row ids as its one parameter. Being a test on the sale's id, it
 * gives a sale once even when several of its lines match.
 */
const SALES_OF_VARIANTS = `
  id IN (SELECT sale_id FROM sale_lines WHERE variant_id IN (SELECT value FROM json_each(?)))`;

/**
 * Sales without a customer form a group of their own, whose customer_id is NULL.
 */
const CUSTOMER_TOTALS = `
  SELECT customer_id, count(*), sum(total_paisa) FROM sales WHERE source_key = ? GROUP BY customer_id`;

/** Also on a counter with years of the other counters' bills this reads one row. */
export const LAST_BILL_DAY = `
  SELECT business_date FROM sales
  WHERE source_key = ? AND ${OWN_BILLS} ORDER BY business_date DESC LIMIT 1`;

/** The part of the sales and stock moves that screens hold, and the queries for everything older. */
export function createHistory(
  connection: Database,
  clock: () => number,
  hasKey: (key: string) => boolean,
  records: RecordReader,
) {
  // Statements here give the bare first column of each row, those of `rows` give arrays. The two
  // caches stay apart because that mode is set on the statement itself.
  const column = statementCache(connection, (statement) => statement.pluck());
  const rows = statementCache(connection, (statement) => statement.raw());

  return {
    /** The rows of a list in their order, for the screens only those that they hold. */
    rowsOf(key: string, entity: Entity, app: boolean): number[] {
      const read = (sql: string, values: unknown) => column(sql).all(values) as number[];
      if (app && (key === SALES_KEY || key === MOVES_KEY)) {
        // Read once, so that the start time and the start day belong to the same moment even
        // around midnight.
        const now = clock();
        const day = windowStartDay(now);
        return key === SALES_KEY
          ? read(HELD_SALES, { key, start: salesWindowStart(now), day })
          : read(HELD_MOVES, { key, day });
      }
      return read(`SELECT rowid FROM ${tables[entity]} WHERE source_key = ? ORDER BY position`, key);
    },

    querySales(key: string, criteria: SalesCriteria): string {
      if (key !== SALES_KEY || !hasKey(key)) return "[]";
      const { ids, productIds, from, to, businessFrom, businessTo, isOwedByBank, idsOnly, ...filter } = foundOrWithin(
        connection,
        criteria,
      );
      const conditions: Condition[] = [];
      // An empty list of ids is still a condition and finds nothing; only a missing one leaves the
      // sales unrestricted.
      if (ids) conditions.push(["id IN (SELECT value FROM json_each(?))", rowIds(key, ids)]);
      if (productIds) conditions.push([SALES_OF_VARIANTS, rowIds("pos_variants", productIds)]);
      if (isOwedByBank) conditions.push([OWED_BY_BANK]);
      const [fits, ...values] = fittingSales(filter);
      if (fits) conditions.push([`id IN (SELECT id FROM sale_search WHERE ${fits})`, ...values]);
      // One kind of condition is to drive the query: ids, products, bank debts or search first,
      // else the business day, else the time. For products with an upper time, the texts become
      // `+source_key = ?` and `+time < ?`, which leaves the choice to the product's index.
      const byId = conditions.length > 0;
      const byDay = !byId && (businessFrom !== undefined || businessTo !== undefined);
      const day = byId ? "+business_date" : "business_date";
      const time = byId || byDay ? "+time" : "time";
      conditions.push([byId ? "+source_key = ?" : "source_key = ?", key]);
      if (businessFrom !== undefined) conditions.push([`${day} >= ?`, businessFrom]);
      if (businessTo !== undefined) conditions.push([`${day} <= ?`, businessTo]);
      if (from !== undefined) conditions.push([`${time} >= ?`, from]);
      // Times run up to but not including `to`, whereas `businessTo` is itself included.
      if (to !== undefined) conditions.push([`${time} < ?`, to]);
      if (!idsOnly) return records.list("sales", select("rowid", "sales", conditions) as number[], true);
      // Cuts the key and the colon off the row id, so that callers get the sale's own id as text.
      return JSON.stringify((select("id", "sales", conditions) as string[]).map((id) => id.slice(key.length + 1)));
    },

    queryMoves(key: string, { from, to, productIds }: MovesCriteria): string {
      if (key !== MOVES_KEY || !hasKey(key)) return "[]";
      const conditions: Condition[] = [];
      if (from !== undefined) conditions.push(["date >= ?", from]);
      // The end day is excluded, and a move whose date is NULL meets neither bound.
      if (to !== undefined) conditions.push(["date < ?", to]);
      if (productIds) {
        conditions.push(["variant_id IN (SELECT value FROM json_each(?))", rowIds("pos_variants", productIds)]);
      }
      // With a date or product condition the key only filters; alone, it has to lead to the rows
      // itself.
      conditions.push([conditions.length > 0 ? "+source_key = ?" : "source_key = ?", key]);
      return records.list("stockMoves", select("rowid", "stock_moves", conditions) as number[]);
    },

    lastBillDay: (key: string): string | null => (column(LAST_BILL_DAY).get(key) as string | undefined) ?? null,

    salesStats(key: string): SalesStats {
      const stats: SalesStats = { count: 0, byCustomer: {} };
      if (key !== SALES_KEY || !hasKey(key)) return stats;
      for (const [customer, count, total] of rows(CUSTOMER_TOTALS).all(key) as [string | null, number, number][]) {
        stats.count += count;
        // The row id "pos_customers:7" becomes "7", and a sum of 2000 paisa becomes 20 rupees.
        if (customer !== null) stats.byCustomer[customer.slice("pos_customers:".length)] = total / 100;
      }
      return stats;
    },
  };

  // The name and table go into the SQL as they are, so they must be fixed texts from this code;
  // criteria values travel as parameters. The values must keep the order of their conditions,
  // since the placeholders have no names.
  function select(name: string, table: string, conditions: Condition[]): unknown[] {
    const [where, ...values] = allOf(conditions);
    return column(`SELECT ${name} FROM ${table} WHERE ${where} ORDER BY +position`).all(...values);
  }
}

const rowIds = (key: string, ids: readonly (string | number)[]): string =>
  JSON.stringify(ids.map((id) => rowId(key, id)));

export type History = ReturnType<typeof createHistory>;
