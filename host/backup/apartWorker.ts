import { randomUUID } from "node:crypto";
import { stat } from "node:fs/promises";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { startThread } from "../startThread";
import type { TaskMessage, TaskOrder } from "./runTask";

/*
 * The process in which a task of the backups runs. A network drive that doesn't answer holds whoever looks into it: a
 * thread of the host could then not even be ended, and the host with it. The task has a thread here as well, so that this
 * one always hears when the host has ended.
 */
const LOOK_EVERY = 1_000;

const tell = (message: TaskMessage) => process.send?.(message);

process.once("message", (order: TaskOrder) => {
  const thread = startThread("backupWorker", order);
  thread.on("message", tell);
  thread.on("error", ({ name, message, stack }) => tell({ failure: { name, message, stack } }));
  thread.on("exit", (code) => tell({ ended: code }));
  void keepLooking(order.folder);
});
process.once("disconnect", () => process.kill(process.pid, "SIGKILL"));

/** Says again and again that the task's folder still answers. */
async function keepLooking(folder: string | undefined): Promise<void> {
  for (;;) {
    // Only for a name that is new to it the system asks the drive itself.
    if (folder) await stat(join(folder, `.pos-look-${randomUUID()}`)).catch(() => {});
    tell({ isAnswering: true });
    await pause(LOOK_EVERY);
  }
}
