import {
  closeSync,
  existsSync,
  fdatasyncSync,
  fsyncSync,
  mkdirSync,
  openSync,
  rmSync,
  statSync,
  writeFileSync,
} from "node:fs";
import { join } from "node:path";
import type { WrittenBackup } from "../../../shared/bridge/backupMethods";
import { localDay } from "../../../shared/day/businessDay";
import { Refusal } from "../../../shared/refusal";
import { finish, unfinished, writeDurably } from "../../database/media/durableFile";
import { mediaFolderFor, OF_RESTORE, removeAbandoned, SAFETY_COPY } from "../backupFolder";
import { backupsOfOthers, noteOwnBackup } from "../backupOwners";
import { writeEnvelope } from "../envelope";
import { failureWords } from "./failureWords";
import { PhotoPacker } from "./photos";

export interface BackupTarget {
  folder: string;
  owner: string;
  /** Without one the file is plain. */
  password: string;
  /** Where the shop's photos lie. */
  photoFolder: string;
  /** How many bytes of photos fit into the document. */
  photoRoom: number;
  now: number;
  /** When the backup is made, by which it is named. */
  madeAt: number;
  isSafetyCopy?: boolean;
  isBeforeRestore?: boolean;
}

/**
 * Writes a backup file under a new name, its photos beside it. Until both are complete nothing in the folder looks like a
 * backup, and what fails leaves nothing there.
 */
export function writeBackupFile(
  target: BackupTarget,
  document: (photos: PhotoPacker) => Iterable<Buffer>,
  lacksPhotos = () => false,
): WrittenBackup {
  const { folder, owner, password, photoFolder, photoRoom, now, madeAt } = target;
  const left: string[] = [];
  try {
    mkdirSync(folder, { recursive: true });
    removeAbandoned(folder, now);
    const path = join(folder, freeName(target) + (password ? ".mrvb" : ".json"));
    noteOwnBackup(folder, owner, path);
    const mediaFolder = mediaFolderFor(path);
    const photos = new PhotoPacker(photoFolder, unfinished(mediaFolder), photoRoom);
    left.push(path, mediaFolder, photos.folder);

    let length = 0;
    writeDurably(path, (file) => {
      length = (password ? writeEnvelope : writePlain)(file, bitByBit(file, document(photos)), password);
      if (photos.count > 0) finish(photos.folder, mediaFolder);
      if (lacksPhotos()) noteOwnBackup(folder, owner, path, true);
    });
    syncFolder(folder);
    const sizeBytes = statSync(path).size;
    if (sizeBytes !== length) {
      throw new Refusal(`The backup file was incomplete (${sizeBytes} of ${length} bytes) and was discarded.`);
    }
    const mediaFiles = photos.count;
    return { path, folder, sizeBytes, madeAt, mediaFiles, mediaFolder: mediaFiles > 0 ? mediaFolder : null };
  } catch (error) {
    for (const path of left) discard(path);
    if (!(error as NodeJS.ErrnoException).syscall) throw error;
    throw new Refusal(`Could not write the backup to ${folder}: ${failureWords(error)}`);
  }
}

const BIT = 32 * 1024 * 1024;

/**
 * Has what was written so far put on the disk again and again. A gigabyte at the end would keep the sales waiting that go
 * on the disk meanwhile.
 */
function* bitByBit(file: number, document: Iterable<Buffer>): Generator<Buffer> {
  let waiting = 0;
  for (const piece of document) {
    yield piece;
    waiting += piece.length;
    if (waiting < BIT) continue;
    fdatasyncSync(file);
    waiting = 0;
  }
}

function writePlain(file: number, document: Iterable<Buffer>): number {
  let length = 0;
  for (const piece of document) {
    writeFileSync(file, piece);
    length += piece.length;
  }
  return length;
}

function discard(path: string): void {
  try {
    rmSync(path, { recursive: true, force: true });
  } catch {
    // The disk itself is gone.
  }
}

/**
 * The local time, with a number where that is taken, or will be: several PCs can begin in the same second. Plain and
 * protected files share the names of their photo folders.
 */
function freeName({ folder, owner, madeAt, isSafetyCopy, isBeforeRestore }: BackupTarget): string {
  const time = new Date(madeAt).toTimeString().slice(0, 8).replaceAll(":", "");
  const kind = isSafetyCopy ? SAFETY_COPY + (isBeforeRestore ? OF_RESTORE : "") : "";
  const name = `pos-backup-${localDay(madeAt)}-${time}${kind}`;
  const ofOthers = backupsOfOthers(folder, owner);
  const isTaken = (taken: string) =>
    [".json", ".mrvb", ".media"].some(
      (extension) => ofOthers.has(taken + extension) || existsSync(join(folder, taken + extension)),
    );
  let free = name;
  for (let number = 1; isTaken(free); number += 1) free = `${name}-${number}`;
  return free;
}

/** A power cut must not take back the name of a backup that was reported. Windows writes it down by itself. */
function syncFolder(folder: string): void {
  if (process.platform === "win32") return;
  const handle = openSync(folder, "r");
  try {
    fsyncSync(handle);
  } finally {
    closeSync(handle);
  }
}
