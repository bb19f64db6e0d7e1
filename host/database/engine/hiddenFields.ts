import type { StoredRecord } from "../../../shared/records/common";
import { isRecord } from "./jsonValues";

/**
 * An import keeps the source's columns that it couldn't map under `legacy`, on a sale and on its lines. Screens never
 * see them, and what screens write leaves them in place.
 */
const HIDDEN = "legacy";

/** Whether a stored text may hold hidden fields; most hold none and need not be parsed. */
export const mayHide = (text: string): boolean => text.includes(`"${HIDDEN}":`);

/** A written sale with the hidden fields of the stored one. */
export function keepHidden(stored: unknown, incoming: unknown): unknown {
  const sale = keepOwn(stored, incoming);
  if (!isRecord(stored) || !isRecord(sale) || !Array.isArray(stored.items) || !Array.isArray(sale.items)) return sale;
  const lines: unknown[] = stored.items;
  if (!lines.some((line) => isRecord(line) && HIDDEN in line)) return sale;
  const storedLine = (line: unknown, index: number) =>
    isRecord(line) && line.id !== undefined
      ? lines.find((other) => isRecord(other) && other.id === line.id)
      : lines[index];
  return { ...sale, items: sale.items.map((line, index) => keepOwn(storedLine(line, index), line)) };
}

/** Keeps the stored record's order of fields too, so that a sale written back as it was counts as unchanged. */
function keepOwn(stored: unknown, incoming: unknown): unknown {
  if (!isRecord(stored) || !isRecord(incoming) || !(HIDDEN in stored) || HIDDEN in incoming) return incoming;
  const kept: StoredRecord = {};
  for (const name of Object.keys(stored)) {
    if (name === HIDDEN) kept[name] = stored[name];
    else if (name in incoming) kept[name] = incoming[name];
  }
  return { ...kept, ...incoming };
}
