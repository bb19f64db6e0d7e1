import { type CellObject, read } from "@e965/xlsx";
import { Refusal } from "../../../../shared/refusal";
import { cellToText } from "./cellToText";
import { type GridRow, gridToSheet, type ImportSheet } from "./importSheet";
import { unpackedSize } from "./unpackedSize";

/** A text has no room for more. */
const MOST_UNPACKED = 500 * 1024 ** 2;

const ZIP = 0x504b0304;
const COMPOUND_DOCUMENT = 0xd0cf11e0;

/** The sheets of an Excel file that hold anything, in their order. */
export function readWorkbook(bytes: ArrayBuffer): ImportSheet[] {
  const start = bytes.byteLength < 4 ? 0 : new DataView(bytes).getUint32(0);
  if (start !== ZIP && start !== COMPOUND_DOCUMENT) throw new Refusal("This file is not a valid Excel workbook.");
  if (start === ZIP && unpackedSize(bytes) > MOST_UNPACKED) {
    throw new Refusal("This workbook is too large once it is unpacked. Split it into smaller files.");
  }
  // Values alone: no formula is worked out, none is even read.
  const { SheetNames, Sheets } = read(bytes, { dense: true, cellDates: true, cellFormula: false, cellHTML: false });
  return SheetNames.flatMap((name) => {
    const grid = gridOf(Sheets[name]?.["!data"]);
    return grid.length > 0 ? [gridToSheet(name, grid)] : [];
  });
}

/** What a sheet shows. Only cells that exist are looked at: a sheet can claim a million empty rows. */
function gridOf(data: readonly (readonly CellObject[])[] = []): GridRow[] {
  const grid: GridRow[] = [];
  data.forEach((row, index) => {
    const cells: string[] = [];
    row?.forEach((cell, column) => {
      const text = cellToText(cell?.v);
      if (text) cells[column] = text;
    });
    if (cells.length > 0) grid.push({ number: index + 1, cells });
  });
  return grid;
}
