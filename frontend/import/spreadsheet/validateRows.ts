import { type ExampleGoods, exampleGoods } from "../../../shared/catalogue/import/exampleGoods";
import { mixedPacks } from "../../../shared/catalogue/import/mixedPacks";
import {
  alikeGoods,
  leapingBatches,
  namesakes,
  otherArticles,
  unpricedGoods,
} from "../../../shared/catalogue/import/newGoodsNotes";
import type { SheetRow } from "../../../shared/catalogue/import/productFields";
import { checkRows } from "../../../shared/catalogue/import/readRows";
import { otherNames } from "../../../shared/catalogue/import/replacedProducts";
import { separateSizes } from "../../../shared/catalogue/import/separateSizes";
import { importProductRows } from "../../../shared/events/productImport";
import type { ImportSheet } from "../../../shared/import/importSheet";
import { importTabular, readRecords } from "../../../shared/import/importTabular";
import { type ColumnMapping, SKIP } from "../../../shared/import/matchColumns";
import type { ImportModule } from "../../../shared/import/modules";
import { withPackDates } from "../../../shared/import/packDates";
import { unfilledNotes } from "../../../shared/import/unfilledNotes";
import type { PlannedProducts } from "../../catalogue";
import { inPieces } from "../../core/inPieces";
import { readAnswers } from "../../core/store/performEvent";
import { withOlderMarks } from "./importRecords";

/** A row that is left out. */
export interface RowProblem {
  row: SheetRow;
  /** The number that the row has in the file. */
  number: number;
  reason: string;
}

/** A sheet of which it is known what can be imported. */
export interface Validation {
  sheet: ImportSheet;
  problems: RowProblem[];
  /** The places of the rows with problems. */
  leftOut: ReadonlySet<number>;
  /** What to know before importing. */
  notes: string[];
  /** Columns that hold something and fill no field. */
  unused: string[];
  /** A few products as they will be. */
  examples?: ExampleGoods;
  /** What the shop server is sent, where the shop has one. */
  forShop?: PlannedProducts;
}

interface Checks {
  module: ImportModule;
  mapping: ColumnMapping;
  businessTypeId: string | null;
  /** Whether the catalogue belongs to a shop server. */
  isShared?: boolean;
}

/** Goes through the rows as the import will, so that each wrong one can be mended in the spreadsheet. */
export async function validateRows(read: ImportSheet, checks: Checks): Promise<Validation> {
  const sheet = checks.module === "Products" ? withPackDates(read, checks.mapping) : read;
  const { headers, rows, rowNumbers } = sheet;
  const { problems, notes, ...found } = await checkedRows(sheet, checks);
  const problemOf = ([place, reason]: [number, string]): RowProblem => ({
    row: rows[place] ?? {},
    number: rowNumbers[place] ?? 0,
    reason,
  });
  return {
    sheet,
    problems: Array.from(problems, problemOf).sort((one, other) => one.number - other.number),
    leftOut: new Set(problems.keys()),
    notes: [...unfilledNotes(checks.module, checks.mapping), ...notes],
    unused: headers.filter((column) => checks.mapping[column] === SKIP && rows.some((row) => row[column])),
    ...found,
  };
}

/** The rows that can be imported. */
export const goodRows = ({ sheet, leftOut }: Validation): SheetRow[] =>
  sheet.rows.filter((_, place) => !leftOut.has(place));

interface CheckedRows extends Pick<Validation, "notes" | "examples" | "forShop"> {
  problems: ReadonlyMap<number, string>;
}

async function checkedRows(
  sheet: ImportSheet,
  { module, mapping, businessTypeId, isShared }: Checks,
): Promise<CheckedRows> {
  const { rows, hasDecimalCommas } = sheet;
  const request = { rows, mapping, hasDecimalCommas, now: new Date() };
  if (module !== "Products") {
    const whole = await withOlderMarks({ ...request, module });
    const { problems } = await inPieces(readRecords(whole, await readAnswers(importTabular.asks(whole))));
    return { problems, notes: [] };
  }
  const stored = await readAnswers(importProductRows.asks({ ...request, businessTypeId, userName: "" }));
  const { products = [], variants = [] } = stored;
  const context = { ...stored, ...request, businessTypeId, products, variants };
  const checked = await inPieces(checkRows(rows, context));
  let forShop: PlannedProducts | undefined;
  if (isShared) {
    const { plannedProducts } = await import("../../catalogue/import/plannedProducts");
    forShop = await inPieces(plannedProducts(sheet, checked, context));
  }
  const { read, problems } = forShop ?? checked;
  const notes = [
    ...unpricedGoods(read, mapping),
    ...leapingBatches(read),
    ...alikeGoods(read),
    ...separateSizes(read),
    ...mixedPacks(read, mapping, sheet),
    ...otherArticles(otherNames(checked.read, { products })),
    ...namesakes(read, businessTypeId),
  ];
  return { problems, notes, examples: await inPieces(exampleGoods(read, context)), forShop };
}
