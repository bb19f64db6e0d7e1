import { basename } from "node:path";
import {
  type BackupHistoryRecord,
  backupRecord,
  isSafetyCopy as isSafetyCopyRecord,
} from "../../shared/backup/backupHistory";
import { SHOP_SIGNS } from "../../shared/backup/sameShop";
import type { BackupJobOptions, BackupJobResult } from "../../shared/bridge/backupMethods";
import { Refusal } from "../../shared/refusal";
import type { HostContext } from "../context";
import { writeStaged } from "../database/writeStaged";
import { faultReason } from "../faultReason";
import { resolveBackupFolder } from "./backupFolder";
import { addToHistory, backupHistory, noteBackupTime } from "./backupHistory";
import { backupOwner } from "./backupOwners";
import { backupPassword } from "./backupPassword";
import { sendsCopies } from "./drive/sendsCopies";
import { backupsToCopy, copyToDrive } from "./driveCopies";
import { backupsToRestore } from "./openBackup";
import { runTask } from "./runTask";
import { timeOfBackup } from "./shopDate";

type Say = (progress: string) => void;
/** What a backup takes from the shop's settings when no screen says otherwise. */
export type BackupSettings = Pick<BackupJobOptions, "folder" | "encrypt" | "keepCount">;

const NO_PASSWORD =
  "Encryption is turned on but no backup password is set. Enter a password under Retention & Security and save it.";

/** The stored settings; `others` count where nothing is stored. */
export function backupSettings({ database }: HostContext, others: Partial<BackupSettings> = {}): BackupSettings {
  const encrypt = database.get("backup_encrypt");
  return {
    folder: database.get("backup_path") || others.folder || "",
    keepCount: database.get("backup_keep_count") || others.keepCount || "",
    encrypt: encrypt === null ? others.encrypt === true : encrypt === "true",
  };
}

let isRunning = false;

/** One at a time: two would only take the disk from each other. What fails is answered with its sentence. */
async function inTurn<Made>(
  context: HostContext,
  make: () => Promise<Made>,
): Promise<({ ok: true } & Made) | { ok: false; error: string }> {
  if (isRunning) return { ok: false, error: "A backup is already running. Please wait for it to finish." };
  isRunning = true;
  try {
    return { ok: true, ...(await make()) };
  } catch (error) {
    return { ok: false, error: failure(context, error) };
  } finally {
    isRunning = false;
  }
}

/** Whether one is being written; its copy has a turn of its own. */
export const isBackingUp = (): boolean => isRunning;

/**
 * Makes a backup of the whole shop while it goes on selling, and notes it as soon as its file stands. Safety copies are
 * noted by who asks for them.
 */
export async function runBackup(
  context: HostContext,
  options: BackupJobOptions,
  say: Say = () => {},
): Promise<BackupJobResult> {
  const isCopied = !options.isSafetyCopy && sendsCopies(context);
  let password = "";
  const result = await inTurn(context, async () => {
    say("Preparing database snapshot...");
    const order = await backupOrder(context, options);
    password = order.password;
    await writeStaged(context);
    noteBackupTime(context, order.madeAt);
    const written = await runTask("write", order, say);
    const record = backupRecord(written);
    if (!options.isSafetyCopy) addToHistory(context, isCopied ? { ...record, copyFollows: true } : record);
    return written;
  });
  if (!result.ok) return result;
  if (isCopied) say("Uploading backup and product photos to Google Drive...");
  const { uploaded, driveError } = isCopied ? await copyToDrive(context, result.path, password) : {};
  say("Backup completed.");
  return { ...result, ...(uploaded && { uploaded }), ...(driveError && { driveError }) };
}

/** With the shop's own settings, before work on the database itself. Refuses when there is no backup then. */
export async function backupBeforeMaintenance(
  context: HostContext,
  say: Say,
  label: `before ${string}` = "before maintenance",
): Promise<void> {
  const result = await runBackup(context, { ...backupSettings(context), isSafetyCopy: true }, say);
  if (!result.ok) throw new Refusal(result.error);
  addToHistory(context, backupRecord(result, label));
}

async function backupOrder(
  context: HostContext,
  { folder, encrypt, password, keepCount, isSafetyCopy, isBeforeRestore }: BackupJobOptions,
) {
  const { database, dataFolder, clock } = context;
  const ownPassword = password || backupPassword(context);
  if (encrypt && !ownPassword) throw new Refusal(NO_PASSWORD);
  const history = backupHistory(context);
  return {
    dataFolder,
    folder: resolveBackupFolder(folder),
    password: encrypt ? ownPassword : "",
    keepCount,
    owner: await backupOwner(context),
    shop: Object.fromEntries(SHOP_SIGNS.map((sign) => [sign, database.get(sign) ?? ""])),
    ownPassword,
    now: clock(),
    madeAt: timeOfBackup(context),
    hasCopies: sendsCopies(context),
    inUse: [...backupsToRestore(clock()), ...backupsToCopy(context)],
    isSafetyCopy,
    isBeforeRestore,
    safetyCopies: fileNames(history.filter(isSafetyCopyRecord)),
    withoutPhotos: fileNames(history.filter(({ lostPhotos }) => lostPhotos)),
  };
}

const fileNames = (records: readonly BackupHistoryRecord[]): string[] =>
  records.flatMap(({ path }) => (path ? [basename(path)] : []));

function failure(context: HostContext, error: unknown): string {
  if (error instanceof Refusal) return error.message;
  context.log.error("The backup could not be completed.", error);
  const reason = faultReason(error);
  return reason ? `Backup could not be completed, because ${reason}` : "Backup could not be completed.";
}
