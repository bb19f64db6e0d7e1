/*
 * Keeps the backup schedule as JSON in one file of the data folder, which reading and saving find
 * through the same path.
 */
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import type { BackupScheduleConfig } from "../../shared/bridge/backupMethods";
import type { HostContext } from "../context";
import { writeDurableFile } from "../database/media/durableFile";

const fileOf = ({ dataFolder }: HostContext) => join(dataFolder, "backup-schedule.json");

/** The schedule as it was last handed over. */
export function savedSchedule(context: HostContext): BackupScheduleConfig | undefined {
  const file = fileOf(context);
  // Undefined stands for no file yet; text that is not JSON throws, and its fields are not
  // checked.
  return existsSync(file) ? JSON.parse(readFileSync(file, "utf8")) : undefined;
}

export function saveSchedule(context: HostContext, config: BackupScheduleConfig): void {
  writeDurableFile(fileOf(context), Buffer.from(JSON.stringify(config)));
}
