import { closeSync, mkdirSync, openSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { Refusal } from "../../../shared/refusal";
import { wholePicture } from "../../database/media/media";
import { decryptBackup } from "../envelope";
import { type BackupSource, backupTexts, documentPieces } from "../reading/readBackupFile";
import { photosIn } from "../writing/photos";
import { copiesFolder, inFolder, isAnothers, says } from "./copiesFolder";
import { COPY_FORMAT, type CopiedPhoto, copiedPhotos, LARGEST_PHOTO } from "./copyFormat";
import type { DriveAccess } from "./driveAccount";
import { type DriveFile, GoogleDrive } from "./googleDrive";

interface FetchOrder {
  access: DriveAccess;
  installation: string;
  password: string;
  /** Where the shop's photos lie. */
  shopPhotos: string;
  /** Takes the copy, and its photos in a folder beside it. */
  workFolder: string;
}

export type FetchedCopy =
  { ok: true; filename: string; source: BackupSource } | { ok: false; code: "no_backups" | "password_required" };

const MOST_PHOTOS = 10 * 1024 ** 3;
/** The longest reference to a photo, which can stand where two pieces of a text meet. */
const REFERENCE_LENGTH = 100;

/** Brings the latest copy from Google Drive to this PC. */
export async function fetchCopy({
  access,
  installation,
  password,
  shopPhotos,
  workFolder,
}: FetchOrder): Promise<FetchedCopy> {
  const drive = new GoogleDrive(access);
  const latest = await latestCopy(drive, installation);
  if (!latest) return { ok: false, code: "no_backups" };
  const isProtected = latest.name.endsWith(".mrvb");
  if (isProtected && !password) return { ok: false, code: "password_required" };

  const path = join(workFolder, isProtected ? "copy.mrvb" : "copy.json");
  const file = openSync(path, "wx", 0o600);
  try {
    for await (const bytes of drive.read(latest.id)) writeFileSync(file, bytes);
  } finally {
    closeSync(file);
  }
  const source = { path, password, photoFolder: join(workFolder, "photos") };
  mkdirSync(source.photoFolder);
  for (const photo of photosOf(source)) {
    const bytes = wholePicture(shopPhotos, photo.name) ?? (await fetchPhoto(drive, photo, password));
    writeFileSync(join(source.photoFolder, photo.name), bytes);
  }
  return { ok: true, filename: latest.name, source };
}

/** Where this PC has copies of its own there, another shop's newer one is not taken for the latest. */
async function latestCopy(drive: GoogleDrive, installation: string): Promise<DriveFile | undefined> {
  const isCopy = `(${says("posBackupRole", "manifest")} or (name contains 'pos-backup-' and not ${says("posBackupRole", "media")}))`;
  const copies = await drive.find(`${inFolder(await copiesFolder(drive))} and ${isCopy}`, "modifiedTime desc");
  const hasOwn = copies.some(({ appProperties }) => appProperties.posInstallation === installation);
  return copies.find((copy) => !hasOwn || !isAnothers(copy, installation));
}

/** The photos that lie beside the copy, which must be exactly those that it needs. */
function photosOf(source: BackupSource): CopiedPhoto[] {
  const about: Record<string, unknown> = {};
  const needed = new Set<string>();
  const texts = backupTexts(documentPieces(source), (name, value) => {
    about[name] = value;
  });
  for (const [, text] of texts) {
    let end = Buffer.alloc(0);
    for (const piece of text) {
      const bytes = Buffer.concat([end, piece]);
      for (const name of photosIn(bytes)) needed.add(name);
      end = bytes.subarray(-REFERENCE_LENGTH);
    }
  }
  if (about.format !== COPY_FORMAT) {
    if (needed.size === 0) return [];
    throw new Refusal(
      "This older cloud backup does not include its external photos. Restore the local backup with its .media folder.",
    );
  }
  const photos = copiedPhotos.safeParse(about.files).data;
  if (!photos) throw new Refusal("Invalid cloud backup photo manifest.");
  const names = new Set(photos.map(({ name }) => name));
  const size = photos.reduce((sum, photo) => sum + photo.size, 0);
  const isWhole =
    names.size === photos.length && names.size === needed.size && [...needed].every((name) => names.has(name));
  if (isWhole && size <= MOST_PHOTOS) return photos;
  throw new Refusal("Cloud backup photos are incomplete or too large.");
}

/** Whether it is the right one is seen when the backup is opened. */
async function fetchPhoto(drive: GoogleDrive, { id, encrypted }: CopiedPhoto, password: string): Promise<Buffer> {
  if (encrypted && !password) throw new Refusal("A password is required for backup photos.");
  const limit = encrypted ? 2 * LARGEST_PHOTO + 4_096 : LARGEST_PHOTO;
  const parts: Buffer[] = [];
  let size = 0;
  for await (const part of drive.read(id)) {
    parts.push(part);
    size += part.length;
    if (size > limit) throw new Refusal("Cloud backup photo exceeds its size limit.");
  }
  const content = Buffer.concat(parts);
  return encrypted ? Buffer.from(decryptBackup(content.toString(), password), "base64") : content;
}
