import type { Database } from "better-sqlite3";
import { localDay, startOfDay } from "../../../shared/day/businessDay";
import type { SaleReturn } from "../../../shared/records/saleReturn";
import type { StockMove } from "../../../shared/records/stock";
import { MovementList } from "../../../shared/reports/movements/movementList";
import { addMove, addReturn, saleSource } from "../../../shared/reports/movements/movementSources";
import type { NamedArticle, ShopMovements } from "../../../shared/reports/movements/stockMovement";
import { soldVariant } from "../../../shared/sale/soldVariant";
import { statementCache } from "../engine/statements";
import { OTHER_MOVES } from "../schema/indexes";

const SALES = "pos_completed_orders";
const RETURNS = "pos_returns";
const MOVES = "pos_stock_moves";
/** Removed ones too. */
const ARTICLES = `
  SELECT CAST(substr(variants.id, 14) AS INTEGER) AS id, products.name, sku
  FROM variants CROSS JOIN products ON products.id = variants.product_id WHERE variants.source_key = 'pos_variants'`;
/** Days that are read by themselves, rather than all years with them. */
const RECENT = 100 * 86_400_000;
/** Between so many rows, a newer question may come. */
const PIECE = 10_000;

const TABLES = ["sale_search", "sale_lines", "sale_returns", "stock_moves"] as const;
type Table = (typeof TABLES)[number];
/** Up to which of its rows each table is read. */
type Rows = Record<Table, number>;

/** What tells whether something else has changed than that there are more rows: a bill that was edited, or a restore. */
interface Sums {
  sales: number;
  total: number;
  returns: number;
  others: number;
}

interface Reading {
  /** The moment from which on it has everything; 0 for ever. */
  since: number;
  list: MovementList;
  /** The sales in the list, by their rows. */
  sales: Map<string, number>;
  read: Rows;
  /** The shop as it was when this was asked for last. */
  end: Rows;
  sums: Sums;
  /** Of the shop's file, once all of it is read. */
  version?: unknown;
  movements?: ShopMovements;
}

/**
 * Everything that changed the stock, for as long as somebody looks at it. To read all years takes seconds: a newer
 * question goes on with what is read, and what is sold meanwhile is added to it.
 */
