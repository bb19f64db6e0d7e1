import type { StoredRecord } from "../../../shared/records/common";

export const isRecord = (value: unknown): value is StoredRecord =>
  typeof value === "object" && value !== null && !Array.isArray(value);

/** The records of a list; anything else counts as an empty list. */
export const recordsOf = (value: unknown): StoredRecord[] => (Array.isArray(value) ? value.filter(isRecord) : []);

/** The value behind a stored text, or null when there is none or it is no JSON. */
export function parseOrNull(text: string | null | undefined): unknown {
  try {
    return JSON.parse(text || "null");
  } catch {
    return null;
  }
}

/** What a text that somebody has stored says: a value as JSON, or the text itself. */
export function parseWritten(text: string): { isJson: boolean; data: unknown } {
  try {
    return { isJson: true, data: JSON.parse(text) };
  } catch {
    return { isJson: false, data: text };
  }
}
