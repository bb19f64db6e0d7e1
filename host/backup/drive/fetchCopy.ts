import { closeSync, mkdirSync, openSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { DriveCopy, DriveDownload } from "../../../shared/bridge/backupMethods";
import { Refusal } from "../../../shared/refusal";
import { wholePicture } from "../../database/media/media";
import { timeOf } from "../backupFolder";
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
  /** The id of the wanted copy; without one it is the latest of this PC. */
  chosen?: string;
  password: string;
  /** Where the shop's photos lie. */
  shopPhotos: string;
  /** Takes the copy, and its photos in a folder beside it. */
  workFolder: string;
}

export type FetchedCopy =
  | { ok: true; filename: string; source: BackupSource }
  | { ok: false; code: "no_backups" | "password_required" }
  | Extract<DriveDownload, { code: "several_pcs" }>;

const MOST_PHOTOS = 10 * 1024 ** 3;
/** The longest reference to a photo, which can stand where two pieces of a text meet. */
const REFERENCE_LENGTH = 100;

/** Brings a copy from Google Drive to this PC. */
export async function fetchCopy(order: FetchOrder): Promise<FetchedCopy> {
  const { access, password, shopPhotos, workFolder } = order;
  const drive = new GoogleDrive(access);
  const [latest, ...others] = await copiesInQuestion(drive, order);
  if (!latest) return { ok: false, code: "no_backups" };
  if (others.length > 0) return { ok: false, code: "several_pcs", copies: offered([latest, ...others]) };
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

/**
 * The copy that was chosen, else the latest of this PC. One that has none there is new or was lost: nobody but its owner knows
 * which of the other PCs was hers, so the latest of each is in question.
 */
async function copiesInQuestion(drive: GoogleDrive, { installation, chosen }: FetchOrder): Promise<DriveFile[]> {
  const isCopy = `(${says("posBackupRole", "manifest")} or (name contains 'pos-backup-' and not ${says("posBackupRole", "media")}))`;
  const copies = await drive.find(`${inFolder(await copiesFolder(drive))} and ${isCopy}`, "modifiedTime desc");
  if (chosen) return copies.filter(({ id }) => id === chosen);
  const hasOwn = copies.some(({ appProperties }) => appProperties.posInstallation === installation);
  if (hasOwn) return copies.filter((copy) => !isAnothers(copy, installation)).slice(0, 1);
  const makers = copies.map(({ appProperties }) => appProperties.posInstallation);
  return copies.filter((_, place) => makers.indexOf(makers[place]) === place);
}

/** First the one that has sold last: a PC whose shop went on at another one can still send its copies each night. */
const offered = (copies: readonly DriveFile[]): DriveCopy[] =>
  copies
    .map(({ id, name, createdTime, appProperties }) => ({
      id,
      madeAt: timeOf(name, new Date(createdTime)).toISOString(),
      shopName: appProperties.posShop ?? "",
      pcName: appProperties.posPc ?? "",
      lastBill: appProperties.posLastBill ?? "",
    }))
    .sort((a, b) => b.lastBill.localeCompare(a.lastBill));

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
