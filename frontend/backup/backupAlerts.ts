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
  const history = getHistory();
  // A copy from before an import says nothing about the days after it, nor about last night.
  const last = history.find((each) => !isSafetyCopy(each));
  if (last?.status === "Failed") return alert(last.id, "error", "Backup failed", last.name);
  if (last?.driveError || last?.lostPhotos) {
    return [
      ...(last.driveError ? alert(last.id, "warn", "Backup is not in Google Drive", last.driveError) : []),
      ...(last.lostPhotos
        ? // It stays until the next backup, also when they are there again.
          alert(`photos-${last.id}`, "warn", "Last backup lacks photos", `${lostPhotosText(last)} Then make a backup.`)
        : []),
    ];
  }
  const isCaredFor = getBackupSchedule().mode !== "off" || last !== undefined;
  if (isCaredFor || !hasHost() || readList("pos_products").length === 0) return [];
  const advice = "If this PC is lost, the shop's data is lost with it. Make a backup, or choose when they are made.";
  return alert("none", "warn", "No backup yet", advice);
}

const alert = (id: string, type: BackupAlert["type"], title: string, message: string): BackupAlert[] => [
  { id: `backup-${id}`, type, title, message, read: false, path: "/settings?tab=backup" },
];
