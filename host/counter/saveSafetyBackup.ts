import { join } from "node:path";
import { backupRecord } from "../../shared/backup/backupHistory";
import { localDay } from "../../shared/day/businessDay";
import { Refusal } from "../../shared/refusal";
import { resolveBackupFolder } from "../backup/backupFolder";
import { addToHistory } from "../backup/backupHistory";
import { backupPassword } from "../backup/backupPassword";
import { backupSettings, runBackup } from "../backup/runBackup";
import type { HostContext } from "../context";

/** For the name of a folder, which no other one has then: "2025-01-05 21.07.09". */
export function momentInName({ clock }: Pick<HostContext, "clock">): string {
  return `${localDay(clock())} ${new Date(clock()).toTimeString().slice(0, 8).replaceAll(":", ".")}`;
}

/**
 * Saves all that this PC has before shared records go, and answers the file. It lies in a folder of its own, where no later
 * backup takes its place: in the usual one, or among this PC's documents when that one can't be written to.
 */
export async function saveSafetyBackup(context: HostContext, reason: `before ${string}`): Promise<string> {
  const settings = backupSettings(context);
  // Nobody may have set a password on a counter, and without a backup it could not go on.
  const encrypt = settings.encrypt && backupPassword(context) !== "";
  let problem = "";
  for (const chosen of new Set([settings.folder, ""])) {
    const folder = join(resolveBackupFolder(chosen), `${reason.replace("b", "B")} ${momentInName(context)}`);
    const result = await runBackup(context, { ...settings, folder, encrypt, isSafetyCopy: true });
    if (result.ok) {
      addToHistory(context, backupRecord(result, reason));
      return result.path;
    }
    problem ||= result.error;
  }
  throw new Refusal(`The safety backup of this PC could not be saved, so nothing was removed. ${problem}`);
}
