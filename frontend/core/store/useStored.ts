import { useMemo, useSyncExternalStore } from "react";
import type { StorageKey } from "../../../shared/records/stored";
import { readForDrawing, subscribeDataKeys } from "./storeClient";

/**
 * What `read` makes of the values stored under these keys, kept up to date: read again only when one of them has
 * changed, the same object otherwise. `read` must depend on nothing but these keys.
 */
export function useStored<Value>(keys: readonly StorageKey[], read: () => Value): Value {
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new list of the same keys is read the same way
  const followed = useMemo(() => followStored(keys, read), [keys.join()]);
  return useSyncExternalStore(followed.subscribe, followed.value);
}

function followStored<Value>(keys: readonly StorageKey[], read: () => Value) {
  let last: { versions: readonly unknown[]; value: Value } | undefined;
  return {
    subscribe: (changed: () => void) => subscribeDataKeys(keys, changed),
    value(): Value {
      const versions = keys.map(readForDrawing);
      if (!last || versions.some((version, place) => version !== last?.versions[place])) {
        last = { versions, value: read() };
      }
      return last.value;
    },
  };
}
