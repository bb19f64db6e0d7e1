import { type Context, useContext, useEffect, useState } from "react";
import { sameId } from "../../../shared/ids";
import type { Identified } from "../../../shared/records/common";
import { Refusal } from "../../../shared/refusal";
import { patchItemsAsync, withSerializedDataWrite } from "../rowPatches";
import { showFailure } from "../showFailure";
import { readStoredAsync, setItemAsync, sharedRowsAsync, subscribeDataKeys } from "../storeClient";

/** The storage key of each list that a provider holds. Make it once, outside the component. */
type KeysOf<Lists> = { readonly [Name in keyof Lists]: string };

type ListsOfRows = Record<string, readonly unknown[]>;

export interface StoredLists<Lists> {
  lists: Lists;
  /** Until the first load has ended, well or badly. */
  loading: boolean;
  /** Whether the last load went well: the lists are what the store holds. */
  ready: boolean;
}

async function readLists<Lists extends ListsOfRows>(keys: KeysOf<Lists>): Promise<Lists> {
  const names = Object.keys(keys) as (keyof Lists)[];
  const lists = await Promise.all(names.map(async (name) => [name, await sharedRowsAsync(keys[name])]));
  return Object.fromEntries(lists);
}

/**
 * The stored lists of a data provider: read at once and again after every change of one of their keys. Where that
 * fails, the lists stay as they were. The records are shared with all readers: change copies.
 */
export function useStoredLists<Lists extends ListsOfRows>(keys: KeysOf<Lists>, loadFailed: string): StoredLists<Lists> {
  const [held, setHeld] = useState<StoredLists<Lists>>(() => ({
    lists: Object.fromEntries(Object.keys(keys).map((name) => [name, []])) as unknown as Lists,
    loading: true,
    ready: false,
  }));

  useEffect(() => {
    let newest = 0;
    const load = async () => {
      newest += 1;
      const own = newest;
      try {
        const lists = await readLists<Lists>(keys);
        if (own === newest) setHeld({ lists, loading: false, ready: true });
      } catch (error) {
        if (own !== newest) return;
        setHeld(({ lists }) => ({ lists, loading: false, ready: false }));
        showFailure(error, loadFailed);
      }
    };
    void load();
    const stopListening = subscribeDataKeys(Object.values(keys), load);
    return () => {
      newest += 1;
      stopListening();
    };
  }, [keys, loadFailed]);

  return held;
}

/** A record as it is stored now. */
export async function findRecord<Row extends Identified<string | number>>(
  key: string,
  id: string,
): Promise<Row | undefined> {
  return (await sharedRowsAsync<Row>(key)).find((row) => sameId(row.id, id));
}

/**
 * Changes some fields of a stored record. Fails with the sentence `gone` where there is none. Not to be awaited inside
 * another queued write.
 */
export function changeRecord<Row extends Identified>(
  key: string,
  id: string,
  changes: Partial<Row>,
  gone: string,
): Promise<void> {
  return withSerializedDataWrite(async () => {
    const record = await findRecord<Row>(key, id);
    if (!record) throw new Refusal(gone);
    await patchItemsAsync({ [key]: { upsert: [{ ...record, ...changes, id: record.id }] } });
  });
}

/**
 * Changes a list that the store keeps as one value; the same list again writes nothing. Changes that are started
 * together build on each other. Not to be awaited inside another queued write.
 */
export function changeWholeList<Row>(
  key: string,
  next: (rows: readonly Row[]) => readonly Row[],
  whenUnset: readonly Row[] = [],
): Promise<void> {
  return withSerializedDataWrite(async () => {
    const rows = ((await readStoredAsync(key))?.rows ?? whenUnset) as readonly Row[];
    const changed = next(rows);
    if (changed !== rows) await setItemAsync(key, JSON.stringify(changed));
  });
}

/** The value of a provider's context; fails with this sentence where a screen stands outside the provider. */
export function useProvided<Value>(context: Context<Value | null>, outside: string): Value {
  const value = useContext(context);
  if (!value) throw new Error(outside);
  return value;
}
