import type { ImportSheet } from "./importSheet";
import { readSheets } from "./readSheets";

/** What the thread answers: the tables, or the sentence for why there are none. */
export type SheetAnswer = { sheets: ImportSheet[] } | { refusal: string };

addEventListener("message", async ({ data: file }: MessageEvent<File>) => {
  const answer: SheetAnswer = await readSheets(file).then(
    (sheets) => ({ sheets }),
    (failure: Error) => ({ refusal: failure.message }),
  );
  postMessage(answer);
});
