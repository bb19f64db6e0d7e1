import { readForDrawing, setItemAsync } from "../storeClient";

/** The stored text of a setting. An emptied one reads as its default. */
export function text(key: string, fallback = ""): string {
  return readForDrawing(key)?.text || fallback;
}

export function flag(key: string, whenUnset: boolean): boolean {
  const stored = readForDrawing(key)?.text;
  return whenUnset ? stored !== "false" : stored === "true";
}

/** A stored record. All readers share it: change a copy. What is missing or unreadable reads as the fallback. */
export function readJson<Value>(key: string, fallback: Value): Value {
  try {
    return (readForDrawing(key)?.value ?? fallback) as Value;
  } catch {
    return fallback;
  }
}

/** A stored list, parsed once for all readers. What is missing or unreadable reads as empty. */
export function readList<Row>(key: string): readonly Row[] {
  const stored = readJson<unknown>(key, []);
  return Array.isArray(stored) ? stored : [];
}

export function writeList(key: string, rows: readonly unknown[]): Promise<void> {
  return setItemAsync(key, JSON.stringify(rows));
}
