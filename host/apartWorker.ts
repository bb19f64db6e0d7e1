import { randomUUID } from "node:crypto";
import { open, stat } from "node:fs/promises";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import type { ApartMessage, ApartOrder, ToThread } from "./startApart";
import { startThread } from "./startThread";

/*
 * The process of work in a folder that somebody has chosen. A network drive that doesn't answer holds whoever looks into
 * it: a thread of the host could then not even be ended, and the host with it. The work has a thread here as well, so that
 * this one always hears when the host has ended.
 */
const LOOK_EVERY = 1_000;

const tell = (message: ApartMessage) => process.send?.(message);

process.once("message", ({ worker, order, options, places }: ApartOrder) => {
  const cancelFlag = new Int32Array(new SharedArrayBuffer(Int32Array.BYTES_PER_ELEMENT));
  const thread = startThread(worker, { ...order, cancelFlag }, options);
  thread.on("message", (said) => tell({ said }));
  thread.on("error", ({ name, message, stack, code }: NodeJS.ErrnoException) =>
    tell({ failure: { name, message, stack, code } }),
  );
  thread.on("exit", (code) => tell({ ended: code }));
  process.on("message", ({ message, cancels }: ToThread) => {
    // Long work reads no messages.
    if (cancels) Atomics.store(cancelFlag, 0, 1);
    thread.postMessage(message);
  });
  void keepLooking(places);
});
process.once("disconnect", () => process.kill(process.pid, "SIGKILL"));

/** Says again and again that the places where the work goes on still answer. */
async function keepLooking(places: readonly string[]): Promise<void> {
  for (;;) {
    await Promise.all(places.map((place) => lookInto(place).catch(() => {})));
    tell({ isAnswering: true });
    await pause(LOOK_EVERY);
  }
}

async function lookInto(place: string): Promise<void> {
  // Only for a name that is new to it the system asks the drive itself.
  await stat(join(place, `.pos-look-${randomUUID()}`)).catch(() => {});
  await (await open(place)).close();
}
