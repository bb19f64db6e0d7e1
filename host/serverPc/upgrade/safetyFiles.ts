import { randomInt, randomUUID } from "node:crypto";
import { mkdirSync, rmSync } from "node:fs";
import { basename, join } from "node:path";
import { localDay } from "../../../shared/day/businessDay";
import { Refusal } from "../../../shared/refusal";
import { mediaFolderFor } from "../../backup/backupFolder";
import { isThere } from "../../backup/folderLooks";
import { runBackup } from "../../backup/runBackup";
import { runTask } from "../../backup/runTask";
import type { HostContext } from "../../context";
import { writeDurableFile } from "../../database/media/durableFile";
import { faultReason } from "../../faultReason";
import { askPanel } from "../../shopServer/program/askProgram";

/** No letter that could be read as another one. */
const LETTERS = "ABCDEFGHJKMNPQRSTUVWXYZ23456789";

/**
 * Saves the shop as it is before its upgrade: an encrypted backup with its photos, its key, and the database file itself.
 * Both copies are read once, so that nobody relies on a broken one. Answers where the backup lies.
 */
export async function writeSafetyFiles(context: HostContext, folder: string): Promise<string> {
  const { dataFolder, database } = context;
  // Refuses one that doesn't answer.
  await isThere(folder);
  // The key and the database file lie there as they are.
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  try {
    const password = newKey();
    const options = { folder, encrypt: true, password, keepCount: "", isSafetyCopy: true };
    const written = await runBackup(context, options);
    if (!written.ok) throw new Refusal(written.error);
    const { path } = written;
    writeDurableFile(join(folder, "RECOVERY-KEY.txt"), Buffer.from(keyText(basename(path), password)));
    await runTask("read", { path, password, photoFolder: mediaFolderFor(path), id: randomUUID(), dataFolder });

    const copy = join(folder, "pos-before-upgrade.db");
    await database.backup(copy);
    await askPanel(context, "moving", { op: "checkFile", file: copy });
    return path;
  } catch (error) {
    removeUnfinished(folder);
    const reason = faultReason(error);
    throw reason ? new Refusal(`The safety backup could not be written, because ${reason}`) : error;
  }
}

/** Each upgrade has a folder of its own. */
export function safetyFolder({ clock }: HostContext, chosen: string): string {
  const time = new Date(clock()).toTimeString().slice(0, 8).replaceAll(":", "");
  return join(chosen, `kavro-upgrade-${localDay(clock())}-${time}`);
}

/** Half of the safety files would pass for a backup. */
export function removeUnfinished(folder: string | undefined): void {
  if (folder) rmSync(folder, { recursive: true, force: true });
}

const newGroup = () => Array.from({ length: 5 }, () => LETTERS[randomInt(LETTERS.length)]).join("");
/** 120 bits, in groups that can be read out and typed. */
const newKey = () => Array.from({ length: 5 }, newGroup).join("-");

const keyText = (file: string, key: string) =>
  [
    "Kavro POS: recovery key",
    "",
    `This key opens the backup ${file}, which was made before this PC became the shop server:`,
    "",
    `    ${key}`,
    "",
    "Move this file to a USB drive or another safe place, away from the backup. Without the key nobody can open the backup.",
    "To go back to it: on a PC with a new Kavro POS choose to restore a backup, open that file, and type the key as its password.",
    "",
  ].join("\r\n");
