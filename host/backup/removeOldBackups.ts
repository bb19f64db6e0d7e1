import { readdirSync, rmSync, statSync } from "node:fs";
import { basename, join, resolve } from "node:path";
import { backupKeepCount } from "../../shared/backup/backupCalendar";
import { MOST_SAFETY_COPIES, staysAfterRestore } from "../../shared/backup/backupHistory";
import { isSameShop, type ShopSigns } from "../../shared/backup/sameShop";
import { isBackupName, isBeforeRestore, isSafetyName, mediaFolderFor, newestFirst, timeOf } from "./backupFolder";
import { backupsOfOthers, ownBackups, photoLacks } from "./backupOwners";
import { readShopSigns } from "./reading/readShopSigns";

export interface KeptBackups {
  keepCount: unknown;
  /** Whose backups count; those of others stay. */
  owner: string;
  /** Of which shop those are that nobody has noted, and the password that its own open with. */
  shop?: ShopSigns;
  ownPassword?: string;
  /** Files that are being restored or copied stay too. */
  inUse?: readonly string[];
  /** Names that an earlier version has given: of safety copies, and of those among them that lack photos. */
  safetyCopies?: readonly string[];
  withoutPhotos?: readonly string[];
}

/**
 * Removes the oldest backups of a folder with their photos: safety copies for a safety copy, others for any other. Whatever
 * the clock says, the one that was just written, at `now`, is the newest. The last that still has all photos stays, for they
 * are nowhere else.
 */
export function removeOldBackups(folder: string, written: string, now: number, kept: KeptBackups): void {
  const { keepCount, owner, inUse = [], safetyCopies = [], withoutPhotos = [] } = kept;
  const newest = basename(written);
  const ofOthers = backupsOfOthers(folder, owner);
  const earlier = readdirSync(folder)
    .filter((name) => isBackupName(name) && !ofOthers.has(name) && name !== newest)
    .map((name) => ({ name, modifiedAt: timeOf(name, statSync(join(folder, name)).mtime).toISOString() }))
    .sort(newestFirst(now));
  const backups = [{ name: newest, modifiedAt: new Date(now).toISOString() }, ...earlier];

  const isSafetyCopy = (name: string) => isSafetyName(name) || safetyCopies.includes(name);
  const takesPlace = ({ name, modifiedAt }: (typeof backups)[number]) =>
    isSafetyCopy(name) === isSafetyCopy(newest) && !(isBeforeRestore(name) && staysAfterRestore(modifiedAt, now));
  const places = isSafetyCopy(newest) ? MOST_SAFETY_COPIES : backupKeepCount(keepCount);
  if (backups.filter(takesPlace).length <= places) return;

  const noted = ownBackups(folder, owner);
  const own = backups.filter(({ name }) => noted.has(name) || isOfShop(join(folder, name), kept));
  const lacksPhotos = photoLacks(folder);
  const lastWhole = own.find(({ name }) => !lacksPhotos(name) && !withoutPhotos.includes(name));
  const used = inUse.map((path) => resolve(path));
  for (const backup of own.filter(takesPlace).slice(places)) {
    const file = join(folder, backup.name);
    if (backup === lastWhole || used.includes(resolve(file))) continue;
    rmSync(file, { force: true });
    rmSync(mediaFolderFor(file), { recursive: true, force: true });
  }
}

/** Whether a backup that somebody has put there by hand is one of this shop. What this PC can't open is nobody's to remove. */
function isOfShop(path: string, { shop = {}, ownPassword = "" }: KeptBackups): boolean {
  try {
    return isSameShop(readShopSigns(path, ownPassword), shop);
  } catch {
    return false;
  }
}
