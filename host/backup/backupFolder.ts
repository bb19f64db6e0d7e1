import { accessSync, constants, mkdirSync, readdirSync, rmSync, statSync } from "node:fs";
import { readdir, stat } from "node:fs/promises";
import { homedir } from "node:os";
import { dirname, isAbsolute, join, resolve } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { backupKeepCount } from "../../shared/backup/backupCalendar";
import { DEFAULT_BACKUP_PATH } from "../../shared/backup/defaultBackupPath";
import type { BackupFileEntry, BackupFolderInfo } from "../../shared/bridge/backupMethods";
import { documentsFolder } from "../desktop/documentsFolder";
import { backupsOfOthers } from "./backupOwners";

/** Whatever has such a name counts as a backup, also when somebody has put it there by hand. */
const BACKUP_NAME = /^pos-backup-.*\.(?:json|mrvb)$/s;

export const isBackupName = (name: string): boolean => BACKUP_NAME.test(name);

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

interface Kept {
  keepCount: unknown;
  /** Whose backups count; those of others stay. */
  owner: string;
  /** The one that is being restored stays too. */
  restored?: string;
}

/**
 * Removes the oldest backups of a folder with their photos. Whatever the clock says, the one that was just written is the
 * newest.
 */
export function removeOldBackups(folder: string, written: string, { keepCount, owner, restored }: Kept): void {
  const ofOthers = backupsOfOthers(folder, owner);
  const others = readdirSync(folder)
    .filter((name) => isBackupName(name) && !ofOthers.has(name))
    .map((name) => join(folder, name))
    .filter((file) => file !== written)
    .map((file) => ({ file, time: statSync(file).mtimeMs }))
    .sort((a, b) => b.time - a.time);
  for (const { file } of others.slice(backupKeepCount(keepCount) - 1)) {
    if (restored && resolve(restored) === resolve(file)) continue;
    rmSync(file, { force: true });
    rmSync(mediaFolderFor(file), { recursive: true, force: true });
  }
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
export async function findBackups(otherFolders: readonly string[] = []): Promise<BackupFileEntry[]> {
  const drives = process.platform === "win32" ? "CDEFGHIJKLMNOPQRSTUVWXYZ" : "";
  const folders = [
    ...Array.from(drives, (letter) => `${letter}:\\KavroPOS\\Backups`),
    resolveBackupFolder(""),
    ...otherFolders.filter((folder) => isAbsolute(folder)),
  ];
  const searches = [...new Set(folders.map((folder) => resolve(folder)))].map((folder) =>
    Promise.race([listBackups(folder), pause(LONGEST_WAIT, [], { ref: false })]),
  );
  return (await Promise.all(searches)).flat().sort(newestFirst).slice(0, LONGEST_LIST);
}

export const newestFirst = (a: BackupFileEntry, b: BackupFileEntry) => b.modifiedAt.localeCompare(a.modifiedAt);

/** The backups of a folder, the newest first; none when it can't be read. */
export async function listBackups(folder: string): Promise<BackupFileEntry[]> {
  const names = await readdir(folder).catch(() => []);
  const entries = names.filter(isBackupName).map(async (name): Promise<BackupFileEntry[]> => {
    const path = join(folder, name);
    const found = await stat(path).catch(() => undefined);
    if (!found?.isFile()) return [];
    const modifiedAt = found.mtime.toISOString();
    return [{ path, name, folder, sizeBytes: found.size, modifiedAt, encrypted: name.endsWith(".mrvb") }];
  });
  return (await Promise.all(entries)).flat().sort(newestFirst);
}
