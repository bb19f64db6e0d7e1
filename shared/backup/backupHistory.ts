import { backupKeepCount } from "./backupCalendar";

/** A backup that was made, or that a schedule could not make. */
export interface BackupHistoryRecord {
  /** "bk_" and the milliseconds at which the record was made. */
  id: string;
  name: string;
  /** ISO time. */
  datetime: string;
  sizeBytes: number;
  /** "Both" has a copy in Google Drive too. */
  destination: "Local" | "Drive" | "Both";
  status: "Success" | "Failed";
  /** Only where the file is on this PC. */
  path?: string;
  /** Why Google Drive has no copy, when it should have one. */
  driveError?: string;
  /** Its copy is under way, or tried again. Only the newest backup gets one. */
  copyFollows?: true;
  /** How many products had lost their photo when it was made. */
  lostPhotos?: number;
  /** The names of the first of them. */
  lostPhotosOf?: readonly string[];
}

/** How many copies from before a risky change are kept, beside the backups that somebody wanted. */
export const MOST_SAFETY_COPIES = 3;

const WEEK = 7 * 24 * 60 * 60_000;

/**
 * Whether a copy from before a restore stays, however many there are. Who tries one backup after the other has all that was
 * sold today in the first of these copies alone.
 */
export const staysAfterRestore = (madeAt: string, now: number): boolean => now - Date.parse(madeAt) < WEEK;

/**
 * The history with a new record at its head. Copies from before a risky change take nobody else's place, and what was the
 * last to have all photos stays.
 */
export function withBackupRecord(
  history: readonly BackupHistoryRecord[],
  record: BackupHistoryRecord,
  keepCount: unknown,
): BackupHistoryRecord[] {
  const all = [record, ...history];
  const now = Date.parse(record.datetime);
  const stays = (each: BackupHistoryRecord) => isBeforeRestore(each) && staysAfterRestore(each.datetime, now);
  const safetyCopies = all.filter((each) => isSafetyCopy(each) && !stays(each)).slice(0, MOST_SAFETY_COPIES);
  const others = all.filter((each) => !isSafetyCopy(each)).slice(0, backupKeepCount(keepCount));
  const lastWhole = all.find(({ status, lostPhotos }) => status === "Success" && !lostPhotos);
  return all.filter(
    (each) => each === lastWhole || stays(each) || safetyCopies.includes(each) || others.includes(each),
  );
}

/** What became of the copy that Google Drive should have of a backup. */
export interface BackupCopy extends Pick<BackupHistoryRecord, "driveError" | "copyFollows"> {
  uploaded?: true;
}

/** The record of a backup with what became of its copy; without its copy where that is empty. */
export function withCopy(record: BackupHistoryRecord, { uploaded, driveError, copyFollows }: BackupCopy) {
  const { driveError: _, copyFollows: __, ...backup } = record;
  return {
    ...backup,
    ...(uploaded && { destination: "Both" as const }),
    ...(driveError && { driveError }),
    ...(copyFollows && { copyFollows }),
  };
}

interface FinishedBackup {
  path: string;
  sizeBytes: number;
  madeAt: number;
  lostPhotos?: number;
  lostPhotosOf?: readonly string[];
}

/** The record of a backup file on this PC; `label` names the change that it was made before: "before restore". */
export function backupRecord(
  { path, sizeBytes, madeAt, lostPhotos, lostPhotosOf }: FinishedBackup,
  label?: `before ${string}`,
): BackupHistoryRecord {
  const name = path.replace(/^.*[\\/]/, "").replace(/\.(?:json|mrvb)$/, "");
  return {
    id: `bk_${madeAt}`,
    name: label ? `${name} (${label})` : name,
    datetime: new Date(madeAt).toISOString(),
    sizeBytes,
    destination: "Local",
    status: "Success",
    path,
    ...(lostPhotos && { lostPhotos, lostPhotosOf }),
  };
}

/** Whether it was only made before a risky change, and not because somebody wanted a backup. */
export const isSafetyCopy = ({ name }: BackupHistoryRecord): boolean => / \(before [^()]+\)$/.test(name);

/** The label of a copy from before a restore. */
export const BEFORE_RESTORE = "before restore";
const isBeforeRestore = ({ name }: BackupHistoryRecord): boolean => / \(before restore\)$/.test(name);

/** What somebody can do about the photos that a backup lacks; nothing where it has them all. */
export function lostPhotosText({ lostPhotos = 0, lostPhotosOf = [] }: Partial<FinishedBackup>): string {
  if (lostPhotos === 0) return "";
  const [name] = lostPhotosOf;
  if (lostPhotos === 1) {
    return `The photo of ${name ?? "a product"} is lost on this PC. Choose it again in the product, or remove it there.`;
  }
  const more = lostPhotos - lostPhotosOf.length;
  const named = [...lostPhotosOf, ...(more > 0 ? [name ? `${more} more` : `${more} products`] : [])];
  const products = [named.slice(0, -1).join(", "), named.at(-1)].filter(Boolean).join(" and ");
  return `The photos of ${products} are lost on this PC. Choose them again in the products, or remove them there.`;
}
