import { afterGap } from "../../../shared/sale/invoiceNumber";
import type { StoreTurn } from "../database/storeTurn";
import type { Registration } from "./shopCounters";

/** From which number on each series goes, by its registration, after the shop came back from a copy. */
export const NUMBERS_FROM = "server:numbers-from";

type Query = Pick<StoreTurn, "query">;

/** The first PC of the shop keeps the numbers that it has always had; every other one gets a series of its own. */
export const invoicePrefix = ({ isServer, series }: Pick<Registration, "isServer" | "series">): string =>
  isServer && series === 1 ? "" : `INV-${series}-`;

/** The highest number of a series that is stored. */
export async function lastStoredInvoice(store: Query, prefix: string): Promise<number> {
  // The first PC goes on with the shop's own numbers, whoever's bills they are now.
  const [row] = await store.query<{ last: string | null }>(
    `SELECT max(substring(id FROM '([0-9]{1,15})$')::bigint) AS last FROM records
     WHERE list = 'pos_completed_orders' AND id ~ '[0-9]$'
       AND CASE WHEN $1 = '' THEN id ~ '^[^0-9]*[0-9]{1,9}$' ELSE starts_with(id, $1) END`,
    [prefix],
  );
  return Number(row?.last ?? 0);
}

/** In a shop that was just brought back: lets no number be given twice, of a bill or of a counter's series. */
export async function leaveGaps(store: Query, minutesSinceCopy: number): Promise<Record<string, number>> {
  const [series] = await store.query<{ last: number | null }>("SELECT max(series) AS last FROM registrations");
  if (series?.last) await beginNewSeries(store, series.last);
  return gapsBehindBills(store, minutesSinceCopy);
}

/** For how long the newest bill may have been followed by others that a copy doesn't have. */
export async function minutesSinceBills(store: Query): Promise<number> {
  const [newest] = await store.query<{ data: string }>(
    `SELECT data FROM records WHERE list = 'pos_completed_orders' AND data IS NOT NULL ORDER BY revision DESC LIMIT 1`,
  );
  const [clock] = await store.query<{ now: Date }>("SELECT now() AS now");
  const soldAt = Date.parse((JSON.parse(newest?.data ?? "{}") as { time?: string }).time ?? "");
  return ((clock?.now.getTime() ?? 0) - soldAt) / 60_000 || 0;
}

/** Counters that are paired from now on get none of the series up to this one, nor any that was given since. */
async function beginNewSeries(store: Query, last: number): Promise<void> {
  // As many counters as there are hours are paired by nobody.
  await store.query(
    `SELECT setval(pg_get_serial_sequence('registrations', 'series'),
       greatest($1::int + 100, floor(extract(epoch FROM now() - timestamptz '2026-01-01') / 3600)::int))`,
    [last],
  );
}

async function gapsBehindBills(store: Query, minutes: number): Promise<Record<string, number>> {
  const registrations = await store.query<{ id: string; isServer: boolean; series: number }>(
    `SELECT registrations.id, is_server AS "isServer", series
     FROM registrations JOIN counters ON counters.id = registrations.counter`,
  );
  const from: Record<string, number> = {};
  for (const registration of registrations) {
    const last = await lastStoredInvoice(store, invoicePrefix(registration));
    from[registration.id] = afterGap(last, minutes);
  }
  return from;
}

/** The same as `NUMBERS_FROM`, for a shop that was filled with the records of a PC. "" is the PC with the shop's own numbers. */
export const MOVED_FROM = "server:moved-numbers-from";

/**
 * Where the numbers go on in a shop that was filled with the records of a PC, which may have been restored, or have been a
 * counter of another shared shop: then its bills, or those of other counters, have the numbers of such series.
 */
export async function numbersAfterMove(
  store: Query,
  pc: { prefix: string | null; nextInvoice: number; minutesSinceCopy: number },
): Promise<Record<string, number>> {
  const [bills] = await store.query<{ last: number | null }>(
    `SELECT max(substring(id FROM '^INV-([0-9]{1,8})-')::int) AS last FROM records WHERE list = 'pos_completed_orders'`,
  );
  const last = Math.max(bills?.last ?? 0, Number(/^INV-(\d{1,8})-/.exec(pc.prefix ?? "")?.[1] ?? 0));
  const own = { "": Math.max(0, pc.nextInvoice - 1) };
  if (last === 0) return own;
  await beginNewSeries(store, last);
  return { ...(await gapsBehindBills(store, pc.minutesSinceCopy)), ...own };
}
