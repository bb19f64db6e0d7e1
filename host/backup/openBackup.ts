import { randomUUID } from "node:crypto";
import type { ReadBackup } from "../../shared/bridge/backupMethods";
import { Refusal } from "../../shared/refusal";
import type { HostContext } from "../context";
import { mediaFolderFor } from "./backupFolder";
import { isIncomplete } from "./reading/incomplete";
import { BACKUP_CHANGED, type BackupSource } from "./reading/readBackupFile";
import { runTask } from "./runTask";
import { isSilentFolder } from "./silentFolder";

interface OpenedBackup extends BackupSource {
  id: string;
  /** How long the histories are that are still in the file. */
  leftBytes: number;
  /** Changes with the file. */
  state: string;
  openedAt: number;
}

/** The one that was read last: its long histories are still in the file. */
let opened: OpenedBackup | undefined;

export const openedBackup = (): OpenedBackup | undefined => opened;

export function forgetOpenedBackup(): void {
  opened = undefined;
}

/** Nobody thinks about a restore for longer. */
const LONGEST_THOUGHT = 24 * 60 * 60_000;

/** The file that may be restored yet, if there is one: no other backup may push it out. */
export const backupsToRestore = (now: number): string[] =>
  opened && now - opened.openedAt < LONGEST_THOUGHT ? [opened.path] : [];

/** Reads a backup file. Its photos lie beside it, unless they were brought to another folder. */
export async function openBackup(
  { clock, dataFolder, log }: HostContext,
  path: string,
  password: string,
  photoFolder = mediaFolderFor(path),
): Promise<ReadBackup> {
  try {
    const source = { path, password, photoFolder, id: randomUUID() };
    const { content, leftBytes, state } = await runTask("read", { ...source, dataFolder });
    opened = { ...source, state, leftBytes, openedAt: clock() };
    return { ok: true, content };
  } catch (error) {
    if (error instanceof Error && error.name === "EnvelopeClosed") {
      return { ok: false, code: "invalid_password", message: error.message };
    }
    log.error("A backup file could not be read.", error);
    const code = isSilentFolder(error) ? "no_answer" : isIncomplete(error) ? "incomplete" : "read_failed";
    return { ok: false, code, message: (error as Error).message };
  }
}

/** The file in which the histories lie that a text stands for. */
export function backupWithHistories(id: string): OpenedBackup {
  if (opened?.id === id) return opened;
  throw new Refusal(BACKUP_CHANGED);
}
