import { join } from "node:path";
import { Worker, type WorkerOptions } from "node:worker_threads";

export interface ThreadOptions extends Pick<WorkerOptions, "env"> {
  /** What needs more is ended, before the PC gets slow for the cashier. */
  memoryMb?: number;
}

/** Starts a thread beside the host. The build puts its program beside the host's own. */
export function startThread(program: `${string}Worker`, order: unknown, { memoryMb, env }: ThreadOptions = {}): Worker {
  return new Worker(join(import.meta.dirname, `${program}.js`), {
    workerData: order,
    env,
    resourceLimits: { maxOldGenerationSizeMb: memoryMb },
  });
}
