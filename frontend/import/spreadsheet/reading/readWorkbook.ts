import { type CellObject, type Range, read } from "@e965/xlsx";
import { shownText } from "../../../../shared/import/csvRows";
import { type GridRow, gridToSheet, type ImportSheet } from "../../../../shared/import/importSheet";
import { namedRow } from "../../../../shared/import/namedRow";
import { isNumberText, isSheetError } from "../../../../shared/import/numberText";
import { Refusal } from "../../../../shared/refusal";
import { cellToText } from "./cellToText";
import { unpackedSize } from "./unpackedSize";

/** A text has no room for more. */
const MOST_UNPACKED = 500 * 1024 ** 2;

const ZIP = 0x504b0304;
const COMPOUND_DOCUMENT = 0xd0cf11e0;

/** Old programs call web pages and plain texts so, which Excel opens all the same. */
const NO_WORKBOOK =
  "This file is called an Excel workbook, but is none. Open it in Excel, save it as an Excel workbook (.xlsx), and choose that.";

/** The sheets of an Excel file that hold anything, in their order. */
export function readWorkbook(bytes: ArrayBuffer): ImportSheet[] {
  const start = bytes.byteLength < 4 ? 0 : new DataView(bytes).getUint32(0);
  if (start !== ZIP && start !== COMPOUND_DOCUMENT) throw new Refusal(NO_WORKBOOK);
  if (start === ZIP && unpackedSize(bytes) > MOST_UNPACKED) {
    throw new Refusal("This workbook is too large once it is unpacked. Split it into smaller files.");
  }
  // Values and formats alone: no formula is worked out, none is even read.
  const options = { dense: true, cellDates: true, cellNF: true, cellFormula: false, cellHTML: false };
  const { SheetNames, Sheets } = read(bytes, options);
  return SheetNames.flatMap((name) => {
    const grid = gridOf(Sheets[name]?.["!data"], Sheets[name]?.["!merges"]);
    return grid.length > 0 ? [gridToSheet(name, grid, namedRow(grid))] : [];
  });
}

/** The value of such a cell is a number that stands for the error, and is none for newer ones. */
const errorText = ({ w = "" }: CellObject): string => (isSheetError(w) ? w : "#ERROR!");

function textOf(cell: CellObject | undefined): string {
  if (cell?.t === "e") return errorText(cell);
  const text = cellToText(cell?.v);
  // A time of day can have been a strength, such as 20:20:20.
  if (cell?.t === "d" && /^\d\d:\d\d$/.test(text)) return cell.w?.trim() || text;
  return (cell?.t === "n" && percentage(cell)) || shownText(text);
}

/** 30 % stands for 0.3 in most workbooks, and for 30 in others: only what people see is sure. Empty for other numbers. */
function percentage({ v, w = "", z = "" }: CellObject): string {
  const shown = w.trim();
  if (shown.endsWith("%")) return shown;
  const format = String(z);
  if (!format.includes("%")) return "";
  // The reader can't write numbers in formats like "0 %".
  const isOfHundred = format.replace(/"[^"]*"|\\./g, "").includes("%");
  return `${cellToText(Number(v) * (isOfHundred ? 100 : 1))}%`;
}

const MONTHS = ["Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"];

/** What people see of a date that shows no year, or no day; nothing for any other cell. */
function shortDate({ t, z }: CellObject, text: string): string | undefined {
  const [, year, month, day] = (t === "d" && /^\d\d(\d\d)-(\d\d)-(\d\d)/.exec(text)) || [];
  if (!year) return undefined;
  const format = String(z ?? "").replace(/"[^"]*"|\\.|\[[^\]]*\]|;.*/g, "");
  const shows = (part: RegExp) => part.test(format);
  const name = MONTHS[Number(month) - 1];
  if (shows(/y/i)) return shows(/d/i) || !shows(/m/i) ? undefined : `${name}-${year}`;
  return shows(/d|mmm/i) ? `${Number(day)}-${name}` : undefined;
}

type Rows = readonly (readonly CellObject[])[];

/** The texts that go on from rows above, by row and column: a name merged over its sizes is that of each. A quantity isn't. */
function textsFromAbove(data: Rows, merges: readonly Range[]): Map<number, Record<number, string>> {
  const found = new Map<number, Record<number, string>>();
  for (const { s: first, e: last } of merges) {
    const text = textOf(data[first.r]?.[first.c]);
    if (!text || isNumberText(text)) continue;
    for (let row = first.r + 1; row <= Math.min(last.r, data.length - 1); row++) {
      found.set(row, { ...found.get(row), [first.c]: text });
    }
  }
  return found;
}

/** What a sheet shows. Only cells that exist are looked at: a sheet can claim a million empty rows. */
function gridOf(data: Rows = [], merges: readonly Range[] = []): GridRow[] {
  const merged = textsFromAbove(data, merges);
  const grid: GridRow[] = [];
  data.forEach((row, index) => {
    const cells: string[] = [];
    const shown: Record<number, string> = {};
    row?.forEach((cell, column) => {
      const text = textOf(cell);
      if (text) cells[column] = text;
      const date = shortDate(cell, text);
      if (date) shown[column] = date;
    });
    if (cells.length === 0) return;
    const fromAbove = merged.get(index);
    const more = { ...(Object.keys(shown).length > 0 && { shown }), ...(fromAbove && { fromAbove }) };
    grid.push({ number: index + 1, cells, ...more });
  });
  return grid;
}
