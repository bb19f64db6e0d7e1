import type { ImportSheet } from "../../import/importSheet";
import {
  assignColumn,
  type ColumnMapping,
  columnFor,
  holds,
  type ImportField,
  isOwnName,
  SKIP,
} from "../../import/matchColumns";
import { ean13CheckDigit } from "../ean13CheckDigit";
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

/** Fills the barcode with whatever column has those of makers: their last digit is worked out from the others. */
export function withBarcodes(mapping: ColumnMapping, { headers, rows }: Sheet): ColumnMapping {
  if (columnFor(mapping, "sku") !== undefined) return mapping;
  const isCoded = (column: string) => {
    const filled = rows.flatMap((row) => row[column]?.trim() || []);
    return new Set(filled.filter(isMakersCode)).size > filled.length / 2;
  };
  const found = headers.find((column) => mapping[column] === SKIP && isCoded(column));
  return found === undefined ? mapping : assignColumn(mapping, "sku", found);
}

function isMakersCode(text: string): boolean {
  const code = text.padStart(13, "0");
  return /^\d{12,13}$/.test(text) && Number(code[12]) === ean13CheckDigit(code.slice(0, 12));
}

/** The surest line first. */
const LINES = ["name", "good", "title", "description", "model", "brand", "stock", "opening"] as const;
/** In their names, each word has to be known: "Product Line" is no name, and "Critical Stock" and "Pcs/Jar" are no stock. */
const WHOLE = new Set<(typeof LINES)[number]>(["good", "stock", "opening"]);

function surest(field: ImportField, columns: readonly string[], { headers, rows }: Sheet): string | undefined {
  const wordsOf = field.key === "name" ? namedAs : countedAs;
  const isBlank = (column: string) => rows.every((row) => !row[column]?.trim());
  const own = columns.find((column) => isOwnName(field, column));
  // Shops number their shoes, and call that their names.
  if (own !== undefined && (field.key === "name" || isBlank(own) || holds(field, own, rows))) return own;
  const hasModels = headers.some((column) => /model/i.test(column));
  return columns
    .flatMap((column) => {
      const found = holds(field, column, rows) && wordsOf(column);
      if (!found || (WHOLE.has(found.line) && found.others > 0)) return [];
      // All phones would be called "Samsung".
      return found.line === "brand" && hasModels ? [] : [{ column, ...found }];
    })
    .sort(
      (one, other) =>
        Math.sign(one.others) - Math.sign(other.others) ||
        LINES.indexOf(one.line) - LINES.indexOf(other.line) ||
        one.place - other.place ||
        one.others - other.others,
    )[0]?.column;
}
