import type { RowChange } from "../../../shared/bridge/storeChannel";
import type { StoredRecord } from "../../../shared/records/common";
import type { ListKey, StoredLists, ValueKey } from "../../../shared/records/stored";
import { Refusal } from "../../../shared/refusal";
import { isRecord, parseOrNull, recordsOf } from "./jsonValues";
import type { Entries } from "./plainTypes";

/** A record that a patch writes, parsed once for all that look at it on its way into the store. */
export interface WrittenRecord {
  id: string;
  record: StoredRecord;
  /** Its text may hold pictures that are still to be stored as files. */
  mayHoldPictures: boolean;
}

/** What a patch changes of one list. */
export interface ListChange {
  written: readonly WrittenRecord[];
  /** Ids of records to be removed. */
  removed: readonly string[];
  /** New records go to the head of the list instead of its end. */
  front: boolean;
}

export type Changes = ReadonlyMap<string, ListChange>;

/** One request of the screens before anything of it is written. */
export interface Patch {
  changes: Changes;
  /** Keys that are written whole. */
  sets: Entries;
}

/** The records of a list that a patch inserts or changes. */
export function recordsIn<Key extends ListKey>(changes: Changes, key: Key): StoredLists[Key][] {
  return (changes.get(key)?.written ?? []).map(({ record }) => record as StoredLists[Key]);
}

/** The records of a list that a patch writes whole; none when it doesn't. */
export function wholeList<Key extends ListKey>(sets: Entries, key: Key): StoredLists[Key][] {
  return recordsOf(parseOrNull(sets[key])) as StoredLists[Key][];
}

/** A value that a patch writes, undefined when it doesn't. */
export function wholeValue(sets: Entries, key: ValueKey): unknown {
  return key in sets ? parseOrNull(sets[key]) : undefined;
}

export function readChanges(changes: Record<string, RowChange>): Changes {
  return new Map(
    Object.entries(changes).map(([key, { upsert = [], remove = [], front = false }]) => {
      const written = upsert.map((text) => readRecord(key, JSON.parse(text), mayHoldPictures(text)));
      return [key, { written: eachOnce(key, written), removed: remove.map(String), front }];
    }),
  );
}

/** A list that is sent whole, as new records at the head of the stored one. */
export function asNewRecords(key: string, text: string): ListChange {
  const list = parseOrNull(text);
  if (!Array.isArray(list)) throw new Refusal(`${key} must contain an array`);
  const hasPictures = mayHoldPictures(text);
  const written = list.map((record) => readRecord(key, record, hasPictures));
  return { written: eachOnce(key, written), removed: [], front: true };
}

/** Whether a written text holds pictures; most hold none and need not be gone through. */
export const mayHoldPictures = (text: string): boolean => text.includes("data:image/") || text.includes("blob:");

function readRecord(key: string, record: unknown, hasPictures: boolean): WrittenRecord {
  if (!isRecord(record) || record.id == null) throw new Refusal(`Rows of ${key} need an id`);
  return { id: String(record.id), record, mayHoldPictures: hasPictures };
}

function eachOnce(key: string, written: WrittenRecord[]): WrittenRecord[] {
  if (new Set(written.map(({ id }) => id)).size !== written.length) {
    throw new Refusal(`${key}: the same row was sent twice`);
  }
  return written;
}
