import { dirname, isAbsolute } from "node:path";
import type { BackupFolderInfo } from "../../shared/bridge/backupMethods";
import type { HostContext } from "../context";
import { resolveBackupFolder } from "./backupFolder";
import { runTask } from "./runTask";
import { isSilentFolder, silentFolder } from "./silentFolder";

/** The seconds after which a folder counts as silent for a screen that asks about it. */
const PATIENCE = 10;

/** What the Backup page says of the chosen folder, also when its drive doesn't answer. */
export async function folderInfo({ dataFolder }: HostContext, setting: string): Promise<BackupFolderInfo> {
  const folder = resolveBackupFolder(setting);
  try {
    return await runTask("folderInfo", { setting, folder, dataFolder }, undefined, PATIENCE);
  } catch (error) {
    if (!isSilentFolder(error)) throw error;
    const nothing = { writable: false, files: 0, sameDiskAsData: false };
    return { folder, isAbsolute: isAbsolute(setting), ...nothing, isSilent: true };
  }
}

/** Whether a file or folder is there. Refuses where nobody can tell: the programs that show it would only wait. */
export async function isThere(path: string): Promise<boolean> {
  const { [path]: size } = await runTask("sizes", { paths: [path] });
  if (size === undefined) throw silentFolder(dirname(path));
  return size !== null;
}
