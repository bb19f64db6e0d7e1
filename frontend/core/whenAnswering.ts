import { SILENT_SOURCE } from "../../shared/import/silentSource";
import { Refusal } from "../../shared/refusal";

/** As long as the host waits for a drive. */
const PATIENCE_MS = 30_000;

/**
 * Waits until the drive of a chosen or dropped file answers. The browser holds the whole window for whoever asks a silent
 * one even for the file's size, and nobody could sell.
 */
export async function whenAnswering(file: File, signal?: AbortSignal): Promise<void> {
  const reader = file.stream().getReader();
  const limit = AbortSignal.any([...(signal ? [signal] : []), AbortSignal.timeout(PATIENCE_MS)]);
  const ended = new Promise<void>((resolve) => limit.addEventListener("abort", () => resolve(), { once: true }));
  // What is wrong with the file itself is said by whoever reads it.
  await Promise.race([reader.read().catch(() => undefined), ended]);
  void reader.cancel().catch(() => undefined);
  signal?.throwIfAborted();
  if (limit.aborted) throw new Refusal(SILENT_SOURCE);
}
