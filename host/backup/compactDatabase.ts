import { statfsSync, statSync } from "node:fs";
import type { DatabaseInfo } from "../../shared/bridge/backupMethods";
import { Refusal } from "../../shared/refusal";
import type { HostContext } from "../context";
import { backupBeforeMaintenance } from "./runBackup";
import { runTask } from "./runTask";

/** As the activity log says. */
const RETENTION_DAYS = 30;

export function databaseInfo({ database, dataFolder }: HostContext): DatabaseInfo {
  const { bavail, bsize } = statfsSync(dataFolder);
  // What was written last stands in a file of its own for a while.
  const bytes = [database.file, `${database.file}-wal`].reduce((sum, file) => sum + sizeOf(file), 0);
  return { bytes, freeBytes: bavail * bsize, retentionDays: RETENTION_DAYS };
}

const sizeOf = (file: string) => statSync(file, { throwIfNoEntry: false })?.size ?? 0;

let isCompacting = false;

/** Takes a backup, then gives the room of removed records back to the disk. Sizes in bytes. */
export async function compactDatabase(context: HostContext): Promise<{ before: number; after: number }> {
  const { database, dataFolder, push } = context;
  const say = (progress: string) => push("posDesktop.onCompactProgress", progress);
  if (isCompacting) throw new Refusal("The database is being compacted already. Please wait for it to finish.");
  isCompacting = true;
  try {
    const before = databaseInfo(context).bytes;
    await backupBeforeMaintenance(context, say);
    say("Compacting the database...");
    database.queries.activityLog.removeOld();
    if (!(await database.compact())) await database.whileAnotherWrites(() => runTask("rewrite", { dataFolder }));
    return { before, after: databaseInfo(context).bytes };
  } finally {
    isCompacting = false;
  }
}