export function storedMovements(connection: Database, goOn: () => void) {
  const statement = statementCache(connection);
  const rows = statementCache(connection, (prepared) => prepared.raw());
  let held: Reading | undefined;

  const lastRows = () =>
    statement(
      `SELECT ${TABLES.map((table) => `(SELECT ifnull(max(rowid), 0) FROM ${table}) AS ${table}`)}`,
    ).get() as Rows;

  const sumsNow = () =>
    statement(
      `SELECT count(*) AS sales, total(total_paisa) AS total,
         (SELECT count(*) FROM sale_returns WHERE source_key = '${RETURNS}') AS returns,
         (SELECT count(*) FROM stock_moves WHERE source_key = '${MOVES}' AND ${OTHER_MOVES}) AS others
       FROM sales WHERE source_key = '${SALES}'`,
    ).get() as Sums;

  /** The same of the rows that have come since. Each bill has one row to be searched by. */
  const sumsSince = (last: Rows) =>
    statement(
      `SELECT count(*) AS sales, total(total_paisa) AS total,
         (SELECT count(*) FROM sale_returns WHERE rowid > @sale_returns AND +source_key = '${RETURNS}') AS returns,
         (SELECT count(*) FROM stock_moves
          WHERE rowid > @stock_moves AND +source_key = '${MOVES}' AND ${OTHER_MOVES}) AS others
       FROM sale_search WHERE rowid > @sale_search AND +source_key = '${SALES}'`,
    ).get({ ...last }) as Sums;

  function isContinued({ end, sums: before }: Reading, now: Sums): boolean {
    const added = sumsSince(end);
    const names = ["sales", "total", "returns", "others"] as const;
    const edit = "SELECT 1 FROM stock_moves WHERE rowid > ? AND reason GLOB 'Edit *'";
    return names.every((name) => before[name] + added[name] === now[name]) && !statement(edit).get(end.stock_moves);
  }

  /** Reads the next rows of a table, piece by piece, and notes after each how far it has come. */
  function readTable(
    reading: Reading,
    table: Table,
    columns: string,
    condition: string,
    take: (row: unknown[]) => void,
  ) {
    const { read, end, since } = reading;
    const next = rows(
      `SELECT rowid, ${columns} FROM ${table}
       WHERE ${since ? "+" : ""}rowid > @read AND +rowid <= @end AND ${condition} ORDER BY rowid LIMIT ${PIECE}`,
    );
    while (read[table] < end[table]) {
      const values = { read: read[table], end: end[table], ...(since && { since, day: localDay(since) }) };
      const piece = next.all(values) as unknown[][];
      for (const row of piece) take(row);
      read[table] = piece.length < PIECE ? end[table] : Number(piece.at(-1)?.[0]);
      goOn();
    }
  }

  function readOn(reading: Reading): void {
    const { list, sales, since } = reading;
    const key = (name: string) => `${since ? "" : "+"}source_key = '${name}'`;
    const recent = (id: string) =>
      since
        ? `${key(SALES)} AND ${id} IN (
            SELECT id FROM sales WHERE source_key = '${SALES}' AND (time >= @since OR time IS NULL))`
        : key(SALES);
    const customer = `CASE WHEN buyer_texts NOT GLOB char(10) || char(10) || '*'
      THEN (SELECT payload ->> '$.customerName' FROM sales WHERE sales.id = sale_search.id) END`;
    readTable(reading, "sale_search", `id, ifnull(time, 0), position, ${customer}`, recent("id"), (values) => {
      const [, row, time, place, customerName] = values as [number, string, number, number, string | null];
      sales.set(row, list.addSource(saleSource(row.slice(SALES.length + 1), time, place, customerName)));
    });

    let last: { row: string; source: number | undefined } = { row: "", source: undefined };
    const line = "sale_id, quantity, ifnull(sku, ''), ifnull(payload ->> '$.name', '')";
    readTable(reading, "sale_lines", line, recent("sale_id"), (values) => {
      const [place, row, quantity, sku, name] = values as [number, string, number, string, string];
      if (row !== last.row) last = { row, source: sales.get(row) };
      if (last.source !== undefined) list.add(last.source, name, sku, -quantity, place);
    });

    const returned = since ? `ifnull(payload ->> '$.time', '9') >= date(@day, '-1 day')` : "TRUE";
    readTable(reading, "sale_returns", "payload, position", `${key(RETURNS)} AND ${returned}`, (values) => {
      const [, entry, place] = values as [number, string, number];
      addReturn(list, JSON.parse(entry) as SaleReturn, place);
    });

    const move = `substr(id, ${MOVES.length + 2}), CAST(substr(variant_id, 14) AS INTEGER), type, quantity, reason, date, user,
      payload ->> '$.createdAt', position`;
    const moved = `source_key = '${MOVES}' AND ${OTHER_MOVES} ${since ? "AND date >= @day" : ""}`;
    readTable(reading, "stock_moves", move, moved, (values) => {
      const [, id, productId, type, qty, reason, date, user, createdAt, place] = values;
      addMove(list, { id, productId, type, qty, reason, date, user, createdAt } as StockMove, place as number);
    });
  }

  /** What a line says of its article: only the rows that are shown need it. */
  function readVariants(places: readonly number[]): ReadonlyMap<number, string> {
    const found = rows(
      `SELECT line.rowid, line.payload FROM json_each(?) AS wanted CROSS JOIN sale_lines AS line
       ON line.rowid = wanted.value`,
    ).all(JSON.stringify(places)) as [number, string][];
    return new Map(found.map(([place, line]) => [place, soldVariant(JSON.parse(line))]));
  }

  const begin = (since: number): Reading => ({
    since,
    list: new MovementList(readVariants),
    sales: new Map(),
    read: { sale_search: 0, sale_lines: 0, sale_returns: 0, stock_moves: 0 },
    end: lastRows(),
    sums: sumsNow(),
  });

  return function movements(day: string, now: number): ShopMovements {
    const start = startOfDay(day) || 0;
    const isWhole = held?.since === 0 && held.movements !== undefined;
    const since = start > now - RECENT && !isWhole ? start : 0;
    const version = connection.pragma("data_version", { simple: true });
    if (held?.movements && held.since === since && held.version === version) return held.movements;

    const sums = sumsNow();
    const reading = held?.since === since && isContinued(held, sums) ? held : begin(since);
    held = Object.assign(reading, { end: lastRows(), sums });
    readOn(reading);
    const articles = statement(ARTICLES).all() as NamedArticle[];
    reading.list.nameArticles(articles);
    reading.movements = { list: reading.list, articles, isEmpty: sums.sales + sums.returns + sums.others === 0 };
    reading.version = version;
    return reading.movements;
  };
}
