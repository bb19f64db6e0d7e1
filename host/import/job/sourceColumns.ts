import { MONEY_FIELDS } from "../../../shared/records/moneyFields";
import type { ImportSource, SourceRow, SourceTable, SourceValue } from "../sources/importSource";
import type { ReadColumn } from "./importProfile";

/** Longer ones are pictures and documents, and no use in a record. */
const LONGEST_KEPT_BYTES = 1_024;

const moneyFields: ReadonlySet<string> = new Set(MONEY_FIELDS);

/** The name under which a table has a column; other programs care little for capitals. */
export function columnFinder({ columns }: SourceTable): (name: string) => string | undefined {
  const exact = new Set(columns.map(({ name }) => name));
  const inAnyCase = new Map(columns.toReversed().map(({ name }) => [name.toLowerCase(), name]));
  return (name) => (exact.has(name) ? name : inAnyCase.get(name.toLowerCase()));
}

/** Reads the columns of a table's rows by names in any case. */
export function columnReader(table: SourceTable): (row: SourceRow) => ReadColumn {
  const find = columnFinder(table);
  return (row) => (name) => {
    const column = find(name);
    return column === undefined ? undefined : row[column];
  };
}

/** Reads a table whole; one that is missing, or whose layout nobody knows, has no rows. */
export async function* readTable(
  { tables }: ImportSource,
  name: string | undefined,
  checkCancelled: () => void,
): AsyncGenerator<ReadColumn> {
  const table = tables.find((one) => one.name === name);
  if (!table || table.needsManualLayout) return;
  const read = columnReader(table);
  for await (const row of table.rows()) {
    checkCancelled();
    yield read(row);
  }
}

/** Whether a cell holds anything. */
export const isPresent = (value: unknown): boolean => value != null && String(value).trim() !== "";

/** The columns of a row that no field takes, as the record keeps them. */
export function keptColumns(row: SourceRow, columns: readonly string[]): Record<string, unknown> {
  const kept: Record<string, unknown> = {};
  for (const column of columns) {
    const value = keptValue(row[column]);
    // The store would take what stands under such a name for an amount.
    if (value !== undefined) kept[moneyFields.has(column) ? column.toUpperCase() : column] = value;
  }
  return kept;
}

/** A value as JSON can hold it; nothing for what is too large. */
export function keptValue(value: SourceValue | undefined): string | number | boolean | null | undefined {
  if (typeof value === "bigint") return String(value);
  if (value instanceof Uint8Array) {
    return value.length > LONGEST_KEPT_BYTES ? undefined : Buffer.from(value).toString("base64");
  }
  return typeof value === "object" && value !== null ? undefined : value;
}
