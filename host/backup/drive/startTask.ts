import { join } from "node:path";
import { Worker } from "node:worker_threads";
import { Refusal } from "../../../shared/refusal";
import type { DriveTasks } from "./driveTasks";

/** What the thread of a task is started with. */
export interface TaskOrder {
  name: keyof DriveTasks;
  order: unknown;
}

export interface StartedTask<Answer> {
  answer: Promise<Answer>;
  /** The answer then fails. */
  stop(): Promise<unknown>;
}

/** Starts a task in a thread of its own. */
export function startTask<Name extends keyof DriveTasks>(
  name: Name,
  order: Parameters<DriveTasks[Name]>[0],
): StartedTask<Awaited<ReturnType<DriveTasks[Name]>>> {
  // The build puts the thread's program beside the host's own.
  const worker = new Worker(join(import.meta.dirname, "driveWorker.js"), { workerData: { name, order } });
  return {
    answer: new Promise((done, failed) => {
      worker.on("message", done);
      // What is thrown there arrives without its class.
      worker.on("error", (error) => failed(error.name === "Refusal" ? refusalFrom(error) : error));
      worker.on("exit", () => failed(new Error("The work with Google Drive has ended early.")));
    }),
    stop: () => worker.terminate(),
  };
}

const refusalFrom = ({ message, code }: NodeJS.ErrnoException) => new Refusal(message, code);
