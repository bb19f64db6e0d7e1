import type { HelperAnswer, HelperTask } from "./helperProcess";
import { openTarget } from "./openTarget";
import { heldHeight, printDocument } from "./printDocument";
import { listPrinters, sendRaw } from "./spooler";

/** What the host leaves to a process of its own: drivers of printers run in it, and some hang or crash. */
const tasks = { listPrinters, heldHeight, printDocument, sendRaw, openTarget };

export type WindowsTasks = typeof tasks;

process.on("message", async ({ id, name, values }: HelperTask) => {
  const task = tasks[name as keyof WindowsTasks] as (...values: unknown[]) => unknown;
  const answer: HelperAnswer = await Promise.resolve()
    .then(() => task(...values))
    .then(
      (value) => ({ id, value }),
      (error) => ({ id, fault: String(error?.message ?? error) }),
    );
  process.send?.(answer);
});
