import type { StagedBatch } from "../bridge/storeChannel";
import type { RecordKey, StorageKey, Stored, StoredLists } from "../records/stored";

type Id = string | number;

/** What changes in one list: whole records to put in, ids to take out. */
export interface RecordChange<Record extends { id: Id } = { id: Id }> {
  upsert?: readonly Record[];
  remove?: readonly Id[];
  /** New records go to the head of the list instead of its end. */
  front?: boolean;
}

/** What changes in several lists. */
export type ListChanges = { [Key in RecordKey]?: RecordChange<StoredLists[Key]> };

/** A change that is too large for one request, and waits at the store until an event takes it over. */
export interface StagedChange extends StagedBatch {
  changes: ListChanges;
  /** The lists that get nothing but new records. */
  growing: ReadonlySet<string>;
}

export const changeOf = <Key extends RecordKey>(key: Key, change: RecordChange<StoredLists[Key]>): ListChanges => ({
  [key]: change,
});

/** The lists of which the screens hold the last 90 days alone: written whole, they would lose their history. */
export const WINDOWED_KEYS = ["pos_completed_orders", "pos_stock_moves"] as const;

/** The keys that may be written whole. */
export type WholeKey = Exclude<StorageKey, (typeof WINDOWED_KEYS)[number]>;

/** Whole keys with their new values. */
export type WholeValues = { [Key in WholeKey]?: Stored<Key> };

export const wholeValue = <Key extends WholeKey>(key: Key, value: Stored<Key>) => ({ [key]: value }) as WholeValues;
