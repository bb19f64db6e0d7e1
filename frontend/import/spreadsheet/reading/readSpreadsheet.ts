import type { ImportSheet } from "../../../../shared/import/importSheet";
import { Refusal } from "../../../../shared/refusal";
import { whenAnswering } from "../../../core/whenAnswering";
import { addPiece } from "./sheetPieces";
import type { SheetAnswer } from "./sheetWorker";

const MAX_SPREADSHEET_BYTES = 25 * 1024 ** 2;
/** An old laptop takes a minute for the largest honest workbook. */
const PATIENCE_MS = 120_000;

/**
 * Reads a file on a thread of its own: whatever stands in it, the page goes on answering. Fails with the sentence for the
 * user, and with the signal's reason once nobody wants the file any more.
 */
export async function readSpreadsheet(file: File, signal?: AbortSignal): Promise<ImportSheet[]> {
  await whenAnswering(file, signal);
  if (file.size > MAX_SPREADSHEET_BYTES) {
    throw new Refusal("CSV/JSON/Excel files must be smaller than 25 MB. Split this file and try again.");
  }
  if (!/\.(?:csv|json|xlsx?)$/i.test(file.name)) {
    throw new Refusal("Only .csv, .json, .xlsx and .xls files are supported.");
  }
  const worker = new Worker(new URL("./sheetWorker.ts", import.meta.url), { type: "module" });
  const tooLong = AbortSignal.timeout(PATIENCE_MS);
  try {
    return await new Promise((resolve, reject) => {
      signal?.addEventListener("abort", () => reject(signal.reason));
      tooLong.addEventListener("abort", () =>
        reject(new Refusal("This file takes too long to read. Split it into smaller files.")),
      );
      worker.onerror = () => reject(new Refusal("This file could not be read."));
      const sheets: ImportSheet[] = [];
      worker.onmessage = ({ data }: MessageEvent<SheetAnswer>) => {
        if ("piece" in data) addPiece(sheets, data.piece);
        else if ("isOver" in data) resolve(sheets);
        else reject(new Refusal(data.refusal));
      };
      worker.postMessage(file);
    });
  } finally {
    worker.terminate();
  }
}
