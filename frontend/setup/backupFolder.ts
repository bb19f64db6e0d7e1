const SEPARATORS_AT_END = /[\\/]+$/;

/** Where the backups go when a person has chosen a folder: always a folder of their own inside of it. */
export function backupFolderFor(chosen: string): string {
  const folder = chosen.trim().replace(SEPARATORS_AT_END, "");
  if (/(?:^|[\\/])KavroPOS[\\/]Backups$/i.test(folder)) return folder;
  const separator = folder.includes("\\") || !chosen.startsWith("/") ? "\\" : "/";
  const added = /(?:^|[\\/])KavroPOS$/i.test(folder) ? ["Backups"] : ["KavroPOS", "Backups"];
  return [folder, ...added].join(separator);
}

/** The stored backup folder for a typed one; nothing when it is no full path, since nobody could tell where it lies. */
export function storedBackupFolder(typed: string): string | undefined {
  const folder = typed.trim();
  if (!/^(?:[A-Za-z]:[\\/]|\\\\|\/)/.test(folder)) return undefined;
  // A drive without its separator would mean the folder that is current on it.
  const isDrive = /^[A-Za-z]:[\\/]+$/.test(folder);
  return isDrive ? folder.slice(0, 3) : folder.replace(SEPARATORS_AT_END, "");
}
