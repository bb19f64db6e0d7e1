import { createHash } from "node:crypto";
import { chmodSync, existsSync, readdirSync, readFileSync } from "node:fs";
import { basename, join } from "node:path";
import { machineId } from "../access/machineId";
import type { HostContext } from "../context";
import { writeDurableFile } from "../database/media/durableFile";
import { formerPc } from "../putAside";

/*
 * Several shops, and several PCs of one, can keep their backups in the same folder. Each notes there which ones are its
 * own, so that nobody removes another's. What nobody has noted counts for every PC of the shop that it is of.
 */
const NOTE = ".pos-backups-";
/** In front of a name that is noted once more, since that backup lacks photos which the shop has lost. */
const LACKS_PHOTOS = "-";

/**
 * A name for the shop on this PC. A second one with a data folder of its own has another, and so has a PC that begins anew
 * until its shop is back: an empty one's backups take the place of none that has everything.
 */
export async function backupOwner({ dataFolder }: HostContext): Promise<string> {
  const place = [await machineId(dataFolder), dataFolder, formerPc(dataFolder)?.aside].filter(Boolean).join("\n");
  return createHash("sha256").update(place).digest("hex").slice(0, 16);
}

/** Before the backup is written: from its first moment on it is known whose it is. */
export function noteOwnBackup(folder: string, owner: string, path: string, lacksPhotos = false): void {
  const note = join(folder, NOTE + owner);
  const isThere = (line: string) =>
    existsSync(join(folder, line.startsWith(LACKS_PHOTOS) ? line.slice(LACKS_PHOTOS.length) : line));
  const earlier = existsSync(note) ? namesIn(note).filter(isThere) : [];
  const name = basename(path);
  const own = lacksPhotos ? [name, LACKS_PHOTOS + name] : [name];
  writeDurableFile(note, Buffer.from([...earlier, ...own].join("\n")));
  // The others may be other users.
  chmodSync(note, 0o644);
}

/** The names of the backups that this owner has made. */
export function ownBackups(folder: string, owner: string): ReadonlySet<string> {
  const note = join(folder, NOTE + owner);
  return new Set(existsSync(note) ? namesIn(note) : []);
}

/** The names of the backups that others have made. */
export function backupsOfOthers(folder: string, owner: string): ReadonlySet<string> {
  const notes = notesIn(folder).filter((name) => name !== NOTE + owner);
  return new Set(notes.flatMap((name) => namesIn(join(folder, name))));
}

/** Whether a backup was made while photos of products were lost. */
export function photoLacks(folder: string): (name: string) => boolean {
  const lines = new Set(notesIn(folder).flatMap((name) => namesIn(join(folder, name))));
  return (name) => lines.has(LACKS_PHOTOS + name);
}

const notesIn = (folder: string): string[] =>
  readdirSync(folder).filter((name) => name.startsWith(NOTE) && !name.endsWith(".tmp"));

const namesIn = (note: string): string[] => readFileSync(note, "utf8").split("\n");
