import { Refusal } from "../../../../shared/refusal";
import { attachmentImage, isAttachments } from "../../sources/access/attachments";
import type { SourceRow, SourceTable, SourceValue } from "../../sources/importSource";
import type { Fields, TableMapping } from "../importProfile";
import { columnFinder, keptColumns } from "../sourceColumns";

/** What only the shop itself writes on a bill: with it, an old sale could be sent to FBR. */
const FISCAL = /^(?:fbr|invoiceType$)/;

/** Reads a mapping's fields out of a table's rows. `keepsRest` puts the other columns beside them, as they are. */
export function fieldReader({ columns }: TableMapping, table: SourceTable, keepsRest: boolean) {
  const find = columnFinder(table);
  const mapped = Object.entries(columns).flatMap(([field, name]): [string, string][] => {
    const column = find(name);
    return column === undefined || FISCAL.test(field) ? [] : [[field, column]];
  });
  const taken = new Set(mapped.map(([, column]) => column));
  const rest = table.columns.map(({ name }) => name).filter((name) => !taken.has(name));

  return (row: SourceRow): Fields => {
    const fields: Fields = {};
    for (const [field, column] of mapped) {
      const value = fieldValue(field, row[column]);
      if (value != null) fields[field] = value;
    }
    if (keepsRest) fields.legacy = { sourceTable: table.name, columns: keptColumns(row, rest) };
    return fields;
  };
}

function fieldValue(field: string, value: SourceValue | undefined): unknown {
  if (typeof value === "bigint") return String(value);
  if (typeof value !== "object" || value === null) return value;
  if (field === "image" && isAttachments(value)) return attachmentImage(value);
  throw new Refusal(`Out-of-row or binary value cannot map to ${field}`);
}
