import { randomBytes } from "node:crypto";
import { closeSync, fsyncSync, openSync, renameSync, rmSync, writeFileSync } from "node:fs";

/**
 * Writes a file so that it is never seen half-written: the old content stays until the new one is safely on the disk.
 * Only this user of the PC can read it.
 */
export function writeDurableFile(file: string, bytes: Uint8Array): void {
  const temporary = `${file}.${randomBytes(8).toString("hex")}.tmp`;
  const handle = openSync(temporary, "wx", 0o600);
  try {
    try {
      writeFileSync(handle, bytes);
      fsyncSync(handle);
    } finally {
      closeSync(handle);
    }
    renameSync(temporary, file);
  } catch (error) {
    rmSync(temporary, { force: true });
    throw error;
  }
}
