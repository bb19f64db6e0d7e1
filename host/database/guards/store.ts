import type { Database, Statement } from "better-sqlite3";
import { currentDateFor, validBusinessDate } from "../../../shared/day/businessDay";
import type { ListKey, StorageKey, StoredLists } from "../../../shared/records/stored";
import type { PlainKey } from "../../../shared/settings/settingOf";
import { stableEditJson } from "../../../shared/stableJson";
import { collections, rowId, tables } from "../engine/collections";
import { LAST_BILL_DAY } from "../engine/history";

/** What the write guards read of the store, inside the transaction of the patch that they check. */
export interface GuardStore {
  /** The whole text under a storage key, or null. Only for small keys such as the open day and the day closes. */
  get<Key extends StorageKey>(key: Key & PlainKey<Key>): string | null;
  /** One stored record with everything that belongs to it, hidden fields included; `id` is the record's own. */
  rowJson(key: ListKey, id: string): string | null;
  readonly connection: Database;
  /** The prepared statement of this text, kept for what every sale asks. */
  statement(sql: string): Statement<unknown[], unknown>;
}

/** The stored list under a small key; empty when there is none. */
export function storedList<Key extends ListKey>(store: GuardStore, key: Key): StoredLists[Key][] {
  return JSON.parse(store.get<ListKey>(key) ?? "[]") as StoredLists[Key][];
}

/** One stored record, or null. */
export function storedRecord<Key extends ListKey>(store: GuardStore, key: Key, id: unknown): StoredLists[Key] | null {
  return JSON.parse(store.rowJson(key, String(id)) ?? "null") as StoredLists[Key] | null;
}

/** Whether a record of a list that is kept as rows is stored; much quicker than reading it. */
export function isStored(store: Pick<GuardStore, "statement">, key: ListKey, id: unknown): boolean {
  const entity = collections.get(key);
  if (!entity) throw new Error(`${key} has no rows`);
  return store.statement(`SELECT 1 FROM ${tables[entity]} WHERE id = ?`).get(rowId(key, id)) !== undefined;
}

/** Whether two values are written alike, whatever the order of their fields. */
export const isSame = (a: unknown, b: unknown): boolean => stableEditJson(a) === stableEditJson(b);

/** The stored open business day; null before the shop has one. */
export function storedOpenDay(store: GuardStore): string | null {
  const text = store.get("pos_business_day");
  // A value that was written as bare text comes back as it was.
  return text === null || validBusinessDate(text) ? text : (JSON.parse(text) as string | null);
}

/** The business date on which a bill made now counts; null before the shop has an open day. */
export function activeBusinessDay(store: GuardStore, now: number): string | null {
  const openDay = storedOpenDay(store);
  if (openDay === null) return null;
  const lastBill = store.statement(LAST_BILL_DAY).get("pos_completed_orders") as { business_date: string } | undefined;
  return currentDateFor(openDay, storedList(store, "pos_day_closes"), now, lastBill?.business_date);
}
