/*
 * Runs one backup task on a worker thread: the name picks it, progress goes back while it works,
 * and a result or a failure ends it.
 */
import { parentPort, workerData } from "node:worker_threads";
import { backupTasks } from "./backupTasks";
import type { TaskMessage, TaskOrder } from "./runTask";

const { name, order } = workerData as TaskOrder;
const tell = (message: TaskMessage) => parentPort?.postMessage(message);
const task = backupTasks[name] as (order: unknown, say: (progress: string) => void) => unknown;
try {
  // Awaited inside the try, so that a promise which rejects is reported like a task that throws.
  tell({ result: await task(order, (progress) => tell({ progress })) });
} catch (error) {
  // SQLite's errors would arrive as something else.
  const { name, message, code, stack } = error as NodeJS.ErrnoException;
  tell({ failure: { name, message, code, stack } });
}
