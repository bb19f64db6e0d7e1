import { isSafetyCopy, lostPhotosText } from "../../shared/backup/backupHistory";
import { daysBetween, localDay } from "../../shared/day/businessDay";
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

/** Without chosen times, a backup that somebody has made is good for so many days. */
const MOST_DAYS = 7;

/** What the owner must know about the backups before the day on which one is needed, as it is on a given day. */
export function backupAlerts(): (today: string) => BackupAlert[] {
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
  if (alerts.length > 0) return () => alerts;
  const isCaredFor = getBackupSchedule().mode !== "off";
  if (isCaredFor || !hasHost() || readList("pos_products").length === 0) return () => [];
  const wayOn = "Make a backup, or choose when they are made.";
  if (!last) {
    const advice = `If this PC is lost, the shop's data is lost with it. ${wayOn}`;
    return () => alert("none", "warn", "No backup yet", advice);
  }
  const day = localDay(Date.parse(last.datetime));
  return (today) => {
    const days = daysBetween(day, today);
    const advice = `What was sold and entered since is in no backup of this PC. ${wayOn}`;
    return days > MOST_DAYS ? alert(`old-${last.id}`, "warn", `No backup for ${days} days`, advice) : [];
  };
}

const alert = (id: string, type: BackupAlert["type"], title: string, message: string): BackupAlert[] => [
  { id: `backup-${id}`, type, title, message, read: false, path: "/settings?tab=backup" },
];
