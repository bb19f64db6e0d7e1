/*
 * Runs one import job in a worker thread and passes messages between it and the port. The job's
 * wish to take records over waits here for a takeOver command, while other commands go to the job
 * itself.
 */
import { type MessagePort, parentPort, workerData } from "node:worker_threads";
import { openSource } from "../sources/openSource";
import { ImportJob } from "./importJob";
import { type ImportStart, isLast, type JobCommand, type JobMessage } from "./jobMessages";

/** The thread of one import. */
const port = parentPort as MessagePort;
let mayTakeOver = () => {};
const say = (message: JobMessage) => {
  port.postMessage(message);
  // Nothing is left to do, so that the thread ends.
  if (isLast(message)) port.close();
};
const job = new ImportJob(workerData as ImportStart, openSource, Date.now, say, () => {
  // The promise sets its resolver at once, so the answer can't come before there is something to
  // resolve.
  const answer = new Promise<void>((resolve) => {
    mayTakeOver = resolve;
  });
  say({ type: "takeOver", isOn: true });
  return answer;
});
port.on("message", (command: JobCommand) => {
  if (command.op === "takeOver") mayTakeOver();
  else void job.obey(command);
});
void job.open();
