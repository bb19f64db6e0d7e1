import { isImportable } from "../../../shared/backup/allDataImport";
import { count, validateBackup } from "../../../shared/backup/backupDocument";
import { Refusal } from "../../../shared/refusal";
import { whenAnswering } from "../../core/whenAnswering";

/** A storage key of a backup, as the list shows it. */
export interface AllDataKey {
  key: string;
  text: string;
  /** A value that is no list counts as one. */
  rows: number;
  isKnown: boolean;
}

/** The page holds the whole file, its parts and the shop's own at once. */
const MOST_BYTES = 100 * 1024 ** 2;

/** The keys of a whole backup, when it was made, and of which shared shop. Fails with the sentence for what is none. */
export async function readAllDataFile(
  file: File,
  signal: AbortSignal,
): Promise<{ keys: AllDataKey[]; exportedAt: string; shopId?: string }> {
  if (!/\.json$/i.test(file.name)) throw new Refusal("All Data import requires a .json backup file.");
  await whenAnswering(file, signal);
  if (file.size > MOST_BYTES) {
    throw new Refusal("This backup is larger than 100 MB. Restore it on the page Backup instead.");
  }
  const backup = validateBackup(await file.text());
  if (!backup.ok) throw new Refusal("Invalid backup file. Expected { version, exportedAt, data: { … } }.");
  const keys = Object.entries(backup.data).map(([key, text]) => ({
    key,
    text,
    rows: /^\s*\[/.test(text) ? count(text) : 1,
    isKnown: isImportable(key),
  }));
  return { keys, exportedAt: backup.exportedAt, shopId: backup.shop?.id };
}
