import { useMemo, useSyncExternalStore } from "react";
import { DATA_UPDATED_EVENT, readForDrawing } from "../core/storeClient";

function subscribe(changed: () => void): () => void {
  window.addEventListener(DATA_UPDATED_EVENT, changed);
  return () => window.removeEventListener(DATA_UPDATED_EVENT, changed);
}

/** The stored texts of a few small keys: the same record until one of them changes. */
export function useStoredTexts(keys: readonly string[]): Record<string, string | null> {
  const texts = useSyncExternalStore(subscribe, () =>
    JSON.stringify(Object.fromEntries(keys.map((key) => [key, readForDrawing(key)?.text ?? null]))),
  );
  return useMemo(() => JSON.parse(texts), [texts]);
}
