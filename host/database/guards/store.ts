import type { Database, Statement } from "better-sqlite3";
import type { RowChange } from "../../../shared/bridge/storeChannel";
import { currentDateFor, validBusinessDate } from "../../../shared/businessDay";
import type { DayCloseRecord } from "../../../shared/records/dayClose";

/** One request of the screens before anything of it is written. */
export interface Patch {
  changes: Record<string, RowChange>;
  sets: Record<string, string>;
}

/** What the write guards read of the store, inside the transaction of the patch that they check. */
export interface GuardStore {
  /** The whole text under a storage key, or null. Only for small keys such as the open day and the day closes. */
  get(key: string): string | null;
  /** One stored record with everything that belongs to it, hidden fields included; `id` is the record's own. */
  rowJson(key: string, id: string): string | null;
  readonly connection: Database;
  /** The prepared statement of this text, kept for what every sale asks. */
  statement(sql: string): Statement<unknown[], unknown>;
}

/** The records of a list that a patch inserts or changes. */
export function upserts<Row>(patch: Patch, key: string): Row[] {
  return (patch.changes[key]?.upsert ?? []).map((text) => JSON.parse(text) as Row);
}

/** The stored list under a small key; empty when there is none. */
export function storedList<Row>(store: GuardStore, key: string): Row[] {
  return JSON.parse(store.get(key) ?? "[]") as Row[];
}

/** One stored record, or null. */
export function storedRow<Row>(store: GuardStore, key: string, id: unknown): Row | null {
  return JSON.parse(store.rowJson(key, String(id)) ?? "null") as Row | null;
}

/** The stored open business day; null before the shop has one. */
export function storedOpenDay(store: GuardStore): string | null {
  const text = store.get("pos_business_day");
  // A value that was written as bare text comes back as it was.
  return text === null || validBusinessDate(text) ? text : (JSON.parse(text) as string | null);
}

/** The business date on which a bill made now counts; null before the shop has an open day. */
export function activeBusinessDay(store: GuardStore, now: number): string | null {
  const openDay = storedOpenDay(store);
  return openDay === null ? null : currentDateFor(openDay, storedList<DayCloseRecord>(store, "pos_day_closes"), now);
}
