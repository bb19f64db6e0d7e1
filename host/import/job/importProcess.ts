import { dirname } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { SILENT_SOURCE } from "../../../shared/import/silentSource";
import { Refusal } from "../../../shared/refusal";
import { type ApartMessage, startApart, type ToThread, watchSilence } from "../../startApart";
import type { ImportOrder, JobCommand, JobMessage } from "./jobMessages";

const MEMORY_MB = 1_400;
/** Nothing is left of a process that was ended, unless a drive holds it. */
const LONGEST_END = 1_000;

export interface ImportProcess {
  send(command: JobCommand): void;
  /** Ends it at once, also where it waits for a drive. */
  stop(): Promise<unknown>;
  /** After everything that it has said; with the error that ended it before its time. */
  ended: Promise<Error | undefined>;
}

/**
 * Runs an import beside the host, in a process of its own. All that it puts into the temporary folder lands in
 * `scratchFolder`.
 */
export function startImportProcess(
  start: ImportOrder,
  scratchFolder: string,
  hear: (message: JobMessage) => void,
): ImportProcess {
  const { filePath } = start;
  const env = { ...process.env, TMPDIR: scratchFolder, TEMP: scratchFolder, TMP: scratchFolder };
  const child = startApart({
    worker: "importWorker",
    order: start,
    options: { env, memoryMb: MEMORY_MB },
    // The drive can begin with a chosen folder, or above a file.
    places: [filePath, dirname(filePath)],
  });
  const gone = new Promise<void>((resolve) => child.once("exit", () => resolve()).once("error", () => resolve()));
  let failure: Error | undefined;
  let isEnding = false;
  let finish: (failure: Error | undefined) => void = () => {};
  const ended = new Promise<Error | undefined>((resolve) => {
    finish = resolve;
  });
  const end = async (reason?: Error): Promise<void> => {
    failure ??= reason;
    watch.end();
    child.kill("SIGKILL");
    if (isEnding) return;
    isEnding = true;
    await Promise.race([gone, pause(LONGEST_END, undefined, { ref: false })]);
    finish(failure);
  };
  const watch = watchSilence(() => void end(new Refusal(SILENT_SOURCE)));

  child.on("message", (message: ApartMessage) => {
    if (isEnding) return;
    watch.heard();
    if ("ended" in message) void end();
    else if ("failure" in message) failure = Object.assign(new Error(), message.failure);
    else if ("said" in message) {
      const said = message.said as JobMessage;
      // While somebody looks through what was found, or the shop takes it over, no drive is needed.
      if (said.type === "preview" || said.type === "question") watch.rest(true);
      if (said.type === "takeOver") watch.rest(said.isOn);
      hear(said);
    }
  });
  child.on("error", (error) => void end(error));
  child.once("exit", () => void end());
  return {
    ended,
    stop: () => end(),
    send(command) {
      const cancels = command.op === "cancel";
      if (!cancels && command.op !== "takeOver") watch.rest(false);
      // One that has ended meanwhile hears nothing.
      if (child.connected) child.send({ message: command, cancels } satisfies ToThread, () => {});
    },
  };
}
