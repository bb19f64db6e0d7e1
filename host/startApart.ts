import { type ChildProcess, spawn } from "node:child_process";
import { existsSync } from "node:fs";
import { join } from "node:path";
import type { startThread, ThreadOptions } from "./startThread";

/** What the process is told first. */
export interface ApartOrder {
  /** The thread that does the work there. */
  worker: Parameters<typeof startThread>[0];
  order: object;
  options?: ThreadOptions;
  /** Chosen folders, or files in them, that have to answer while it goes on. */
  places: readonly string[];
}

/** Afterwards: for the thread. One that `cancels` reaches it also in the middle of long work. */
export interface ToThread {
  message: unknown;
  cancels?: boolean;
}

/** What comes from the process: what the thread has `said`, how it ended, and that the places answer. */
export type ApartMessage =
  { said: unknown } | { failure: Partial<NodeJS.ErrnoException> } | { ended: number } | { isAnswering: true };

const PROGRAM = join(import.meta.dirname, "apartWorker.js");

/** Whether this copy of the program has it. */
export const canStartApart = (): boolean => existsSync(PROGRAM);

/**
 * Starts a thread in a process of its own, while the shop goes on. A folder that doesn't answer holds nobody else: the
 * process can be ended at any time, and is ended with the host.
 */
export function startApart(order: ApartOrder): ChildProcess {
  const child = spawn(process.execPath, [PROGRAM], {
    stdio: ["ignore", "ignore", "ignore", "ipc"],
    serialization: "advanced",
    windowsHide: true,
    // One for each drive that is searched: those that don't answer keep theirs.
    env: { ...process.env, UV_THREADPOOL_SIZE: "32" },
  });
  child.send(order, (error) => error && child.emit("error", error));
  return child;
}

/** The seconds for which a folder may be silent: one on the network, or on a disk that was asleep, takes its time. */
const USUAL_PATIENCE = 30;

/** Tells once when nothing was `heard` for so long. */
export function watchSilence(onSilent: () => void, patience = USUAL_PATIENCE) {
  let seconds = 0;
  let isResting = false;
  // They are counted one by one: a PC that was asleep has missed many at once.
  const timer = setInterval(() => {
    seconds = isResting ? 0 : seconds + 1;
    if (seconds < patience) return;
    clearInterval(timer);
    onSilent();
  }, 1_000);
  return {
    heard(): void {
      seconds = 0;
    },
    /** Nobody needs an answer for a while. */
    rest(whether: boolean): void {
      isResting = whether;
    },
    end: () => clearInterval(timer),
  };
}
