import { type MessagePort, parentPort, workerData } from "node:worker_threads";
import { openSource } from "../sources/openSource";
import { ImportJob } from "./importJob";
import { type ImportStart, isLast, type JobCommand } from "./jobMessages";

/** The thread of one import. */
const port = parentPort as MessagePort;
const job = new ImportJob(workerData as ImportStart, openSource, Date.now, (message) => {
  port.postMessage(message);
  // Nothing is left to do, so that the thread ends.
  if (isLast(message)) port.close();
});
port.on("message", (command: JobCommand) => void job.obey(command));
void job.open();
