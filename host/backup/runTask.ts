import { spawn } from "node:child_process";
import { existsSync } from "node:fs";
import { dirname, join } from "node:path";
import { Refusal } from "../../shared/refusal";
import type { BackupTasks } from "./backupTasks";
import { silentFolder } from "./silentFolder";

/** What the process of a task is told. */
export interface TaskOrder {
  name: keyof BackupTasks;
  order: unknown;
  /** The chosen folder that the task works in; nothing for one that stays in the shop's own. */
  folder?: string;
}

export type TaskMessage =
  | { progress: string }
  | { result: unknown }
  | { failure: Partial<NodeJS.ErrnoException> }
  | { ended: number }
  | { isAnswering: true };

export interface StartedTask<Answer> {
  answer: Promise<Answer>;
  /** The answer then fails. */
  stop(): Promise<unknown>;
}

type AnswerOf<Name extends keyof BackupTasks> = Awaited<ReturnType<BackupTasks[Name]>>;

const PROGRAM = join(import.meta.dirname, "apartWorker.js");
/** The seconds for which a folder may be silent: one on the network, or on a disk that was asleep, takes its time. */
const PATIENCE = 30;

/**
 * Starts a task in a process of its own, while the shop goes on. A folder that doesn't answer holds nobody else: after
 * `patience` seconds the process is ended.
 */
export function startTask<Name extends keyof BackupTasks>(
  name: Name,
  order: Parameters<BackupTasks[Name]>[0],
  say: (progress: string) => void = () => {},
  patience = PATIENCE,
): StartedTask<AnswerOf<Name>> {
  if (!existsSync(PROGRAM)) return { answer: Promise.reject(MISSING), stop: async () => {} };
  const folder = folderOf(order);
  const worker = spawn(process.execPath, [PROGRAM], {
    stdio: ["ignore", "ignore", "ignore", "ipc"],
    serialization: "advanced",
    windowsHide: true,
    // One for each drive that is searched: those that don't answer keep theirs.
    env: { ...process.env, UV_THREADPOOL_SIZE: "32" },
  });
  const end = new Promise((done) => worker.once("exit", done).once("error", done));
  let silentSeconds = 0;
  let watch: NodeJS.Timeout;
  const answer = new Promise<AnswerOf<Name>>((done, failed) => {
    const failedWith = (code: unknown) => failed(new Refusal(`Backup worker stopped unexpectedly (${code}).`));
    // Seconds are counted one by one: a PC that was asleep has missed many at once.
    watch = setInterval(() => {
      silentSeconds += 1;
      if (silentSeconds >= patience) failed(silentFolder(folder));
    }, 1_000);
    worker.on("message", (message: TaskMessage) => {
      silentSeconds = 0;
      if ("progress" in message) say(message.progress);
      else if ("result" in message) done(message.result as AnswerOf<Name>);
      else if ("failure" in message) failed(asThrown(message.failure));
      else if ("ended" in message) failedWith(message.ended);
    });
    worker.on("error", failed);
    worker.on("exit", (code, signal) => failedWith(code ?? signal));
    worker.send({ name, order, folder } satisfies TaskOrder, (error) => error && failed(error));
  }).finally(() => {
    clearInterval(watch);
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

/** Every task that works in a chosen folder names it, or a file there. */
function folderOf(order: object): string | undefined {
  const { folder, path, source } = order as { folder?: string; path?: string; source?: { path: string } };
  const file = path ?? source?.path;
  return folder ?? (file && dirname(file));
}

/** What is thrown in the process arrives without its class. */
function asThrown(failure: Partial<NodeJS.ErrnoException>): Error {
  const { name, message = "", code } = failure;
  return name === "Refusal" ? new Refusal(message, code) : Object.assign(new Error(), failure);
}
