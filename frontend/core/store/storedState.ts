import { useCallback, useEffect, useState, useSyncExternalStore } from "react";
import { changeOf, type RecordChange, type WholeKey, wholeValue } from "../../../shared/events/writes";
import type { SettingKey } from "../../../shared/records/storageKeys";
import type { RecordKey, StorageKey, Stored, StoredLists } from "../../../shared/records/stored";
import type { StoredTexts } from "../../../shared/records/storedValues";
import { hasHost } from "../bridge";
import { showFailure } from "../showFailure";
import { type NextValue, resolved } from "./nextValue";
import { inTurn } from "./performEvent";
import { changedRows, patchItemsAsync } from "./rowPatches";
import { storeCache } from "./storeCache";
import { DATA_UPDATED_EVENT, dataStore, readForDrawing, setItemAsync } from "./storeClient";
import { StoredJson } from "./storedJson";

type StateKey = Exclude<WholeKey, keyof StoredTexts | SettingKey>;

/** Values that are on their way to the store, by key: every screen shows them at once. */
const pending = new Map<StorageKey, StoredJson>();
const pendingListeners = new Set<() => void>();

function announcePending(): void {
  for (const listener of pendingListeners) listener();
}

function subscribe(changed: () => void): () => void {
  window.addEventListener(DATA_UPDATED_EVENT, changed);
  pendingListeners.add(changed);
  return () => {
    window.removeEventListener(DATA_UPDATED_EVENT, changed);
    pendingListeners.delete(changed);
  };
}

const newest = (key: StorageKey) => pending.get(key) ?? readForDrawing(key);

/** A stored text that is not JSON reads as the fallback. */
function parsedOr(stored: StoredJson | null, fallback: StoredJson): unknown {
  try {
    return (stored ?? fallback).value;
  } catch {
    return fallback.value;
  }
}

const SAVE_FAILED = "Could not save your change. Please try again.";

/**
 * A stored key as a value that follows the store, like React's `useState`. The value is shared by all screens: change
 * it only through the setter, with a new one.
 */
export function useStoredState<Key extends StateKey>(
  key: Key,
  initial: Stored<Key> | (() => Stored<Key>),
): [Stored<Key>, (next: NextValue<Stored<Key>>) => void] {
  const [fallback] = useState(() => StoredJson.ofText(JSON.stringify(resolved(initial, undefined)) ?? "null"));
  const value = useSyncExternalStore(subscribe, () => parsedOr(newest(key), fallback)) as Stored<Key>;

  useEffect(() => {
    if (hasHost() || dataStore.getItem<StateKey>(key) !== null) return;
    setItemAsync(key, fallback.value as Stored<Key>).catch(() => undefined);
  }, [key, fallback]);

  const set = useCallback(
    (next: NextValue<Stored<Key>>) => {
      const stored = newest(key);
      const text = JSON.stringify(resolved(next, parsedOr(stored, fallback) as Stored<Key>)) ?? "null";
      if (text !== stored?.text) void save(key, StoredJson.ofText(text));
    },
    [key, fallback],
  );
  return [value, set];
}

async function save(key: StateKey, next: StoredJson): Promise<void> {
  pending.set(key, next);
  announcePending();
  try {
    await inTurn(() => patchItemsAsync({}, wholeValue(key, next.value as Stored<StateKey>)));
    storeCache.adopt(key, next);
  } catch (error) {
    showFailure(error, SAVE_FAILED);
  }
  if (pending.get(key) !== next) return;
  pending.delete(key);
  announcePending();
}

type Row = { id: string | number };

/** What turns one list into the other. Records are compared by identity: a changed record must be a new one. */
export function listChanges<Record extends Row>(
  before: readonly Record[],
  after: readonly Record[],
): RecordChange<Record> | null {
  if (before === after) return null;
  const known = new Map(before.map((record) => [String(record.id), record]));
  const kept = new Set(after.map((record) => String(record.id)));
  const upsert = after.filter((record) => known.get(String(record.id)) !== record);
  const remove = before.filter((record) => !kept.has(String(record.id))).map((record) => record.id);
  if (upsert.length === 0 && remove.length === 0) return null;
  const [first] = after;
  return {
    upsert,
    ...(remove.length > 0 && { remove }),
    ...(first && !known.has(String(first.id)) && { front: true }),
  };
}

/** Changes that are on their way to the store, by list: a second change builds on the first. */
const unstored = new Map<RecordKey, RecordChange[]>();

const NO_ROWS: readonly never[] = [];

/** A stored text that is not JSON reads as an empty list. */
function shownRows(key: RecordKey): readonly Row[] {
  try {
    return (newest(key)?.rows ?? NO_ROWS) as readonly Row[];
  } catch {
    return NO_ROWS;
  }
}

function latestRows(key: RecordKey): readonly Row[] {
  return (unstored.get(key) ?? []).reduce<readonly Row[]>((rows, change) => changedRows(rows, change), shownRows(key));
}

async function saveChange<Key extends RecordKey>(key: Key, change: RecordChange<StoredLists[Key]>): Promise<void> {
  unstored.set(key, [...(unstored.get(key) ?? []), change]);
  try {
    await inTurn(() => patchItemsAsync(changeOf(key, change)));
  } catch (error) {
    showFailure(error, SAVE_FAILED);
  }
  const left = unstored.get(key)?.filter((other) => other !== change) ?? [];
  if (left.length > 0) unstored.set(key, left);
  else unstored.delete(key);
}

/**
 * A stored list that follows the store, and how to change it: only the changed records are sent. The shown list changes
 * when they are stored.
 */
export function useStoredList<Key extends RecordKey>(
  key: Key,
): [rows: Rows<Key>, update: (next: (rows: Rows<Key>) => Rows<Key>) => void] {
  const rows = useSyncExternalStore(subscribe, () => shownRows(key)) as Rows<Key>;
  const update = useCallback(
    (next: (rows: Rows<Key>) => Rows<Key>) => {
      const before = latestRows(key) as Rows<Key>;
      const change = listChanges(before, next(before));
      if (change) void saveChange(key, change);
    },
    [key],
  );
  return [rows, update];
}

type Rows<Key extends RecordKey> = readonly StoredLists[Key][];
