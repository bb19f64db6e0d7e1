import type { ImportSheet } from "../../import/importSheet";
import { assignColumn, type ColumnMapping, holds, type ImportField, isOwnName, SKIP } from "../../import/matchColumns";
import { countedAs, namedAs } from "./columnWords";

type Sheet = Pick<ImportSheet, "headers" | "rows">;

/** Finds the columns that name goods and count them by their words, in whatever order they stand. */
export function withNameAndStock(mapping: ColumnMapping, fields: readonly ImportField[], sheet: Sheet): ColumnMapping {
  const found = fields.flatMap((field) => {
    if (field.key !== "name" && field.key !== "stock") return [];
    const free = sheet.headers.filter((column) => [SKIP, field.key].includes(mapping[column] ?? SKIP));
    return [[field.key, surest(field, free, sheet)] as const];
  });
  return found.reduce((before, [key, column]) => assignColumn(before, key, column ?? SKIP), mapping);
}

/** The surest line first. */
const LINES = ["name", "good", "title", "description", "brand", "stock", "opening"] as const;

function surest(field: ImportField, columns: readonly string[], { rows }: Sheet): string | undefined {
  const wordsOf = field.key === "name" ? namedAs : countedAs;
  const isBlank = (column: string) => rows.every((row) => !row[column]?.trim());
  const own = columns.find((column) => isOwnName(field, column));
  // Shops number their shoes, and call that their names.
  if (own !== undefined && (field.key === "name" || isBlank(own) || holds(field, own, rows))) return own;
  return columns
    .flatMap((column) => {
      const found = holds(field, column, rows) && wordsOf(column);
      // "Product Line" and "Medicine Uses" are none.
      return found && !(found.line === "good" && found.others > 0) ? [{ column, ...found }] : [];
    })
    .sort(
      (one, other) =>
        Math.sign(one.others) - Math.sign(other.others) ||
        LINES.indexOf(one.line) - LINES.indexOf(other.line) ||
        one.place - other.place ||
        one.others - other.others,
    )[0]?.column;
}
