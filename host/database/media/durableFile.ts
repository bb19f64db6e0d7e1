import { randomBytes } from "node:crypto";
import {
  chmodSync,
  closeSync,
  existsSync,
  fsyncSync,
  openSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from "node:fs";

/** In milliseconds. All waits before the longest together take as long again. */
const LONGEST_WAIT = 512;
/** For folders, and for whoever can't go on before. */
export const PATIENT_WAIT = 8_192;

/**
 * Writes a file so that it is never seen half-written: the old content stays until the new one is safely on the disk.
 * Only this user of the PC can read it.
 */
export function writeDurableFile(file: string, bytes: Uint8Array): void {
  writeDurably(file, (handle) => writeFileSync(handle, bytes));
}

/** The same for a file that is too long to be held as a whole. */
export function writeDurably(file: string, write: (handle: number) => void): void {
  const temporary = unfinished(file);
  const handle = openSync(temporary, "wx", 0o600);
  try {
    try {
      write(handle);
      fsyncSync(handle);
    } finally {
      closeSync(handle);
    }
    finish(temporary, file);
  } catch (error) {
    rmSync(temporary, { force: true });
    throw error;
  }
}

/** Where something is made that is to be seen only when it is complete. */
export const unfinished = (path: string): string => `${path}.${randomBytes(8).toString("hex")}.tmp`;

/** Whatever takes its place, what was there stays on the disk beside it. */
export function keepBeside(path: string): void {
  if (existsSync(path)) finish(path, `${path}.aside-${Date.now()}`);
}

/** Windows keeps a user's files to her by itself; a disk without permissions keeps them to nobody. */
export function keepToOwner(path: string, mode: 0o600 | 0o700): void {
  try {
    chmodSync(path, mode);
  } catch {
    // The shop works all the same.
  }
}

/**
 * Gives what is complete its name. Windows refuses for as long as a virus scanner or a cloud folder reads one of the two:
 * mostly some milliseconds. A folder stands still until nothing in it is read any more, which takes seconds where all is new.
 */
export function finish(
  temporary: string,
  path: string,
  longestWait = isFolder(temporary) ? PATIENT_WAIT : LONGEST_WAIT,
): void {
  for (let wait = 1; ; wait *= 2) {
    try {
      renameSync(temporary, path);
      return;
    } catch (error) {
      if (process.platform !== "win32") throw error;
      if (wait > longestWait) throw asInUse(error);
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, wait);
    }
  }
}

/** Of a folder in which something is open, Windows only says that it may not be changed. */
const asInUse = (error: unknown): unknown =>
  (error as NodeJS.ErrnoException).code === "EPERM" ? Object.assign(error as Error, { code: "EBUSY" }) : error;

const isFolder = (path: string): boolean => statSync(path, { throwIfNoEntry: false })?.isDirectory() === true;

/** Takes a folder off the disk, also where a virus scanner still reads in it: Windows refuses that meanwhile. */
export const removeFolder = (folder: string): void => rmSync(folder, { recursive: true, force: true, maxRetries: 10 });
