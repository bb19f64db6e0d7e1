import { createHash } from "node:crypto";
import { closeSync, existsSync, openSync, readdirSync } from "node:fs";
import { hostname } from "node:os";
import { basename, join } from "node:path";
import { Refusal } from "../../../shared/refusal";
import { mediaFolderFor } from "../backupFolder";
import { encryptBackup, writeEnvelope } from "../envelope";
import { filePieces } from "../reading/filePieces";
import { documentPieces } from "../reading/readBackupFile";
import { soundPhoto } from "../writing/photos";
import { type CopyNotes, copiesFolder, inFolder, says } from "./copiesFolder";
import { COPY_FORMAT, type CopiedPhoto, LARGEST_PHOTO } from "./copyFormat";
import type { DriveAccess } from "./driveAccount";
import { type DriveFile, GoogleDrive } from "./googleDrive";
import { LINE_BROKEN } from "./patiently";
import { removeOldCopies } from "./removeOldCopies";

export interface UploadOrder {
  /** A backup that lies complete on this PC. */
  path: string;
  /** Empty for a plain backup, and where nobody knows it any more. */
  password: string;
  lostPhotos?: number;
  /** Earlier backups whose copies were cut off and are not tried again. */
  givenUp: readonly string[];
  access: DriveAccess;
  installation: string;
  shopName: string;
  /** Its business date. */
  lastBill: string;
  keepCount: string | null;
  /** For what is needed on the way only. */
  workFolder: string;
}

/**
 * Puts a copy of a backup into Google Drive; answers why older ones are still there. After a broken line the next try goes on
 * with the photos that have arrived. What fails otherwise leaves nothing there.
 */
export async function uploadCopy(order: UploadOrder): Promise<{ notRemoved?: string }> {
  const { path, password, installation } = order;
  const photoNames = photosBeside(path);
  if (photoNames.length > 0 && path.endsWith(".mrvb") && !password) {
    throw new Refusal("The backup password is missing, so nothing was uploaded.");
  }
  const drive = new GoogleDrive(order.access);
  const folder = await copiesFolder(drive);
  await removeGivenUp(drive, folder, order);

  const notes = {
    posSnapshot: snapshotOf(order, path),
    posInstallation: installation,
    posPhotos: order.lostPhotos ? "lacking" : "all",
    posShop: beginningOf(order.shopName),
    posPc: beginningOf(hostname()),
    posLastBill: order.lastBill,
  } as const;
  const there = await drive.find(`${inFolder(folder)} and ${says("posSnapshot", notes.posSnapshot)}`);
  const upload = async (name: string, posBackupRole: CopyNotes["posBackupRole"], content: () => Iterable<Buffer>) => {
    const arrived = there.find((file) => file.name === name);
    if (arrived) return arrived.id;
    const appProperties: CopyNotes = { ...notes, posBackupRole };
    const id = await drive.create({ name, parents: [folder], appProperties }, content());
    there.unshift({ id, name, createdTime: "", appProperties });
    return id;
  };

  let copy: string;
  try {
    const photos: CopiedPhoto[] = [];
    for (const name of photoNames) {
      const { size, content } = photoOf(order, name);
      const encrypted = password !== "";
      const id = await upload(`pos-photo-${notes.posSnapshot}-${name}${encrypted ? ".mrvb" : ""}`, "media", content);
      photos.push({ id, name, size, encrypted });
    }
    const backup = () => (photos.length > 0 ? wrapped(order, photos) : filePieces(path));
    copy = await upload(basename(path), "manifest", backup);
  } catch (error) {
    const isLineBroken = error instanceof Refusal && error.code === LINE_BROKEN;
    if (!isLineBroken) await removeAll(drive, there).catch(() => {});
    throw error;
  }
  // The copy stands, and the next one tries again.
  return removeOldCopies(drive, folder, copy, order).then(
    () => ({}),
    (error) => ({ notRemoved: (error as Error).message }),
  );
}

/** Google takes a note with its name up to 124 bytes, and an Urdu letter has two. */
const LONGEST_NAME = 100;

const beginningOf = (name: string): string =>
  new TextDecoder().decode(Buffer.from(name.trim()).subarray(0, LONGEST_NAME), { stream: true });

/** A name for all files of a backup's copy, which is the same at each try. */
const snapshotOf = ({ installation }: UploadOrder, path: string): string =>
  createHash("sha256").update(`${installation}\n${path}`).digest("hex").slice(0, 32);

/** Else the photos of each copy that was cut off would take up room for good. */
async function removeGivenUp(drive: GoogleDrive, folder: string, order: UploadOrder): Promise<void> {
  for (const path of order.givenUp) {
    const files = await drive.find(`${inFolder(folder)} and ${says("posSnapshot", snapshotOf(order, path))}`);
    // The copy can be whole all the same: only the answer was lost.
    if (!files.some(({ appProperties }) => appProperties.posBackupRole === "manifest")) await removeAll(drive, files);
  }
}

async function removeAll(drive: GoogleDrive, files: readonly DriveFile[]): Promise<void> {
  for (const { id } of files) await drive.remove(id);
}

/** The photos that the document only names. */
function photosBeside(path: string): string[] {
  const folder = mediaFolderFor(path);
  return existsSync(folder) ? readdirSync(folder) : [];
}

/** Its content is worked out only when it is needed: to encrypt it takes time. */
function photoOf({ path, password }: UploadOrder, name: string): { size: number; content: () => Buffer[] } {
  const photo = soundPhoto(mediaFolderFor(path), name);
  const size = photo.length;
  if (size < 1 || size > LARGEST_PHOTO) throw new Refusal(`Invalid backup photo size: ${name}`);
  return { size, content: () => [password ? Buffer.from(encryptBackup(photo.toString("base64"), password)) : photo] };
}

/** The backup together with the list of its photos, protected as the backup is. */
function wrapped(order: UploadOrder, photos: CopiedPhoto[]): Iterable<Buffer> {
  if (!order.password) return wrapping(order, photos);
  const file = join(order.workFolder, "copy");
  const handle = openSync(file, "wx", 0o600);
  try {
    writeEnvelope(handle, wrapping(order, photos), order.password);
  } finally {
    closeSync(handle);
  }
  return filePieces(file);
}

function* wrapping({ path, password }: UploadOrder, photos: CopiedPhoto[]): Generator<Buffer> {
  yield Buffer.from(`{"format":"${COPY_FORMAT}","payload":"`);
  for (const piece of documentPieces({ path, password, photoFolder: "" })) yield insideText(piece);
  yield Buffer.from(`","files":${JSON.stringify(photos)}}`);
}

/** As it is written inside a JSON text. One letter a byte, since a piece can end in the middle of a letter. */
const insideText = (piece: Buffer): Buffer =>
  Buffer.from(JSON.stringify(piece.toString("latin1")).slice(1, -1), "latin1");
