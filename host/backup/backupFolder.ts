import { accessSync, constants, mkdirSync, readdirSync, rmSync, statSync } from "node:fs";
import { readdir, stat } from "node:fs/promises";
import { homedir } from "node:os";
import { dirname, isAbsolute, join, resolve } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { DEFAULT_BACKUP_PATH } from "../../shared/backup/defaultBackupPath";
import type { BackupFileEntry, BackupFolderInfo } from "../../shared/bridge/backupMethods";
import { documentsFolder } from "../desktop/documentsFolder";

/** Whatever has such a name counts as a backup, also when somebody has put it there by hand. */
const BACKUP_NAME = /^pos-backup-.*\.(?:json|mrvb)$/s;

export const isBackupName = (name: string): boolean => BACKUP_NAME.test(name);

/** Stands behind the time in the name of a backup that was only made before a risky change. */
export const SAFETY_COPY = "-safety";
/** Stands behind that where the change was a restore. */
export const OF_RESTORE = "-restore";
const NAMED_TIME = /^pos-backup-(\d{4})-(\d\d)-(\d\d)-(\d\d)(\d\d)(\d\d)?(?!\d)/;

const behindTime = (name: string): string => name.slice(NAMED_TIME.exec(name)?.[0].length);
export const isSafetyName = (name: string): boolean => behindTime(name).startsWith(SAFETY_COPY);
export const isBeforeRestore = (name: string): boolean => behindTime(name).startsWith(SAFETY_COPY + OF_RESTORE);

/** When a backup was made: as its name says, since a file that is copied gets another time. */
export function timeOf(name: string, fileTime: Date): Date {
  const [year = 0, month = 0, day = 0, ...clock] = (NAMED_TIME.exec(name) ?? [])
    .slice(1)
    .map((part) => Number(part ?? 0));
  const [hour = 0, minute = 0, second = 0] = clock;
  const named = new Date(year, month - 1, day, hour, minute, second);
  // Somebody can have typed any figures.
  const isTime = year > 0 && named.getMonth() === month - 1 && named.getDate() === day && named.getHours() === hour;
  return isTime ? named : fileTime;
}

/** The folder of the photos that lie beside a backup file. */
export const mediaFolderFor = (file: string): string => `${file.replace(/\.(?:json|mrvb)$/, "")}.media`;

/** The folder that the setting stands for. The drive that the setup proposes is there on Windows alone. */
export function resolveBackupFolder(setting: string): string {
  const isOfWindows = /^[A-Za-z]:[\\/]/.test(setting) && !isAbsolute(setting);
  if (!setting || setting === DEFAULT_BACKUP_PATH || isOfWindows) return join(documentsFolder(), "Merivo", "Backups");
  return isAbsolute(setting) ? setting : join(homedir(), setting);
}

export function backupInfo(setting: string, dataFolder: string): BackupFolderInfo {
  const folder = resolveBackupFolder(setting);
  return {
    folder,
    isAbsolute: isAbsolute(setting),
    writable: isWritable(folder),
    files: backupNames(folder).length,
    sameDiskAsData: diskOf(folder) === diskOf(dataFolder),
  };
}

/** Makes the folder when it isn't there yet. */
function isWritable(folder: string): boolean {
  try {
    mkdirSync(folder, { recursive: true });
    accessSync(folder, constants.W_OK);
    return true;
  } catch {
    return false;
  }
}

function backupNames(folder: string): string[] {
  try {
    return readdirSync(folder).filter(isBackupName);
  } catch {
    return [];
  }
}

/** The disk of a path, or of the nearest folder above it that is there. */
function diskOf(path: string): number | undefined {
  try {
    return statSync(path).dev;
  } catch {
    return dirname(path) === path ? undefined : diskOf(dirname(path));
  }
}

/** A disk that is asleep starts within this time. */
const LONGEST_START = 5_000;

/** The size of each file, null where there is none. What doesn't answer is left out. */
export async function sizesOf(paths: readonly string[]): Promise<Record<string, number | null>> {
  const sizes: Record<string, number | null> = {};
  const looks = paths.map(async (path) => {
    sizes[path] = await stat(path).then(
      ({ size }) => size,
      () => null,
    );
  });
  await Promise.race([Promise.all(looks), pause(LONGEST_START, undefined, { ref: false })]);
  return sizes;
}

const ABANDONED_AFTER = 10 * 60_000;

/** Removes what backups have left that were ended in the middle. One that another PC is writing is never that old. */
export function removeAbandoned(folder: string, now: number): void {
  for (const name of readdirSync(folder)) {
    const path = join(folder, name);
    if (!/^pos-backup-.*\.tmp$/s.test(name) || now - statSync(path).mtimeMs < ABANDONED_AFTER) continue;
    rmSync(path, { recursive: true, force: true });
  }
}

const LONGEST_LIST = 20;
/** A drive that is asleep or on the network must not keep the others from being shown. */
const LONGEST_WAIT = 1_500;

/** The newest backups on this PC: those of the default folder, of `KavroPOS\Backups` on each drive and of other folders. */
export async function findBackups(now: number, otherFolders: readonly string[] = []): Promise<BackupFileEntry[]> {
  const drives = process.platform === "win32" ? "CDEFGHIJKLMNOPQRSTUVWXYZ" : "";
  const folders = [
    ...Array.from(drives, (letter) => `${letter}:\\KavroPOS\\Backups`),
    resolveBackupFolder(""),
    ...otherFolders.filter((folder) => isAbsolute(folder)),
  ];
  const searches = [...new Set(folders.map((folder) => resolve(folder)))].map((folder) =>
    Promise.race([listBackups(now, folder), pause(LONGEST_WAIT, [], { ref: false })]),
  );
  return (await Promise.all(searches)).flat().sort(newestFirst(now)).slice(0, LONGEST_LIST);
}

type Dated = Pick<BackupFileEntry, "name" | "modifiedAt">;

/**
 * Names have the hour of the PC that made the backup. On a new one, whose time zone nobody has set yet, the last night's
 * would be still to come: from Pakistan to the zones where Windows begins it is this far.
 */
const ZONES_DIFFER = 15 * 60 * 60_000;

/** Those still to come were made while a clock was ahead: they stand behind all others, the latest of them first. */
export function newestFirst(now: number): (one: Dated, other: Dated) => number {
  const isToCome = ({ modifiedAt }: Dated) => Number(Date.parse(modifiedAt) > now + ZONES_DIFFER);
  const ofSecond = ({ name }: Dated) => Number(/-(\d+)\.[a-z]+$/.exec(behindTime(name))?.[1] ?? 0);
  return (one, other) =>
    isToCome(one) - isToCome(other) ||
    other.modifiedAt.localeCompare(one.modifiedAt) ||
    ofSecond(other) - ofSecond(one);
}

/** The backups of a folder, the newest first; none when it can't be read. */
export async function listBackups(now: number, folder: string): Promise<BackupFileEntry[]> {
  const names = await readdir(folder).catch(() => []);
  const entries = names.filter(isBackupName).map(async (name): Promise<BackupFileEntry[]> => {
    const path = join(folder, name);
    const found = await stat(path).catch(() => undefined);
    if (!found?.isFile()) return [];
    const modifiedAt = timeOf(name, found.mtime).toISOString();
    return [{ path, name, folder, sizeBytes: found.size, modifiedAt, encrypted: name.endsWith(".mrvb") }];
  });
  return (await Promise.all(entries)).flat().sort(newestFirst(now));
}
