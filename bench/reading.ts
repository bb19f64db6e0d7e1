/*
 * Times two ways of reading a large shop's database. The start-up load is streamed to its end and
 * compared with bare SQL reads of the same rows, as a ratio of medians. The history queries are
 * timed one by one, and the plans of the statements they prepare decide whether they count as
 * missed. Both open the shop with its clock fixed at `NOW`, so that the date windows fit the
 * made-up data.
 */
import { sendShop } from "../host/bridge/store/shopLoad";
import type { HostContext } from "../host/context";
import type { OpenedShop, ShopDatabase } from "../host/database/engine/types";
import { openShopDatabase } from "../host/database/open";
import { localDay } from "../shared/day/businessDay";
import { SALES_KEY, salesWindowStart, windowStartDay } from "../shared/day/salesWindow";
import { NOW } from "./madeUpShop";
import { median, report, reportLimit, timed } from "./measure";

/**
 * With 7 runs the median is the fourth smallest time, so a slow first run doesn't set the figure.
 */
const RUNS = 7;

/** The rows of the start-up load, as SQLite gives them and without what belongs together being put together. */
const PLAIN_READS: [sql: string, ...values: unknown[]][] = [
  ["SELECT payload FROM sales WHERE source_key = ? AND time >= ?", SALES_KEY, salesWindowStart(NOW)],
  [
    "SELECT sale_lines.payload FROM sales CROSS JOIN sale_lines ON sale_id = sales.id WHERE sales.source_key = ? AND time >= ?",
    SALES_KEY,
    salesWindowStart(NOW),
  ],
  ["SELECT payload FROM stock_moves WHERE date >= ?", windowStartDay(NOW)],
  ...["products", "variants", "customers", "ledger"].map((table): [string] => [`SELECT payload FROM ${table}`]),
  ["SELECT price_paisa || quantity FROM prices JOIN stock USING (id)"],
];

/** Everything that the screens load at their start, against the bare reading of the same rows. */
export async function measureStartUpLoad(folder: string): Promise<void> {
  const database = openShopDatabase(folder, { clock: () => NOW });
  const context = {
    database,
    clock: () => NOW,
    session: { user: null, pendingAccountId: null },
  } as Partial<HostContext> as HostContext;
  // The statements are prepared once, outside the timing. `pluck` makes each row its first column
  // alone, so that no row objects are built.
  const plain = PLAIN_READS.map(([sql, ...values]) => ({
    statement: database.importConnection.prepare(sql).pluck(),
    values,
  }));
  const times = { load: [] as number[], plain: [] as number[] };
  let bytes = 0;
  // Plain reads and loads alternate, so a slow spell of the machine tends to touch both sides of
  // the ratio.
  for (let run = 0; run < RUNS; run += 1) {
    times.plain.push(timed(() => plain.map(({ statement, values }) => statement.all(...values).join(",")).join(",")));
    const start = performance.now();
    // Starts again in each run, so the size reported is that of one load and not the sum of seven.
    bytes = 0;
    for await (const piece of sendShop(context)) bytes += piece.length;
    times.load.push(performance.now() - start);
  }
  database.close();
  report("Start-up load", `${median(times.load).toFixed(0)} ms, ${(bytes / 1e6).toFixed(0)} MB`);
  // A load of 300 ms against plain reads of 200 ms gives 1.5 and stays within the limit.
  reportLimit("  against its rows in plain SQLite", median(times.load) / median(times.plain), 2, "times");
}

const OLD_DAY = localDay(NOW - 400 * 86_400_000);

/**
 * The time range spans 1e8 ms, about 28 hours. The `~` after the day sorts behind digits and
 * letters, so a date text that goes on after the day with a time still falls within the upper
 * bound.
 */
const QUERIES: Record<string, (database: ShopDatabase) => unknown> = {
  "Sale by its number": ({ querySales }) => querySales(SALES_KEY, { ids: ["INV-0001000"] }),
  "Sales of a day": ({ querySales }) => querySales(SALES_KEY, { businessFrom: OLD_DAY, businessTo: OLD_DAY }),
  "Sales between two times": ({ querySales }) => querySales(SALES_KEY, { from: NOW - 9e9, to: NOW - 8.9e9 }),
  "Totals of all customers": ({ salesStats }) => salesStats(SALES_KEY),
  "Stock moves of a day": ({ queryMoves }) => queryMoves("pos_stock_moves", { from: OLD_DAY, to: `${OLD_DAY}~` }),
  "Stock moves of a variant": ({ queryMoves }) => queryMoves("pos_stock_moves", { productIds: [77] }),
};

/** A scan reads a whole table, and so does a search that only knows the list; sums over an index alone may do that. */
const READS_ALL = /^SCAN (?!\(|.*VIRTUAL TABLE)|USING INDEX \S+ \(source_key=\?\)$/;

/** The history queries with the plans that SQLite makes for them. */
export function measureHistory(folder: string): void {
  const database = openShopDatabase(folder, { clock: () => NOW });
  const connection = database.importConnection;
  // The bound original is kept for `planOf`, whose own `EXPLAIN` statements would otherwise be
  // added to the list of collected SQL.
  const prepare = connection.prepare.bind(connection);
  let prepared: string[] = [];
  connection.prepare = ((sql: string) => {
    prepared.push(sql);
    return prepare(sql);
  }) as typeof connection.prepare;

  for (const [what, query] of Object.entries(QUERIES)) {
    // Emptied for each query, so that the plans examined below belong to that one alone. The first
    // call is left out of the timing.
    prepared = [];
    query(database);
    const time = median(Array.from({ length: RUNS }, () => timed(() => query(database))));
    const steps = prepared.flatMap((sql) => planOf(prepare, sql));
    // A step such as `SCAN sales` counts, and so does a search whose only condition is
    // `source_key=?`. One that also narrows by time passes, as does a search on a covering index
    // with the list alone.
    const scans = steps.filter((step) => READS_ALL.test(step));
    // This changes only the wording of the goal; whether it is missed depends on `scans`.
    const isSum = steps.some((step) => step.includes("COVERING INDEX"));
    const goal = isSum ? "reads an index alone" : "reads only what it answers";
    report(what, `${time.toFixed(1)} ms`, goal, scans.length > 0);
    for (const step of steps.filter((step) => step.includes("INDEX"))) report(`  ${step}`, "");
  }
  database.close();
}

function planOf(prepare: OpenedShop["importConnection"]["prepare"], sql: string): string[] {
  // A plan doesn't depend on the values, but SQLite wants them.
  const named = Object.fromEntries([...sql.matchAll(/@(\w+)/g)].map(([, name]) => [name, 0]));
  const places = sql.split("?").length - 1;
  const steps = prepare(`EXPLAIN QUERY PLAN ${sql}`).all(...(places ? Array(places).fill("[]") : [named]));
  return (steps as { detail: string }[]).map(({ detail }) => detail);
}
