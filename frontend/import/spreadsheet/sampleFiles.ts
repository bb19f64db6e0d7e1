import type { BusinessType } from "../../../shared/catalogue/businessTypes";
import { type ImportModule, moduleFields } from "../../../shared/import/modules";
import { showFailure } from "../../core/showFailure";
import { saveFile } from "../../printing";
import { sampleValuesForField } from "./sampleValues";

type Rows = string[][];

/** The names of the columns as the import knows them without being told, and two rows to write over. */
export function sampleRows(module: ImportModule, business: BusinessType): Rows {
  // A Customer ID names somebody whom the shop has.
  const keys = moduleFields(module, business.id).flatMap(({ key }) => (key === "customerCode" ? [] : [key]));
  const samples = keys.map((key) => sampleValuesForField(key, business));
  return [keys, samples.map(([first]) => first), samples.map(([, second]) => second)];
}

const fileName = (module: ImportModule, kind: string) => `${module.toLowerCase().replaceAll(" ", "-")}-sample.${kind}`;

export function downloadSampleCsv(module: ImportModule, business: BusinessType): void {
  const csv = sampleRows(module, business)
    .map((row) => row.map(escapeCsvCell).join(","))
    .join("\n");
  saveFile(fileName(module, "csv"), new Blob([csv], { type: "text/csv;charset=utf-8;" }));
}

const escapeCsvCell = (value: string): string => (/[",\n]/.test(value) ? `"${value.replaceAll('"', '""')}"` : value);

export async function downloadSampleXlsx(module: ImportModule, business: BusinessType): Promise<void> {
  try {
    saveFile(fileName(module, "xlsx"), await buildWorkbookBlob(module, sampleRows(module, business)));
  } catch (failure) {
    showFailure(failure, "The sample file could not be made. Download the CSV sample instead.");
  }
}

const XLSX_TYPE = "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet";

/** A workbook of one sheet, whose first row names the columns. */
async function buildWorkbookBlob(sheetName: string, rows: Rows): Promise<Blob> {
  const { utils, write } = await import("@e965/xlsx");
  const sheet = utils.aoa_to_sheet(rows);
  sheet["!cols"] = rows[0]?.map((name) => ({ wch: Math.max(14, name.length + 2) }));
  const book = utils.book_new();
  // Excel takes no longer names.
  utils.book_append_sheet(book, sheet, sheetName.slice(0, 31));
  return new Blob([write(book, { type: "array", bookType: "xlsx" })], { type: XLSX_TYPE });
}
