/*
 * Answers what screens and the setup ask about backups: most methods check the rights of whoever
 * is signed in and then hand the work to the module that does it. Two helpers go beyond yes or no:
 * asAllowed changes the options of a backup on the way in, and inReach cuts accounts from its
 * content on the way out. A missing right throws, while a failed compaction comes back as an
 * answer with ok false.
 */
import { basename, join } from "node:path";
import type { BackupJobOptions, BackupMethods, CompactionMethods } from "../../shared/bridge/backupMethods";
import type { HostSide } from "../../shared/bridge/channel";
import { allowsFeature, roleAccess } from "../../shared/people/roles";
import { Refusal } from "../../shared/refusal";
import { entriesInReach } from "../access/accountKeys";
import {
  isSetUp,
  mayChangeRights,
  requireAdministrator,
  requireFeature,
  requirePage,
  requireSignedIn,
} from "../access/rights";
import type { HostContext } from "../context";
import { showFile } from "../desktop/showFile";
import { faultReason } from "../faultReason";
import { isBackupName, resolveBackupFolder } from "./backupFolder";
import { backupPassword, saveBackupPassword } from "./backupPassword";
import { compactDatabase, databaseInfo } from "./compactDatabase";
import { folderInfo, isThere } from "./folderLooks";
import { isBackupOverdue, setSchedule } from "./keepBackupsGoing";
import { openBackup } from "./openBackup";
import { restoreAtSetup } from "./restoreBackup";
import { finishReview, reviewStatus } from "./restoreReview";
import { backupSettings, runBackup } from "./runBackup";
import { runTask } from "./runTask";

/** What the backup screens and the setup ask of the host. */
export const backupMethods: HostSide<BackupMethods, HostContext> = {
  // The options are settled first, so a refusal throws before the backup has begun.
  runBackup: (context, options) =>
    runBackup(context, asAllowed(context, options), (progress) =>
      context.push("posDesktop.onBackupProgress", progress),
    ),

  async readBackup(context, path, password) {
    if (!mayChangeRights(context)) requireFeature(context, "Data Import", "create");
    const answer = await openBackup(context, path, password);
    // A failed answer passes unchanged, since it has no content to cut.
    return answer.ok ? { ok: true, content: inReach(context, answer.content) } : answer;
  },

  setBackupSchedule(context, config) {
    requireFeature(context, "Backup", "edit");
    setSchedule(context, config);
    return true;
  },

  isBackupOverdue(context) {
    requirePage(context, "Backup");
    return isBackupOverdue(context);
  },

  backupInfo(context, setting) {
    requirePage(context, "Backup");
    return folderInfo(context, setting);
  },

  verifyBackups(context, paths) {
    requirePage(context, "Backup");
    return runTask("sizes", { paths });
  },

  async revealBackup(context, path) {
    requirePage(context, "Backup");
    // The name is tested first: for "notes.txt" the answer is false without a look at the disk. A
    // backup that is gone gives false too.
    if (!isBackupName(basename(path)) || !(await isThere(path))) return false;
    await showFile(context.desktop.opener, path);
    return true;
  },

  async openBackupFolder(context, setting) {
    requirePage(context, "Backup");
    const folder = resolveBackupFolder(setting);
    // The result isn't used: the folder is opened whatever the answer, but only after it has come.
    await isThere(folder);
    await context.desktop.opener.openFolder(folder);
  },

  backupPasswordSet(context) {
    requirePage(context, "Backup");
    // Tells only whether there is a password, never the password itself.
    return backupPassword(context) !== "";
  },

  saveBackupPassword(context, password) {
    requireFeature(context, "Backup", "edit");
    saveBackupPassword(context, password);
  },

  // Gives an empty list instead of throwing when the right is missing, so the caller needs no
  // error handling for that case.
  findSetupBackups: (context) => (mayChangeRights(context) ? runTask("find", { now: context.clock() }) : []),

  async browseSetupBackups(context) {
    // Before the setup there may be no administrator to ask for, so the check starts once the shop
    // is set up.
    if (isSetUp(context)) requireAdministrator(context);
    const folder = await context.desktop.dialogs.chooseFolder("Choose the folder that holds the backups");
    // Null means that nothing was chosen, which differs from a chosen folder with an empty list of
    // files.
    if (!folder) return null;
    // Who chooses the disk itself means the folder that the setup has made there.
    const folders = [folder, join(folder, "KavroPOS", "Backups")];
    return { folder, files: await runTask("list", { folder, folders, now: context.clock() }) };
  },

  chooseBackupFile: (context) => context.desktop.dialogs.chooseFile("Choose a backup", ["json", "mrvb"]),
  chooseBackupFolder: (context) => context.desktop.dialogs.chooseFolder("Choose the folder for backups"),
  restoreSetupBackup: restoreAtSetup,
  restoreReviewStatus: reviewStatus,
  finishRestoreReview: finishReview,
};

/** The size of the shop's database, which only the administrator can compact. */
export const compactionMethods: HostSide<CompactionMethods, HostContext> = {
  databaseInfo(context) {
    requireAdministrator(context);
    return databaseInfo(context);
  },

  async compactDatabase(context) {
    // Stands outside the try: a missing right has to throw as in the other methods, not become an
    // answer with ok false.
    requireAdministrator(context);
    try {
      return { ok: true, ...(await compactDatabase(context)) };
    } catch (error) {
      // A refusal already carries words meant for the user, so it is passed on as it is and not
      // logged as a fault.
      if (error instanceof Refusal) return { ok: false, error: error.message };
      context.log.error("The database could not be compacted.", error);
      const reason = faultReason(error);
      // With a reason the sentence goes on with ", because" and the reason ends it; without one it
      // closes with a full stop.
      return { ok: false, error: `The database could not be compacted${reason ? `, because ${reason}` : "."}` };
    }
  },
};

/** Who imports without the right to make backups still takes a copy before: with the shop's own settings. */
function asAllowed(context: HostContext, options: BackupJobOptions): BackupJobOptions {
  // Throws when nobody is signed in, so the role below is always that of a real user.
  const user = requireSignedIn(context);
  const access = roleAccess(user.role, (key) => context.database.get(key));
  if (allowsFeature(access, user, "Backup", "create")) return options;
  requireFeature(context, "Data Import", "create");
  // Nothing of the options that were passed survives, neither folder nor keepCount. The flag comes
  // last so that it wins over the settings.
  return { ...backupSettings(context), isSafetyCopy: true };
}

/** A backup holds the accounts with their passwords' hashes, which only the administrator may take out of it. */
function inReach(context: HostContext, content: string): string {
  if (mayChangeRights(context)) return content;
  const document = JSON.parse(content);
  // Only the data is replaced; the other fields of the document stay. A document without data gets
  // an empty one instead of failing.
  return JSON.stringify({ ...document, data: entriesInReach(context, document.data ?? {}) });
}
