import { type ColumnMapping, columnFor } from "../../import/matchColumns";
import { readNumber } from "../../import/numberText";
import { PRICES } from "./changes";
import type { SheetRow } from "./productFields";

/** The places of rows that have a name alone. In a list where most rows have a price, these are headings and footnotes. */
export function titleRows(rows: readonly SheetRow[], mapping: ColumnMapping): ReadonlySet<number> {
  const name = columnFor(mapping, "name");
  const prices = Object.keys(mapping).filter((column) => PRICES.has(mapping[column] ?? ""));
  const isPriced = (row: SheetRow) => prices.some((column) => readNumber(row[column]?.trim()) > 0);
  if (name === undefined || rows.filter(isPriced).length <= rows.length / 2) return new Set();
  const isAlone = (row: SheetRow) =>
    Object.entries(row).every(([column, cell]) => Boolean(cell?.trim()) === (column === name));
  return new Set(rows.flatMap((row, place) => (isAlone(row) ? place : [])));
}

export const TITLE_ROW = "This row has a name alone, as headings and footnotes do";
