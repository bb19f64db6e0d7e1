import { Refusal } from "../../../shared/refusal";
import type { Actor } from "../../database/engine/core";
import { logWholeShop } from "../activity/keptActivity";
import { minutesSinceBills, NUMBERS_FROM } from "../counters/invoiceNumbers";
import { allRows, type Query } from "../database/allRows";
import type { ShopStore } from "../database/shopStore";
import type { StoreTurn } from "../database/storeTurn";
import { isEmptyShop, NOT_EMPTY } from "../moving/moveShop";
import { readCopy, writeCopy } from "./copyFile";
import { markRestored, nameShop, storedMark } from "./nameShop";
import { skipNumbers } from "./skipNumbers";

/** What belongs to the shop, in the order in which one table needs the other. Whoever is signed in signs in anew. */
const TABLES = ["counters", "registrations", "accounts", "records", "requests", "reviews", "activity"] as const;
type Table = (typeof TABLES)[number];

interface CopyHead {
  copy: "kavro-shop";
  version: 1;
}

const LOT = 1_000;

/** Saves the whole shop as it is now, whatever the counters sell meanwhile. */
export async function copyShop(store: ShopStore, path: string, password: string): Promise<void> {
  await store.change(async (turn) => nameShop(turn));
  return store.read((query) => writeCopy(path, password, shopLines(query)));
}

/**
 * Brings a copy back into an empty shop, all of it or nothing. The administrator stays the one who does it, so that a
 * forgotten password of long ago locks nobody out.
 */
export async function restoreShop(
  store: ShopStore,
  path: string,
  password: string,
  ending: AbortSignal,
  by?: Actor,
): Promise<void> {
  if (!(await isEmptyShop(store))) throw new Refusal(NOT_EMPTY, "NOT_EMPTY");
  await store.bringIn(async (turn, rows) => {
    await turn.query("TRUNCATE records, requests, reviews");
    const columns = new Map<Table, string>();
    for await (const [table, lines] of lotsOf(readCopy(path, password))) {
      ending.throwIfAborted();
      const known = columns.get(table) ?? (await columnsIn(turn, table, lines[0]));
      columns.set(table, known);
      await addRows(turn, table, known, lines);
    }
    await rows.startAfterAll();
    await skipNumbers(turn, rows, { minutes: await minutesSinceBills(turn), note: NUMBERS_FROM });
    await markRestored(turn, rows, { copy: await storedMark(turn) });
    await logWholeShop(turn, "brought back", by);
  });
}

/** A line for each row, and before them the name of their table. */
async function* shopLines(query: Query): AsyncGenerator<string> {
  yield JSON.stringify({ copy: "kavro-shop", version: 1 } satisfies CopyHead);
  for (const table of TABLES) {
    yield table;
    const order = table === "activity" ? "ORDER BY number" : "";
    const select = `SELECT row_to_json(${table})::text AS line FROM ${table} ${order}`;
    for await (const rows of allRows<{ line: string }>(query, select)) yield rows.map(({ line }) => line).join("\n");
  }
}

async function* lotsOf(lines: AsyncGenerator<string>): AsyncGenerator<[Table, string[]]> {
  checkHead((await lines.next()).value);
  let table: Table | undefined;
  let lot: string[] = [];
  for await (const line of lines) {
    const isRow = line.startsWith("{");
    if (isRow) lot.push(line);
    if (isRow && lot.length < LOT) continue;
    if (table && lot.length > 0) yield [table, lot];
    lot = [];
    if (!isRow) table = TABLES.find((name) => name === line);
  }
  if (table && lot.length > 0) yield [table, lot];
}

function checkHead(line: string | undefined): void {
  const { copy, version } = JSON.parse(line ?? "{}") as Partial<CopyHead>;
  if (copy !== "kavro-shop") throw new Refusal("This file is no copy of a shared shop database.");
  if (version !== 1) throw new Refusal("This copy was made by a newer version of Kavro POS. Update this PC first.");
}

async function addRows(turn: StoreTurn, table: Table, columns: string, lines: readonly string[]): Promise<void> {
  const condition = table === "accounts" ? "WHERE NOT is_admin" : "";
  await turn.query(
    `INSERT INTO ${table} (${columns}) SELECT ${columns} FROM json_populate_recordset(NULL::${table}, $1) ${condition}
     ON CONFLICT DO NOTHING`,
    [`[${lines.join()}]`],
  );
}

/**
 * A copy of an earlier version lacks the newest columns: they keep what every new row has there. What the database counts
 * by itself is counted anew.
 */
async function columnsIn(turn: StoreTurn, table: Table, line = "{}"): Promise<string> {
  const known = await turn.query<{ name: string }>(
    "SELECT column_name AS name FROM information_schema.columns WHERE table_schema = 'public' AND table_name = $1 AND is_identity = 'NO'",
    [table],
  );
  const given = JSON.parse(line) as object;
  return known.flatMap(({ name }) => (Object.hasOwn(given, name) ? [`"${name}"`] : [])).join();
}
