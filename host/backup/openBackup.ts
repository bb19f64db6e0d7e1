import { randomUUID } from "node:crypto";
import { statSync } from "node:fs";
import type { ReadBackup } from "../../shared/bridge/backupMethods";
import { Refusal } from "../../shared/refusal";
import type { HostContext } from "../context";
import { mediaFolderFor } from "./backupFolder";
import type { BackupSource } from "./reading/readBackupFile";
import { runTask } from "./runTask";

interface OpenedBackup extends BackupSource {
  id: string;
  /** How long the histories are that are still in the file. */
  leftBytes: number;
  /** Changes with the file. */
  state: string;
}

/** The one that was read last: its long histories are still in the file, and no other backup may push it out. */
let opened: OpenedBackup | undefined;

export const openedBackup = (): OpenedBackup | undefined => opened;

export function forgetOpenedBackup(): void {
  opened = undefined;
}

/** Reads a backup file. Its photos lie beside it, unless they were brought to another folder. */
export async function openBackup(
  { dataFolder, log }: HostContext,
  path: string,
  password: string,
  photoFolder = mediaFolderFor(path),
): Promise<ReadBackup> {
  try {
    const source = { path, password, photoFolder, id: randomUUID() };
    const state = stateOf(path);
    const { content, leftBytes } = await runTask("read", { ...source, dataFolder });
    opened = { ...source, state, leftBytes };
    return { ok: true, content };
  } catch (error) {
    if (error instanceof Error && error.name === "EnvelopeClosed") {
      return { ok: false, code: "invalid_password", message: error.message };
    }
    log.error("A backup file could not be read.", error);
    return { ok: false, code: "read_failed", message: (error as Error).message };
  }
}

/** The file in which the histories lie that a text stands for; refuses when it isn't the same any more. */
export function backupWithHistories(id: string): OpenedBackup {
  if (opened?.id === id && opened.state === stateOf(opened.path)) return opened;
  throw new Refusal("The backup file was changed or removed since it was opened. Open it again; nothing was restored.");
}

function stateOf(path: string): string {
  const found = statSync(path, { throwIfNoEntry: false });
  return `${found?.size} ${found?.mtimeMs}`;
}
