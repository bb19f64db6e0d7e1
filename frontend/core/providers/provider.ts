import { type Context, useContext, useState } from "react";
import type { ListKey, StoredLists } from "../../../shared/records/stored";
import { desktopMessage } from "../desktopMessage";
import { sharedRowsAsync } from "../store/storeClient";
import { type Source, useLoaded } from "./useLoaded";

/** The storage key of each list that a provider holds. Make it once, outside the component, `as const`. */
type ListKeys = Readonly<Record<string, ListKey>>;

export type ListsUnder<Keys extends ListKeys> = {
  readonly [Name in keyof Keys]: readonly StoredLists[Keys[Name]][];
};

export interface LoadedLists<Keys extends ListKeys> {
  lists: ListsUnder<Keys>;
  /** Until the first load has ended, well or badly. */
  loading: boolean;
  /** Whether the last load went well: the lists are what the store holds. */
  ready: boolean;
}

async function readLists<Keys extends ListKeys>(keys: Keys): Promise<ListsUnder<Keys>> {
  const lists = await Promise.all(Object.entries(keys).map(async ([name, key]) => [name, await sharedRowsAsync(key)]));
  return Object.fromEntries(lists);
}

/**
 * The stored lists of a data provider: read at once and again after every change of one of their keys. Where that
 * fails, the lists stay as they were. The records are shared with all readers: change copies.
 */
export function useStoredLists<Keys extends ListKeys>(keys: Keys, loadFailed: string): LoadedLists<Keys> {
  const [source] = useState<Source<ListsUnder<Keys>>>(() => ({
    keys: Object.values(keys),
    initial: Object.fromEntries(Object.keys(keys).map((name) => [name, []])) as unknown as ListsUnder<Keys>,
    load: () => readLists(keys),
    failed: (error) => desktopMessage(error, loadFailed),
  }));
  const { value, loading, ready } = useLoaded(source);
  return { lists: value, loading, ready };
}

/** The value of a provider's context; fails with this sentence where a screen stands outside the provider. */
export function useProvided<Value>(context: Context<Value | null>, outside: string): Value {
  const value = useContext(context);
  if (!value) throw new Error(outside);
  return value;
}
