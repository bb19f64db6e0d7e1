import { useCallback, useEffect, useState } from "react";
import type { StorageKey } from "../../../shared/records/stored";
import { showToast } from "../showToast";
import { subscribeDataKeys } from "../store/storeClient";

/** How a provider loads what it holds. It stays the same object for the life of the provider. */
export interface Source<Value> {
  keys: readonly StorageKey[];
  /** Before the first load. */
  initial: Value;
  load(): Promise<Value>;
  /** The sentence for a load that has failed. */
  failed(error: unknown): string;
}

export interface Loaded<Value> {
  value: Value;
  /** Until the first load has ended, well or badly. */
  loading: boolean;
  /** Whether the last load went well: the value is what the store holds. */
  ready: boolean;
  /** Why the last load failed, or the empty text. */
  error: string;
}

/**
 * What a provider makes of the store: loaded at once, again after every change of one of its keys, and when `reload` is
 * called. Where that fails, the last value stays.
 */
export function useLoaded<Value>(source: Source<Value>): Loaded<Value> & { reload(): void } {
  const [held, setHeld] = useState<Loaded<Value>>({ value: source.initial, loading: true, ready: false, error: "" });
  const [start, setStart] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each start loads anew
  useEffect(() => {
    let newest = 0;
    const load = async () => {
      newest += 1;
      const own = newest;
      try {
        const value = await source.load();
        if (own === newest) setHeld({ value, loading: false, ready: true, error: "" });
      } catch (cause) {
        if (own !== newest) return;
        const error = source.failed(cause);
        setHeld(({ value }) => ({ value, loading: false, ready: false, error }));
        showToast.error(error);
      }
    };
    void load();
    const stopListening = subscribeDataKeys(source.keys, load);
    return () => {
      newest += 1;
      stopListening();
    };
  }, [source, start]);

  const reload = useCallback(() => {
    setHeld((last) => ({ ...last, loading: true, error: "" }));
    setStart((count) => count + 1);
  }, []);
  return { ...held, reload };
}
