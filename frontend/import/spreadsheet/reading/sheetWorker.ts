import type { ImportSheet } from "../../../../shared/import/importSheet";
import { readSheets } from "./readSheets";
import { sheetPieces } from "./sheetPieces";

/** What the thread says: the tables piece by piece, and that these were all; or the sentence for why there are none. */
export type SheetAnswer = { piece: ImportSheet } | { isOver: true } | { refusal: string };

const say = (answer: SheetAnswer) => postMessage(answer);

addEventListener("message", async ({ data: file }: MessageEvent<File>) => {
  try {
    for (const piece of sheetPieces(await readSheets(file))) say({ piece });
    say({ isOver: true });
  } catch (failure) {
    say({ refusal: (failure as Error).message });
  }
});
