import { randomUUID } from "node:crypto";
import { closeSync, openSync, readdirSync } from "node:fs";
import { basename, join } from "node:path";
import { Refusal } from "../../../shared/refusal";
import type { FinishedBackup } from "../driveCopies";
import { encryptBackup, writeEnvelope } from "../envelope";
import { filePieces } from "../reading/filePieces";
import { documentPieces } from "../reading/readBackupFile";
import { soundPhoto } from "../writing/photos";
import { type CopyNotes, copiesFolder } from "./copiesFolder";
import { COPY_FORMAT, type CopiedPhoto, LARGEST_PHOTO } from "./copyFormat";
import type { DriveAccess } from "./driveAccount";
import { GoogleDrive } from "./googleDrive";
import { removeOldCopies } from "./removeOldCopies";

export interface UploadOrder extends FinishedBackup {
  access: DriveAccess;
  installation: string;
  keepCount: string | null;
  /** For what is needed on the way only. */
  workFolder: string;
}

/** Puts a copy of a backup into Google Drive; answers why older ones are still there. What fails leaves nothing there. */
export async function uploadCopy(order: UploadOrder): Promise<{ notRemoved?: string }> {
  const { path, mediaFolder, installation } = order;
  const drive = new GoogleDrive(order.access);
  const folder = await copiesFolder(drive);
  const posSnapshot = randomUUID();
  const uploaded: string[] = [];
  const upload = async (name: string, posBackupRole: CopyNotes["posBackupRole"], content: Iterable<Buffer>) => {
    const posPhotos = order.lostPhotos ? "lacking" : "all";
    const notes: CopyNotes = { posBackupRole, posSnapshot, posInstallation: installation, posPhotos };
    const id = await drive.create({ name, parents: [folder], appProperties: notes }, content);
    uploaded.unshift(id);
    return id;
  };

  let copy: string;
  try {
    const photos: CopiedPhoto[] = [];
    for (const name of mediaFolder ? readdirSync(mediaFolder) : []) {
      const { size, content } = photoOf(order, name);
      const encrypted = order.password !== "";
      const id = await upload(`pos-photo-${posSnapshot}-${name}${encrypted ? ".mrvb" : ""}`, "media", [content]);
      photos.push({ id, name, size, encrypted });
    }
    copy = await upload(basename(path), "manifest", photos.length > 0 ? wrapped(order, photos) : filePieces(path));
  } catch (error) {
    for (const id of uploaded) await drive.remove(id).catch(() => {});
    throw error;
  }
  // The copy stands, and the next one tries again.
  return removeOldCopies(drive, folder, copy, order).then(
    () => ({}),
    (error) => ({ notRemoved: (error as Error).message }),
  );
}

function photoOf({ mediaFolder, password }: UploadOrder, name: string): { size: number; content: Buffer } {
  const photo = soundPhoto(mediaFolder ?? "", name);
  const size = photo.length;
  if (size < 1 || size > LARGEST_PHOTO) throw new Refusal(`Invalid backup photo size: ${name}`);
  return { size, content: password ? Buffer.from(encryptBackup(photo.toString("base64"), password)) : photo };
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
