/*
 * Holds the schedule as it is being edited and saves it in two places. On saving, `scheduledTimes`
 * judges the entries first; then the host gets a config with the times of the chosen mode, and
 * last the settings get the whole schedule.
 */
import { useState } from "react";
import type { StoredBackupSchedule } from "../../../shared/backup/backupCalendar";
import type { BackupScheduleConfig } from "../../../shared/bridge/backupMethods";
import { getBackupSchedule, saveBackupSchedule } from "../../core/settings";
import { showToast } from "../../core/showToast";
import { useAction, useFeatureGuard, useSavedNote } from "../../kit";
import { scheduledTimes } from "./scheduledTimes";

/** What the schedule takes from the rest of the screen as it stands there. */
export type ScheduleSurroundings = Pick<BackupScheduleConfig, "folder" | "encrypt" | "keepCount">;

/** When backups are made by themselves. */
export function useSchedule(surroundings: ScheduleSurroundings) {
  const may = useFeatureGuard("Backup");
  const [schedule, setSchedule] = useState(getBackupSchedule);
  const [isSaved, saySaved] = useSavedNote();
  const { busy, run } = useAction("Please try again", (reason) =>
    showToast.error(`Schedule could not be saved: ${reason}`),
  );

  const save = () => {
    if (!may("edit")) return;
    const times = scheduledTimes(schedule);
    // Mode "off" passes as well, since `scheduledTimes` gives it a time of its own. Two equal
    // times, or a weekly schedule without days, give undefined and end here.
    if (!times?.[0]) {
      return showToast.error("Choose 1 to 3 different valid times, and at least one day for weekly backups.");
    }
    const { mode, weeklyDays: days, monthlyDate: date } = schedule;
    const config = { mode, time: times[0], times, days, date, ...surroundings };
    void run(async () => {
      // Only what the host goes by may be stored.
      await window.posDesktop?.setBackupSchedule?.(config);
      // Lists of all three modes are stored, each with its first time also as a single value, or
      // "" where the list is empty.
      await saveBackupSchedule({
        ...schedule,
        dailyTime: schedule.dailyTimes[0] ?? "",
        weeklyTime: schedule.weeklyTimes[0] ?? "",
        monthlyTime: schedule.monthlyTimes[0] ?? "",
      });
      saySaved();
      showToast.success("Backup schedule saved.");
    });
  };

  return {
    schedule,
    // Builds on the schedule of this rendering, so changes that belong together go into one call.
    change: (changes: Partial<StoredBackupSchedule>) => setSchedule({ ...schedule, ...changes }),
    saving: { isSaved, isSaving: busy },
    save,
  };
}
