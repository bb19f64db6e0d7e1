/*
 * Checks the overdue rule with one daily backup at 23:00, asked at 09:00 on 11 March, so the time
 * that has to be covered is 23:00 on the 10th. Each history is judged twice, with the schedule on
 * and with it off.
 */
import { expect, test } from "vitest";
import type { StoredBackupSchedule } from "../../shared/backup/backupCalendar";
import type { BackupHistoryRecord } from "../../shared/backup/backupHistory";
import { isBackupOverdue } from "./isBackupOverdue";

const nightly = { mode: "daily", dailyTimes: ["23:00"], dailyTime: "23:00" } as StoredBackupSchedule;
/**
 * Takes day and time only: "10T23:00" becomes 23:00 on 10 March 2026 at +05:00, which is 18:00
 * UTC.
 */
const at = (time: string) => Date.parse(`2026-03-${time}:00+05:00`);
const made = (time: string, status = "Success", name = "pos-backup-1") =>
  ({ datetime: new Date(at(time)).toISOString(), status, name }) as BackupHistoryRecord;

test.each<[string, BackupHistoryRecord[], boolean]>([
  ["nothing was ever backed up", [], true],
  ["the last one is older than last night", [made("09T23:00")], true],
  ["last night's failed", [made("10T23:00", "Failed"), made("09T23:00")], true],
  ["it was made last night, and another one failed since", [made("11T08:00", "Failed"), made("10T23:00")], false],
  ["there is only a copy from before an import", [made("11T08:00", "Success", "pos-backup-1 (before import)")], true],
  ["the only one was made while the clock was wrong", [made("28T23:00")], true],
])("when %s, a backup is overdue: %s", (_, history, isOverdue) => {
  expect(isBackupOverdue(history, nightly, at("11T09:00"))).toBe(isOverdue);
  // With the schedule off nothing is due, so even an empty history must give false.
  expect(isBackupOverdue(history, { ...nightly, mode: "off" }, at("11T09:00"))).toBe(false);
});
