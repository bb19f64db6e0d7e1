import type { SaleOrder } from "../../../shared/records/sale";
import { afterGap } from "../../../shared/sale/invoiceNumber";
import { type Query as AskRows, allRows } from "../database/allRows";
import type { StoreTurn } from "../database/storeTurn";
import type { Registration } from "./shopCounters";

/**
 * From which number on each series goes after the shop came back from a copy: by the beginning of its numbers, or by its
 * registration where an older version has noted it.
 */
export const NUMBERS_FROM = "server:numbers-from";
/** The same, for a shop that was filled with the records of a PC. */
export const MOVED_FROM = "server:moved-numbers-from";

type Query = Pick<StoreTurn, "query">;
type Series = Pick<Registration, "id" | "isServer" | "series">;

/** The first PC of the shop keeps the numbers that it has always had; every other one gets a series of its own. */
export const invoicePrefix = ({ isServer, series }: Pick<Registration, "isServer" | "series">): string =>
  isServer && series === 1 ? "" : `INV-${series}-`;

/** The series that numbers with this beginning are of, if they are those of a counter of a shared shop. */
export const seriesOf = (prefix: string | null | undefined): number | undefined =>
  Number(/^INV-(\d{1,8})-/.exec(prefix ?? "")?.[1]) || undefined;

/** The series that every shop begins with, also before a PC has it. */
export const FIRST = { id: "", isServer: true, series: 1 } as const;
/** The form of its numbers, as the database reads it too. */
export const OF_FIRST = "^[^0-9]*[0-9]{1,9}$";

/** Up to where a series is taken, by what was noted when the shop came back. */
export const notedFor = (series: Series, notes: readonly (string | undefined)[]): number =>
  Math.max(
    0,
    ...notes.flatMap((note) => {
      const from = JSON.parse(note ?? "{}") as Record<string, number>;
      return [from[series.id] ?? 0, from[invoicePrefix(series)] ?? 0];
    }),
  );

/** The highest number of a series that is stored. */
export async function lastStoredInvoice(store: Query, prefix: string): Promise<number> {
  // The first PC goes on with the shop's own numbers, whoever's bills they are now.
  const [row] = await store.query<{ last: string | null }>(
    `SELECT max(substring(id FROM '([0-9]{1,15})$')::bigint) AS last FROM records
     WHERE list = 'pos_completed_orders' AND id ~ '[0-9]$'
       AND CASE WHEN $1 = '' THEN id ~ '${OF_FIRST}' ELSE starts_with(id, $1) END`,
    [prefix],
  );
  return Number(row?.last ?? 0);
}

/**
 * In a shop that was just brought back: lets no number be given twice, of a bill or of a counter's series. `last` is known
 * of the shop's own numbers besides. A copy doesn't have the counters that were paired after it.
 */
export async function leaveGaps(store: Query, minutesSinceCopy: number, last = 0): Promise<Record<string, number>> {
  await beginNewSeries(store, await lastSeriesOnBills(store));
  return gapsBehindBills(store, minutesSinceCopy, last);
}

/** By their days, not by their revisions: an import stores the newest ones first. A day still to come is a wrong clock's. */
const NEWEST_BILLS = `
  WITH bills AS NOT MATERIALIZED (
    SELECT day, data FROM records WHERE list = 'pos_completed_orders' AND data IS NOT NULL
      AND day <= to_char(now() + interval '1 day', 'YYYY-MM-DD')
  )
  SELECT data FROM bills WHERE day = (SELECT max(day) FROM bills)`;

/** For how long the newest bill may have been followed by others that a copy doesn't have. */
export async function minutesSinceBills(turn: StoreTurn): Promise<number> {
  const query: AskRows = (sql) => turn.query(sql);
  const [clock] = await query<{ now: Date }>("SELECT now()");
  let newest = 0;
  for await (const rows of allRows<{ data: string }>(query, NEWEST_BILLS)) {
    // The database itself can't read every text that a shop has stored.
    for (const { data } of rows) newest = Math.max(newest, Date.parse((JSON.parse(data) as SaleOrder).time) || 0);
  }
  return clock && newest ? (clock.now.getTime() - newest) / 60_000 : 0;
}

async function lastSeriesOnBills(store: Query): Promise<number> {
  const [bills] = await store.query<{ last: number | null }>(
    `SELECT max(substring(id FROM '^INV-([0-9]{1,8})-')::int) AS last FROM records WHERE list = 'pos_completed_orders'`,
  );
  return bills?.last ?? 0;
}

/** Counters that are paired from now on get none of the series up to this one, nor any that was given here or since. */
async function beginNewSeries(store: Query, last: number): Promise<void> {
  const [registrations] = await store.query<{ last: number | null }>("SELECT max(series) AS last FROM registrations");
  // The shop can have come back somewhere else a moment ago, from the same copy, and have given series there. Somebody
  // approves each counter by hand: nobody pairs more than one in two minutes for long.
  await store.query(
    `SELECT setval(pg_get_serial_sequence('registrations', 'series'),
       greatest($1::int + 100, floor(extract(epoch FROM now() - timestamptz '2026-01-01') / 120)::int))`,
    [Math.max(last, registrations?.last ?? 0)],
  );
}

/** By the beginning of their numbers: those of the shop itself, and of the counters that are paired already. */
async function gapsBehindBills(store: Query, minutes: number, last: number): Promise<Record<string, number>> {
  const registrations = await store.query<Series>(
    `SELECT registrations.id, is_server AS "isServer", series
     FROM registrations JOIN counters ON counters.id = registrations.counter`,
  );
  // The copy can be of a shop that had come from one itself, and has sold nothing since.
  const notes = await store.query<{ data: string }>(
    "SELECT data FROM records WHERE list = ANY($1) AND data IS NOT NULL",
    [[NUMBERS_FROM, MOVED_FROM]],
  );
  const texts = notes.map(({ data }) => data);
  const from: Record<string, number> = { "": last };
  for (const series of [FIRST, ...registrations]) {
    const prefix = invoicePrefix(series);
    from[prefix] = Math.max(from[prefix] ?? 0, await lastStoredInvoice(store, prefix), notedFor(series, texts));
  }
  return Object.fromEntries(Object.entries(from).map(([prefix, number]) => [prefix, afterGap(number, minutes)]));
}

/**
 * Where the numbers go on in a shop that was filled with the records of this PC: it keeps its own. It may have been a
 * counter of another shared shop, or have taken one over: then nobody gets the series that counters have had there.
 */
export async function numbersAfterMove(
  store: Query,
  pc: { prefix: string | null; nextInvoice: number; isShared: boolean },
): Promise<Record<string, number>> {
  const last = Math.max(await lastSeriesOnBills(store), seriesOf(pc.prefix) ?? 0);
  const own = { "": Math.max(0, pc.nextInvoice - 1) };
  if (last === 0 && !pc.isShared) return own;
  await beginNewSeries(store, last);
  // A counter that is paired already can have the series of one from there.
  return { ...(await gapsBehindBills(store, 0, 0)), ...own };
}
