import { showToast } from "../../core/showToast";

const READING_MS = 8_000;

let stop: (() => void) | undefined;

/** Follows an import whose screen was left, and says how it has ended. */
export function tellOutcome(jobId: string): void {
  stopTelling();
  stop = window.posImporter?.subscribe((event) => {
    if (event.jobId !== jobId || event.type === "progress" || event.type === "preview") return;
    stopTelling();
    if (event.type === "error") showToast.error(event.error);
    if (event.type === "question") {
      void window.posImporter?.request({ op: "cancel", jobId });
      showToast.error(
        "Nothing was imported, because there is a question about this data. Choose the backup again, and stay on the page until it is asked.",
        READING_MS,
      );
    }
    if (event.type !== "done") return;
    const { imported, skipped } = event.summary;
    showToast.success(`The import has finished: ${imported} imported, ${skipped} skipped.`, READING_MS);
  });
}

/** Its screen is open again, and says so itself. */
export function stopTelling(): void {
  stop?.();
  stop = undefined;
}
