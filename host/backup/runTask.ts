import { dirname } from "node:path";
import { Refusal } from "../../shared/refusal";
import { type ApartMessage, canStartApart, startApart, watchSilence } from "../startApart";
import type { BackupTasks } from "./backupTasks";
import { silentFolder } from "./silentFolder";

/** What the thread of a task is told. */
export interface TaskOrder {
  name: keyof BackupTasks;
  order: unknown;
}

export type TaskMessage = { progress: string } | { result: unknown } | { failure: Partial<NodeJS.ErrnoException> };

export interface StartedTask<Answer> {
  answer: Promise<Answer>;
  /** The answer then fails. */
  stop(): Promise<unknown>;
}

type AnswerOf<Name extends keyof BackupTasks> = Awaited<ReturnType<BackupTasks[Name]>>;

/**
 * Starts a task in a process of its own, while the shop goes on. A folder that doesn't answer holds nobody else: after
 * `patience` seconds the process is ended.
 */
export function startTask<Name extends keyof BackupTasks>(
  name: Name,
  order: Parameters<BackupTasks[Name]>[0],
  say: (progress: string) => void = () => {},
  patience?: number,
): StartedTask<AnswerOf<Name>> {
  if (!canStartApart()) return { answer: Promise.reject(MISSING), stop: async () => {} };
  const places = placesOf(order);
  const worker = startApart({
    worker: "backupWorker",
    order: { name, order } satisfies TaskOrder,
    places,
  });
  const end = new Promise((done) => worker.once("exit", done).once("error", done));
  let watch: ReturnType<typeof watchSilence>;
  const answer = new Promise<AnswerOf<Name>>((done, failed) => {
    const failedWith = (code: unknown) => failed(new Refusal(`Backup worker stopped unexpectedly (${code}).`));
    watch = watchSilence(() => failed(silentFolder(places[0])), patience);
    worker.on("message", (message: ApartMessage) => {
      watch.heard();
      if ("ended" in message) return failedWith(message.ended);
      if ("failure" in message) return failed(asThrown(message.failure));
      if (!("said" in message)) return;
      const said = message.said as TaskMessage;
      if ("progress" in said) say(said.progress);
      else if ("result" in said) done(said.result as AnswerOf<Name>);
      else failed(asThrown(said.failure));
    });
    worker.on("error", failed);
    worker.on("exit", (code, signal) => failedWith(code ?? signal));
  }).finally(() => {
    watch.end();
    worker.kill("SIGKILL");
  });
  return {
    answer,
    stop() {
      worker.kill("SIGKILL");
      return end;
    },
  };
}

export const runTask = <Name extends keyof BackupTasks>(
  ...given: Parameters<typeof startTask<Name>>
): Promise<AnswerOf<Name>> => startTask(...given).answer;

const MISSING = new Refusal("The backup worker is missing. Reinstall the latest Kavro POS update.");

/** Every task that works in a chosen folder names it, or a file there: the folder comes first. */
function placesOf(order: object): string[] {
  const { folder, path, source } = order as { folder?: string; path?: string; source?: { path: string } };
  const file = path ?? source?.path;
  return [folder ?? (file && dirname(file)), file].filter((place) => place !== undefined);
}

/** What is thrown in the process arrives without its class. */
function asThrown(failure: Partial<NodeJS.ErrnoException>): Error {
  const { name, message = "", code } = failure;
  return name === "Refusal" ? new Refusal(message, code) : Object.assign(new Error(), failure);
}
