import { mkdtempSync, readdirSync } from "node:fs";
import { tmpdir } from "node:os";
import { basename, dirname, join } from "node:path";
import { removeFolder } from "../../database/media/durableFile";

const PREFIX = "kavro-import-";
const OWNER = new RegExp(`^${PREFIX}(\\d+)-`);

/** A folder of its own for whatever an import unpacks, named after the process that it belongs to. */
export const makeScratchFolder = (): string => mkdtempSync(join(tmpdir(), `${PREFIX}${process.pid}-`));

/** Whether a file was only put there to be imported. */
export const isInScratchFolder = (file: string): boolean =>
  dirname(dirname(file)) === tmpdir() && OWNER.test(basename(dirname(file)));

/** An application that was killed in the middle of an import leaves gigabytes behind. This one has no import now. */
export function removeLeftScratchFolders(): void {
  for (const name of readdirSync(tmpdir())) {
    const owner = Number(OWNER.exec(name)?.[1]);
    if (owner && (owner === process.pid || !isRunning(owner))) removeFolder(join(tmpdir(), name));
  }
}

function isRunning(owner: number): boolean {
  try {
    process.kill(owner, 0);
    return true;
  } catch (error) {
    // One of another user answers that it may not be asked.
    return (error as NodeJS.ErrnoException).code === "EPERM";
  }
}
