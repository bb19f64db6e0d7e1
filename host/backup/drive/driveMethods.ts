import type { DriveMethods } from "../../../shared/bridge/backupMethods";
import type { HostSide } from "../../../shared/bridge/channel";
import { isSetUp, requireAdministrator, requireFeature, requirePage } from "../../access/rights";
import type { HostContext } from "../../context";
import { endCopies, sendWaitingCopy } from "../driveCopies";
import { cancelGoogleDrive, connectGoogleDrive, signInLink } from "./connectGoogleDrive";
import { cancelDownload, downloadLatestDriveBackup } from "./downloadLatestDriveBackup";
import { driveAccess } from "./driveAccount";
import { googleClient, saveGoogleClient } from "./googleClient";
import { sendsCopies } from "./sendsCopies";

/** The shop's own Google Drive, for the Backup screen and for the setup of a PC that gets its shop back. */
export const driveMethods: HostSide<DriveMethods, HostContext> = {
  driveConfigured(context) {
    requireBackups(context);
    return googleClient(context) !== undefined;
  },

  driveStatus(context) {
    requireBackups(context);
    return driveAccess(context) !== undefined;
  },

  sendsDriveCopies(context) {
    requireBackups(context);
    return sendsCopies(context);
  },

  async endDriveCopies(context) {
    requireFeature(context, "Backup", "edit");
    await endCopies(context);
  },

  saveDriveConfig(context, clientId, clientSecret) {
    requireBackups(context);
    return saveGoogleClient(context, clientId, clientSecret);
  },

  // The account is the one that the shop is registered with, whatever the screen shows.
  async connectGoogleDrive(context) {
    requireBackups(context);
    const answer = await connectGoogleDrive(context);
    if (answer.ok) void sendWaitingCopy(context);
    return answer;
  },

  async cancelGoogleDrive(context) {
    requireBackups(context);
    await cancelDownload();
    return cancelGoogleDrive();
  },

  async copyGoogleDriveLink(context) {
    requireBackups(context);
    const link = signInLink();
    if (link) await context.desktop.clipboard.writeText(link);
    return link !== "";
  },

  // It holds the accounts with their passwords' hashes.
  downloadLatestDriveBackup(context, password, chosen) {
    if (isSetUp(context)) requireAdministrator(context);
    return downloadLatestDriveBackup(context, password, chosen);
  },
};

/** Until the shop is set up there is nobody to ask. */
function requireBackups(context: HostContext): void {
  if (isSetUp(context)) requirePage(context, "Backup");
}
