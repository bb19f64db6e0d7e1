/*
 * Joins the stored history and schedule with what the host knows of them. A clock that ticks every
 * 30 seconds renews the next date and the overdue check, while the files are looked for again when
 * the history changes.
 */
import { useEffect, useState } from "react";
import { nextBackupDate } from "../../../shared/backup/backupCalendar";
import type { BackupHistoryRecord } from "../../../shared/backup/backupHistory";
import { getBackupSchedule } from "../../core/settings";
import { useStored } from "../../core/store/useStored";
import { useEvery } from "../../core/useEvery";
import { getHistory } from "../rules/backupHistory";

const LOOK_EVERY_MS = 30_000;

/** The past backups, which of their files are gone, and when the next one is due. */
export function useBackupHistory() {
  const history = useStored(getHistory);
  const schedule = useStored(getBackupSchedule);
  const [sizes, setSizes] = useState<Record<string, number | null>>({});
  const [now, setNow] = useState(Date.now);
  const [isOverdue, setOverdue] = useState(false);
  useEvery(LOOK_EVERY_MS, Date.now, setNow);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them can change the answer
  useEffect(() => {
    // A failed question keeps the previous answer.
    window.posDesktop?.isBackupOverdue?.().then(setOverdue, () => {});
  }, [history, schedule, now]);

  useEffect(() => {
    const paths = history.flatMap(({ path }) => path ?? []);
    if (paths.length === 0) return;
    // If the history changes while the host is still looking, the late answer belongs to the old
    // list and must not overwrite the new one.
    let isCurrent = true;
    window.posDesktop?.verifyBackups?.(paths).then(
      (found) => isCurrent && setSizes(found),
      // Nobody knows whether they are gone.
      () => {},
    );
    return () => {
      isCurrent = false;
    };
  }, [history]);

  // Only null means gone. A path without an entry is not known yet, and a record without a path
  // has no file to look for, so neither counts as missing.
  const isMissing = ({ path }: BackupHistoryRecord) => path !== undefined && sizes[path] === null;
  const whole = history.filter((record) => record.status === "Success" && !isMissing(record));
  return {
    history,
    isMissing,
    totalBytes: whole.reduce((sum, { sizeBytes }) => sum + sizeBytes, 0),
    next: nextBackupDate(schedule, new Date(now)),
    isOverdue,
  };
}

export type PastBackups = ReturnType<typeof useBackupHistory>;
