import { createHash } from "node:crypto";
import { chmodSync, existsSync, readdirSync, readFileSync } from "node:fs";
import { basename, join } from "node:path";
import { machineId } from "../access/machineId";
import type { HostContext } from "../context";
import { writeDurableFile } from "../database/media/durableFile";

/*
 * Several shops, and several PCs of one, can keep their backups in the same folder. Each notes there which ones are its
 * own, so that nobody removes another's. What nobody has noted counts for everybody.
 */
const NOTE = ".pos-backups-";

/** A name for the shop on this PC. A second one with a data folder of its own has another. */
export async function backupOwner({ dataFolder }: HostContext): Promise<string> {
  const place = `${await machineId(dataFolder)}\n${dataFolder}`;
  return createHash("sha256").update(place).digest("hex").slice(0, 16);
}

/** Before the backup is written: from its first moment on it is known whose it is. */
export function noteOwnBackup(folder: string, owner: string, path: string): void {
  const note = join(folder, NOTE + owner);
  const earlier = existsSync(note) ? namesIn(note).filter((name) => existsSync(join(folder, name))) : [];
  writeDurableFile(note, Buffer.from([...earlier, basename(path)].join("\n")));
  // The others may be other users.
  chmodSync(note, 0o644);
}

/** The names of the backups that others have made. */
export function backupsOfOthers(folder: string, owner: string): ReadonlySet<string> {
  const notes = readdirSync(folder).filter((name) => name.startsWith(NOTE) && !name.endsWith(".tmp"));
  return new Set(notes.filter((name) => name !== NOTE + owner).flatMap((name) => namesIn(join(folder, name))));
}

const namesIn = (note: string): string[] => readFileSync(note, "utf8").split("\n");
