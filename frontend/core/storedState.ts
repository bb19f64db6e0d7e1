import { useCallback, useEffect, useState, useSyncExternalStore } from "react";
import { hasHost } from "./bridge";
import { type NextValue, resolved } from "./nextValue";
import { changedRows, patchItemsAsync, type RecordChange, withSerializedDataWrite } from "./rowPatches";
import { showFailure } from "./showFailure";
import { storeCache } from "./storeCache";
import { DATA_UPDATED_EVENT, dataStore, readForDrawing, setItemAsync } from "./storeClient";
import { StoredJson } from "./storedJson";

/** Values that are on their way to the store, by key: every screen shows them at once. */
const pending = new Map<string, StoredJson>();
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

const newest = (key: string) => pending.get(key) ?? readForDrawing(key);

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
export function useStoredState<Value>(
  key: string,
  initial: Value | (() => Value),
): [Value, (next: NextValue<Value>) => void] {
  const [fallback] = useState(() => StoredJson.ofText(JSON.stringify(resolved(initial, undefined)) ?? "null"));
  const value = useSyncExternalStore(subscribe, () => parsedOr(newest(key), fallback)) as Value;

  useEffect(() => {
    if (hasHost() || dataStore.getItem(key) !== null) return;
    setItemAsync(key, fallback.text).catch(() => undefined);
  }, [key, fallback]);

  const set = useCallback(
    (next: NextValue<Value>) => {
      const stored = newest(key);
      const text = JSON.stringify(resolved(next, parsedOr(stored, fallback) as Value)) ?? "null";
      if (text !== stored?.text) save(key, StoredJson.ofText(text));
    },
    [key, fallback],
  );
  return [value, set];
}

async function save(key: string, next: StoredJson): Promise<void> {
  pending.set(key, next);
  announcePending();
  try {
    await withSerializedDataWrite(() => setItemAsync(key, next.text));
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
const unstored = new Map<string, RecordChange[]>();

const NO_ROWS = StoredJson.ofRows([]);

function latestRows(key: string): readonly Row[] {
  const stored = parsedOr(readForDrawing(key), NO_ROWS);
  const rows: readonly Row[] = Array.isArray(stored) ? stored : [];
  return (unstored.get(key) ?? []).reduce<readonly Row[]>(changedRows, rows);
}

async function saveChange(key: string, change: RecordChange): Promise<void> {
  unstored.set(key, [...(unstored.get(key) ?? []), change]);
  try {
    await withSerializedDataWrite(() => patchItemsAsync({ [key]: change }));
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
export function useStoredList<Record extends Row>(
  key: string,
): [readonly Record[], (next: (rows: readonly Record[]) => readonly Record[]) => void] {
  const [rows] = useStoredState<readonly Record[]>(key, []);
  const update = useCallback(
    (next: (rows: readonly Record[]) => readonly Record[]) => {
      const before = latestRows(key) as readonly Record[];
      const change = listChanges(before, next(before));
      if (change) void saveChange(key, change);
    },
    [key],
  );
  return [rows, update];
}
