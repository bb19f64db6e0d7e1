import { startThread } from "../../startThread";
import type { ImportStart, JobCommand, JobMessage } from "./jobMessages";

const MEMORY_MB = 1_400;

export interface ImportThread {
  send(command: JobCommand): void;
  stop(): Promise<unknown>;
  /** After everything that it has said; with the error that ended it before its time. */
  ended: Promise<Error | undefined>;
}

/** Runs an import beside the host. All that it puts into the temporary folder lands in `scratchFolder`. */
export function startImportThread(
  start: ImportStart,
  scratchFolder: string,
  hear: (message: JobMessage) => void,
): ImportThread {
  const worker = startThread("importWorker", start, {
    env: { ...process.env, TMPDIR: scratchFolder, TEMP: scratchFolder, TMP: scratchFolder },
    memoryMb: MEMORY_MB,
  });
  worker.on("message", hear);
  let failure: Error | undefined;
  worker.on("error", (error: Error) => {
    failure = error;
  });
  return {
    send: (command) => worker.postMessage(command),
    stop: () => worker.terminate(),
    ended: new Promise((resolve) => {
      worker.on("exit", () => resolve(failure));
    }),
  };
}
