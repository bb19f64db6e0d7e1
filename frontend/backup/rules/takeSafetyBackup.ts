import { BEFORE_RESTORE, backupRecord } from "../../../shared/backup/backupHistory";
import { Refusal } from "../../../shared/refusal";
import { getBackupPath, getBackupRetention } from "../../core/settings";
import { addHistoryRecord } from "./backupHistory";
import { downloadBackup } from "./exportBackup";

/** Makes a backup before a risky change. `label` names the change; where the backup is `required`, no backup means no change. */
export async function takeSafetyBackup(label: `before ${string}`, required = false): Promise<void> {
  try {
    const runBackup = window.posDesktop?.runBackup;
    if (!runBackup) return await downloadBackup();
    const retention = getBackupRetention();
    const isBeforeRestore = label === BEFORE_RESTORE;
    const options = { folder: getBackupPath(), ...retention, password: "", isSafetyCopy: true, isBeforeRestore };
    const result = await runBackup(options);
    if (!result.ok) throw new Refusal(result.error || "Safety backup could not be saved.");
    await addHistoryRecord(backupRecord(result, label));
  } catch (failure) {
    if (required) throw failure;
  }
}
