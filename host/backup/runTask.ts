import { existsSync } from "node:fs";
import { join } from "node:path";
import { Worker } from "node:worker_threads";
import { Refusal } from "../../shared/refusal";
import type { BackupTasks } from "./backupTasks";

/** What the thread of a task is started with. */
export interface TaskOrder {
  name: keyof BackupTasks;
  order: unknown;
}

export type TaskMessage = { progress: string } | { result: unknown } | { failure: Partial<NodeJS.ErrnoException> };

/** The build puts the thread's program beside the host's own. */
const PROGRAM = join(import.meta.dirname, "backupWorker.js");

/** Does a task in a thread of its own, while the shop goes on. */
export async function runTask<Name extends keyof BackupTasks>(
  name: Name,
  order: Parameters<BackupTasks[Name]>[0],
  say: (progress: string) => void = () => {},
): Promise<ReturnType<BackupTasks[Name]>> {
  if (!existsSync(PROGRAM)) throw new Refusal("The backup worker is missing. Reinstall the latest Kavro POS update.");
  return new Promise((done, failed) => {
    const worker = new Worker(PROGRAM, { workerData: { name, order } satisfies TaskOrder });
    worker.on("message", (message: TaskMessage) => {
      if ("progress" in message) say(message.progress);
      else if ("failure" in message) failed(asThrown(message.failure));
      else done(message.result as ReturnType<BackupTasks[Name]>);
    });
    worker.on("error", failed);
    worker.on("exit", (code) => failed(new Refusal(`Backup worker stopped unexpectedly (${code}).`)));
  });
}

function asThrown(failure: Partial<NodeJS.ErrnoException>): Error {
  return failure.name === "Refusal" ? new Refusal(failure.message ?? "") : Object.assign(new Error(), failure);
}
