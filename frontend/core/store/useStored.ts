import { useMemo, useSyncExternalStore } from "react";
import type { StorageKey } from "../../../shared/records/stored";
import { notingKeys, readForDrawing, subscribeDataKeys } from "./storeClient";

/**
 * What `read` makes of the stored values, kept up to date: read again only when a key that it has read has changed, the
 * same object otherwise. `read` is the same function at every draw, and depends on nothing but the store.
 */
export function useStored<Value>(read: () => Value): Value {
  const followed = useMemo(() => followStored(read), [read]);
  return useSyncExternalStore(followed.subscribe, followed.value);
}

function followStored<Value>(read: () => Value) {
  /** What was read the last time: the subscription looks at this same list. */
  const keys: StorageKey[] = [];
  let last: { versions: readonly unknown[]; value: Value } | undefined;
  return {
    subscribe: (changed: () => void) => subscribeDataKeys(keys, changed),
    value(): Value {
      const versions = keys.map(readForDrawing);
      if (!last || versions.some((version, place) => version !== last?.versions[place])) {
        const value = notingKeys(keys, read);
        last = { versions: keys.map(readForDrawing), value };
      }
      return last.value;
    },
  };
}
