import type { StoredRecord } from "../../../shared/records/common";
import type { ListKey } from "../../../shared/records/stored";
import { isRecord } from "./jsonValues";

type ColumnValue = string | number | null;
export type Columns = Record<string, ColumnValue>;

/** A record on its way into its row; option lists also hold plain texts. */
export type Storable = StoredRecord | string;

/** The row of a record: its key, a colon and its id, which a plain text is itself. */
export function rowId(key: string, id: unknown): string {
  return `${key}:${id}`;
}

/** A record's own id, or undefined when it has none. */
export function recordId(record: unknown): unknown {
  if (typeof record === "string") return record;
  return isRecord(record) ? (record.id ?? undefined) : undefined;
}

/** A field that points to a record of another key. */
export function reference(key: ListKey, id: unknown): string | null {
  return id == null || id === "" ? null : rowId(key, id);
}

/** SQLite writes a number into a text column with a decimal point (`5.0`), so texts are made here. */
export function text(value: unknown): string | null {
  if (value == null) return null;
  return typeof value === "object" ? JSON.stringify(value) : String(value);
}

/** A number column's value: quantities keep their fraction. */
export function amount(value: unknown): ColumnValue {
  return typeof value === "number" ? value : text(value);
}

/** The instant of a date text or of milliseconds; null when it reads as none. */
export function instant(value: unknown): number | null {
  if (value == null || value === "") return null;
  const time = typeof value === "number" ? value : Date.parse(String(value));
  return Number.isFinite(time) ? time : null;
}
