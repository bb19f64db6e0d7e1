import { isSafetyCopy, lostPhotosText } from "../../shared/backup/backupHistory";
import { hasHost } from "../core/bridge";
import { getBackupSchedule, readList } from "../core/settings";
import { getHistory } from "./rules/backupHistory";

/** As the bell of the title bar shows it. */
interface BackupAlert {
  id: string;
  type: "warn" | "error";
  title: string;
  message: string;
  read: false;
  path: string;
}

/** What the owner must know about the backups before the day on which one is needed. */
export function backupAlerts(): BackupAlert[] {
  // A copy from before an import says nothing about the days after it, nor about last night.
  const history = getHistory().filter((each) => !isSafetyCopy(each));
  const [last] = history;
  const lastFile = history.find(({ status }) => status === "Success");
  const alerts = [
    ...(last?.status === "Failed" ? alert(last.id, "error", "Backup failed", last.name) : []),
    ...(lastFile?.driveError ? alert(lastFile.id, "warn", "Backup is not in Google Drive", lastFile.driveError) : []),
    ...(last?.lostPhotos
      ? // It stays until the next backup, also when they are there again.
        alert(`photos-${last.id}`, "warn", "Last backup lacks photos", `${lostPhotosText(last)} Then make a backup.`)
      : []),
  ];
  if (alerts.length > 0) return alerts;
  const isCaredFor = getBackupSchedule().mode !== "off" || last !== undefined;
  if (isCaredFor || !hasHost() || readList("pos_products").length === 0) return [];
  const advice = "If this PC is lost, the shop's data is lost with it. Make a backup, or choose when they are made.";
  return alert("none", "warn", "No backup yet", advice);
}

const alert = (id: string, type: BackupAlert["type"], title: string, message: string): BackupAlert[] => [
  { id: `backup-${id}`, type, title, message, read: false, path: "/settings?tab=backup" },
];
