import type { BackupCopy, BackupHistoryRecord } from "../../shared/backup/backupHistory";
import { Refusal } from "../../shared/refusal";
import type { HostContext } from "../context";
import { removeFolder } from "../database/media/durableFile";
import { backupHistory, NEWER_COPIED, newestBackup, noteCopy } from "./backupHistory";
import { backupPassword } from "./backupPassword";
import { cancelGoogleDrive } from "./drive/connectGoogleDrive";
import { beginNewCopies, copiesOwner } from "./drive/copiesOwner";
import { disconnectDrive, driveAccess, endOfConnection } from "./drive/driveAccount";
import { LINE_BROKEN } from "./drive/patiently";
import { noteSendsCopies, sendsCopies } from "./drive/sendsCopies";
import { emptyWorkFolder } from "./drive/workFolder";
import { type StartedTask, startTask } from "./runTask";
import { failureWords } from "./writing/failureWords";

const FOLLOWS = "Another copy is still on its way there. This one follows by itself.";
const CUT_OFF = "The shop was closed before the copy was complete. It is tried again by itself.";
const SIGNED_OUT =
  "Google Drive is not connected any more. Connect it again on the page Backup, then the copies go on.";
const TRIED_AGAIN = "It is tried again every hour.";

/** The one copy that is under way. */
let current: { path: string; upload?: StartedTask<unknown> } | undefined;

/** The password of the newest backup, which may be stored nowhere. */
let latest: { path: string; password: string } | undefined;

/** What Google Drive gets now, or is to get: no other backup may push it out. */
export function backupsToCopy(context: HostContext): string[] {
  const newest = newestBackup(context);
  return [current?.path, newest?.copyFollows ? newest.path : undefined].filter((path) => path !== undefined);
}

/** Sends a backup that was just noted, and answers what became of it. It doesn't wait for the copy of another one. */
export async function copyToDrive(context: HostContext, path: string, password: string): Promise<BackupCopy> {
  latest = { path, password };
  if (!current) return sendNewest(context);
  const copy: BackupCopy = { driveError: FOLLOWS, copyFollows: true };
  noteCopy(context, copy, (record) => record.path === path);
  return copy;
}

/** Sends what a broken line or a closed shop has cut off, or what has waited for a new sign-in. */
export async function sendWaitingCopy(context: HostContext): Promise<void> {
  if (current) return;
  const isCutOff = ({ copyFollows, driveError }: BackupHistoryRecord) => copyFollows === true && !driveError;
  try {
    noteCopy(context, { driveError: CUT_OFF, copyFollows: true }, isCutOff);
    await sendNewest(context);
  } catch (error) {
    context.log.error("A copy for Google Drive could not be tried again.", error);
  }
}

/** Somebody wants no more copies. */
export async function endCopies(context: HostContext): Promise<void> {
  noteSendsCopies(context, false);
  disconnectDrive(context);
  await cancelGoogleDrive();
  await current?.upload?.stop();
  noteCopy(context, {}, ({ destination }) => destination === "Local");
}

/**
 * Another shop has come to this PC, which may have been sold: its backups are no business of whose Google Drive it was. Answers
 * whether copies went there. What fails here doesn't undo the restore.
 */
export function endCopiesOfFormerShop(context: HostContext): boolean {
  const noteFault = (error: unknown) => context.log.error("The copies for Google Drive could not be ended.", error);
  try {
    const ends = sendsCopies(context);
    beginNewCopies(context);
    endCopies(context).catch(noteFault);
    return ends;
  } catch (error) {
    noteFault(error);
    return false;
  }
}

/** Never an older one: it would arrive later, and be taken for the latest. */
async function sendNewest(context: HostContext): Promise<BackupCopy> {
  const newest = newestBackup(context);
  if (!newest?.path || !newest.copyFollows) return {};
  const { path } = newest;
  current = { path };
  let copy = await send(context, path, newest).finally(() => {
    current = undefined;
  });
  try {
    if (!sendsCopies(context)) return {};
    const isNewest = newestBackup(context)?.path === path;
    // One that was made meanwhile is sent in its place.
    if (!isNewest && copy.copyFollows) copy = { driveError: NEWER_COPIED };
    noteCopy(context, copy, (record) => record.path === path);
    if (!isNewest) void sendNewest(context);
  } catch (error) {
    // Nothing can be written while a restore goes on. The copy is then sent once more.
    context.log.error("What became of a copy for Google Drive could not be noted.", error);
  }
  return copy;
}

async function send(context: HostContext, path: string, { lostPhotos }: BackupHistoryRecord): Promise<BackupCopy> {
  const access = driveAccess(context);
  if (!access) return { driveError: SIGNED_OUT, copyFollows: true };
  const { database, log } = context;
  const isProtected = path.endsWith(".mrvb");
  const password = (isProtected && (latest?.path === path ? latest.password : backupPassword(context))) || "";
  let workFolder: string | undefined;
  try {
    workFolder = emptyWorkFolder(context, "drive-upload");
    const installation = await copiesOwner(context);
    const shopName = database.get("biz_name") ?? "";
    const lastBill = database.queries.madeBills.lastDay();
    const keepCount = database.get("backup_keep_count");
    const givenUp = backupHistory(context).flatMap((each) => (each.driveError && each.path ? [each.path] : []));
    const order = { path, password, lostPhotos, access, installation, shopName, lastBill, keepCount, workFolder };
    const upload = startTask("uploadCopy", { ...order, givenUp: givenUp.filter((other) => other !== path) });
    current = { path, upload };
    const { notRemoved } = await upload.answer;
    if (notRemoved) log.error(`Old backups could not be removed from Google Drive: ${notRemoved}`);
    return { uploaded: true };
  } catch (error) {
    log.error("The backup could not be copied to Google Drive.", error);
    const isSignedOut = endOfConnection(context, error) !== undefined;
    const isLineBroken = error instanceof Refusal && error.code === LINE_BROKEN;
    const reason = `Google Drive upload failed: ${error instanceof Refusal ? error.message : failureWords(error)}`;
    return {
      driveError: isLineBroken ? `${reason.replace(/\.?$/, ".")} ${TRIED_AGAIN}` : reason,
      ...((isSignedOut || isLineBroken) && { copyFollows: true }),
    };
  } finally {
    if (workFolder) removeFolder(workFolder);
  }
}
