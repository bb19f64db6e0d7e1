import { Refusal } from "../../shared/refusal";
import { startThread } from "../startThread";
import type { BackupTasks } from "./backupTasks";

/** What the thread of a task is started with. */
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

/** Starts a task in a thread of its own, while the shop goes on. */
export function startTask<Name extends keyof BackupTasks>(
  name: Name,
  order: Parameters<BackupTasks[Name]>[0],
  say: (progress: string) => void = () => {},
): StartedTask<AnswerOf<Name>> {
  const worker = startThread("backupWorker", { name, order } satisfies TaskOrder);
  return {
    answer: new Promise((done, failed) => {
      worker.on("message", (message: TaskMessage) => {
        if ("progress" in message) say(message.progress);
        else if ("failure" in message) failed(asThrown(message.failure));
        else done(message.result as AnswerOf<Name>);
      });
      worker.on("error", (error: NodeJS.ErrnoException) => failed(error.code?.endsWith(NOT_FOUND) ? MISSING : error));
      worker.on("exit", (code) => failed(new Refusal(`Backup worker stopped unexpectedly (${code}).`)));
    }),
    stop: () => worker.terminate(),
  };
}

export const runTask = <Name extends keyof BackupTasks>(
  name: Name,
  order: Parameters<BackupTasks[Name]>[0],
  say?: (progress: string) => void,
): Promise<AnswerOf<Name>> => startTask(name, order, say).answer;

const NOT_FOUND = "MODULE_NOT_FOUND";
const MISSING = new Refusal("The backup worker is missing. Reinstall the latest Kavro POS update.");

/** What is thrown in the thread arrives without its class. */
function asThrown(failure: Partial<NodeJS.ErrnoException>): Error {
  const { name, message = "", code } = failure;
  return name === "Refusal" ? new Refusal(message, code) : Object.assign(new Error(), failure);
}
