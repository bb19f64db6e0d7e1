import { fieldsOf, type SheetRow } from "../catalogue/import/productFields";
import { type ColumnMapping, type ImportField, matchColumns } from "./matchColumns";
import type { RowValues } from "./recordRowIssue";

/** Names each row by what it says: by that it is known again in a later import. */
export function rowSignatures(isParty: boolean): (values: RowValues) => string {
  const seen = new Map<string, number>();
  return (values) => {
    const content = JSON.stringify(Object.entries(values).sort(([a], [b]) => (a < b ? -1 : 1)));
    // The same sale can happen twice a day, but not twice under one number.
    const times = isParty || values.id ? 1 : (seen.get(content) ?? 0) + 1;
    seen.set(content, times);
    return times === 1 ? content : `${content}#${times}`;
  };
}

interface EarlierRow {
  signature: string;
  /** Without it, the signature is that of any bill with the same total. */
  isSure: boolean;
}

/**
 * Columns had fewer names once and filled fewer fields, so that an import from then knows its rows by less. Nothing where
 * that makes no difference.
 */
export function earlierSignatures(
  { rows, mapping }: { rows: readonly SheetRow[]; mapping: ColumnMapping },
  fields: readonly ImportField[],
  isParty: boolean,
): ((row: SheetRow) => EarlierRow) | undefined {
  const columns = Object.keys(rows[0] ?? {});
  const filledThen = matchColumns(columns, fields);
  if (columns.every((column) => filledThen[column] === mapping[column])) return undefined;
  const signatureOf = rowSignatures(isParty);
  return (row) => {
    const values = fieldsOf(row, filledThen);
    return { signature: signatureOf(values), isSure: isParty || Boolean(values.date || values.time) };
  };
}
