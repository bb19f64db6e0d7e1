import { useCallback, useEffect, useState, useSyncExternalStore } from "react";
import { type WholeKey, wholeValue } from "../../../shared/events/writes";
import type { SettingKey } from "../../../shared/records/storageKeys";
import type { ListKey, StorageKey, Stored, StoredLists } from "../../../shared/records/stored";
import type { StoredTexts } from "../../../shared/records/storedValues";
import { hasHost } from "../bridge";
import { showFailure } from "../showFailure";
import { type NextValue, resolved } from "./nextValue";
import { inTurn } from "./performEvent";
import { patchItemsAsync } from "./rowPatches";
import { storeCache } from "./storeCache";
import { DATA_UPDATED_EVENT, getItem, readForDrawing, setItemAsync } from "./storeClient";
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
    if (hasHost() || getItem<StateKey>(key) !== null) return;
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

const NO_ROWS: readonly never[] = [];

/** A stored text that is not JSON reads as an empty list. */
function shownRows(key: ListKey) {
  try {
    return newest(key)?.rows ?? NO_ROWS;
  } catch {
    return NO_ROWS;
  }
}

/** A stored list that follows the store. Its records are changed by events. */
export function useStoredList<Key extends ListKey>(key: Key): readonly StoredLists[Key][] {
  return useSyncExternalStore(subscribe, () => shownRows(key)) as readonly StoredLists[Key][];
}
