import type { StoredRecord } from "../../../shared/records/common";
import { recordsOf } from "../engine/jsonValues";

/** The named fields of a record, as far as it has them. */
export function pick(record: StoredRecord, fields: readonly string[]): StoredRecord {
  return Object.fromEntries(
    fields.filter((field) => record[field] !== undefined).map((field) => [field, record[field]]),
  );
}

/** Shortens a bill or a return to what its entry in the activity log keeps of it and of its lines. */
export const summaryOf = (fields: readonly string[], itemFields: readonly string[]) => (record: StoredRecord) => {
  const summary = pick(record, fields);
  if (!Array.isArray(record.items)) return summary;
  return { ...summary, items: recordsOf(record.items).map((item) => pick(item, itemFields)) };
};
