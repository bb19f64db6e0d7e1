import { csvSheet } from "../../../../shared/import/csvSheet";
import type { ImportSheet } from "../../../../shared/import/importSheet";
import { Refusal } from "../../../../shared/refusal";
import { fileText } from "../../../core/text/fileText";
import { jsonSheet } from "./jsonSheet";
import { readWorkbook } from "./readWorkbook";

/** The tables of a spreadsheet file. Fails with the sentence for why there are none. */
export async function readSheets(file: File): Promise<ImportSheet[]> {
  const kind = file.name.split(".").at(-1)?.toLowerCase();
  return kind === "csv" || kind === "json" ? [await readText(file, kind)] : readExcel(await file.arrayBuffer());
}

function readExcel(bytes: ArrayBuffer): ImportSheet[] {
  try {
    const sheets = readWorkbook(bytes);
    if (sheets.length > 0) return sheets;
  } catch (failure) {
    // The reader says in sentences what it doesn't take, such as a password. Its faults have names of their own.
    const isSentence = failure instanceof Error && ["Refusal", "Error"].includes(failure.name) && failure.message;
    throw new Refusal(isSentence ? failure.message : "Failed to read the Excel file.");
  }
  throw new Refusal("No data found in this workbook. The first row of a sheet must hold the column names.");
}

async function readText(file: File, kind: "csv" | "json"): Promise<ImportSheet> {
  const text = await fileText(file);
  const sheet = parse(text, file.name, kind);
  if (sheet.headers.length === 0) throw new Refusal("No columns detected in file.");
  return sheet;
}

function parse(text: string, name: string, kind: "csv" | "json"): ImportSheet {
  try {
    return kind === "json" ? jsonSheet(name, text) : csvSheet(name, text);
  } catch (failure) {
    if (failure instanceof Refusal) throw failure;
    throw new Refusal("Failed to parse file. Make sure it is a valid CSV or JSON.");
  }
}
