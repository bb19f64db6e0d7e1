/*
 * Compares the time to save the same kind of sale in a large shop, in an empty one and as bare SQL
 * statements on the large shop's file. For each run the rows are watched, the patch is timed, its
 * effect is taken out again, and the same rows are written back by prepared statements, which are
 * timed too. The sale thus ends up in the large shop once, and both ways of writing start from the
 * same contents. The builder of sales is also used by the report measurements.
 */
import type { Database } from "better-sqlite3";
import type { ShopDatabase } from "../host/database/engine/types";
import { openShopDatabase } from "../host/database/open";
import type { RowChange } from "../shared/bridge/storeChannel";
import { SALES_KEY } from "../shared/day/salesWindow";
import { bill, LARGE, NOW, type Size, SMALL } from "./madeUpShop";
import { median, quantile, report, reportLimit, spread, timed } from "./measure";

const RUNS = 400;
/**
 * Tables that a sale adds rows to. The new ones are recognised by a rowid above the highest one
 * before the patch.
 */
const ADDED = ["sales", "sale_lines", "stock_moves", "ledger", "activity_log"];
/**
 * Tables whose existing rows a sale changes, so they are read by id both before and after the
 * patch.
 */
const CHANGED = ["variants", "stock"];

type Row = Record<string, unknown>;
type TableRow = { table: string; row: Row };

/** One sale as the sale screen saves it, in a large and in an empty shop, and its rows written without the program. */
export function measureSaving(largeFolder: string, emptyFolder: string): void {
  const large = openShopDatabase(largeFolder, { clock: () => NOW });
  const empty = openShopDatabase(emptyFolder, { clock: () => NOW });
  const times = { large: [] as number[], bare: [] as number[], empty: [] as number[] };
  for (let run = 0; run < RUNS; run += 1) {
    const changes = saleChanges(large, LARGE, run);
    // Has to come before the patch, as it notes the highest rowids and the old stock at this
    // moment.
    const written = watchRows(large.importConnection, changes.pos_variants);
    times.large.push(timed(() => large.patch(changes)));
    // Takes the sale out of the file; the timed call below puts it back.
    const writeAgain = written();
    times.bare.push(timed(writeAgain));
    const inEmpty = saleChanges(empty, SMALL, run);
    times.empty.push(timed(() => empty.patch(inEmpty)));
  }
  large.close();
  empty.close();

  report("Saving a sale, large shop", spread(times.large));
  report("  in an empty shop", spread(times.empty));
  report("  its rows in plain SQLite", spread(times.bare));
  // Each is a ratio of medians, so a single slow run hardly moves it: 6 ms against 3 ms would be 2
  // times.
  reportLimit("  against plain SQLite", median(times.large) / median(times.bare), 3, "times");
  const slowest = quantile(times.large, 0.95) / quantile(times.empty, 0.95);
  reportLimit(
    "  against the empty shop",
    median(times.large) / median(times.empty),
    1.2,
    "times",
    `slowest ${slowest.toFixed(2)}`,
  );
}

/** The next sale: the bill, the stock of its variants, their moves and the customer's account. */
export function saleChanges(database: ShopDatabase, size: Size, run: number): Record<string, RowChange> {
  // Runs lie ten numbers apart: run 0 asks for bill size.sales + 10, run 1 for size.sales + 20.
  const { sale, moves, ledger } = bill(size.sales + 10 * (run + 1), NOW, size);
  const sold = new Map(sale.items.map(({ productId, quantity }) => [Number(productId), quantity]));
  // Read from the shop for each sale, so that the stock follows from the sales before: 40 in stock
  // and 3 sold are written as 37.
  const variants = database.rows("pos_variants", [...sold.keys()]);
  const texts = (records: readonly unknown[]) => records.map((record) => JSON.stringify(record));
  return {
    [SALES_KEY]: { upsert: texts([sale]), front: true },
    pos_variants: {
      upsert: texts(variants.map((row) => ({ ...row, stock: Number(row.stock) - (sold.get(Number(row.id)) ?? 0) }))),
    },
    pos_stock_moves: { upsert: texts(moves), front: true },
    pos_ledger_txns: { upsert: texts([ledger]), front: true },
  };
}

/**
 * Notes what a patch writes. Its answer takes that out of the file again and gives a transaction that writes the same
 * rows with plain statements.
 */
function watchRows(connection: Database, variants: RowChange | undefined): () => () => void {
  // The rows' ids are the store key and the record's id, as in "pos_variants:12". They go in as
  // one JSON array, which json_each opens up inside the query.
  const sold = JSON.stringify(variants?.upsert?.map((text) => `pos_variants:${JSON.parse(text).id}`));
  const read = (table: string, condition: string, value: unknown) =>
    (connection.prepare(`SELECT * FROM ${table} WHERE ${condition}`).all(value) as Row[]).map((row) => ({
      table,
      row,
    }));
  const changed = () => CHANGED.flatMap((table) => read(table, "id IN (SELECT value FROM json_each(?))", sold));
  // Prepares the statement now and runs it later, which keeps the preparing out of the measured
  // time.
  const prepared = (sql: string, values: unknown[]) => {
    const statement = connection.prepare(sql);
    return () => statement.run(...values);
  };
  const update = ({ table, row }: TableRow) => {
    // A stock row carries its change in quantity, a variant in its payload; the other columns are
    // left as they are.
    const column = table === "stock" ? "quantity" : "payload";
    return prepared(`UPDATE ${table} SET ${column} = ?, updated_at = ? WHERE id = ?`, [
      row[column],
      row.updated_at,
      row.id,
    ]);
  };
  const insert = ({ table, row }: TableRow) => {
    // One question mark for each column: three columns give "?, ?, ?".
    const places = Object.keys(row).fill("?").join(", ");
    return prepared(`INSERT INTO ${table} (${Object.keys(row).join(", ")}) VALUES (${places})`, Object.values(row));
  };

  const before = changed();
  const last = ADDED.map((table) => {
    // An empty table gives 0, so that every row added later counts as new.
    const id = connection.prepare(`SELECT coalesce(max(rowid), 0) FROM ${table}`).pluck().get();
    return { table, id };
  });
  return () => {
    // The new rows must be read before the undo below deletes them.
    const writes = [
      ...last.flatMap(({ table, id }) => read(table, "rowid > ?", id)).map(insert),
      ...changed().map(update),
    ];
    // Deletes the added rows and puts the old values back into the changed ones.
    const undo = [
      ...last.map(({ table, id }) => prepared(`DELETE FROM ${table} WHERE rowid > ?`, [id])),
      ...before.map(update),
    ];
    // Gives a function that has not run yet. The undo is called at once, while the writes are
    // handed to the caller to be timed.
    const inOneGo = (work: (() => unknown)[]) => connection.transaction(() => work.forEach((write) => void write()));
    inOneGo(undo)();
    return inOneGo(writes);
  };
}
