import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import type { HostContext } from "../../context";
import { writeDurableFile } from "../../database/media/durableFile";
import { backupHistory } from "../backupHistory";
import { savedSchedule } from "../scheduleFile";
import { hasSignedIn } from "./driveAccount";

const noteOf = ({ dataFolder }: HostContext) => join(dataFolder, "google-drive-copies");
const ENDED = "ended";

export function noteSendsCopies(context: HostContext, sends: boolean): void {
  writeDurableFile(noteOf(context), Buffer.from(sends ? "sent" : ENDED));
}

/**
 * Whether copies of this PC's backups belong into Google Drive. That outlives the sign-in: else nobody would hear that they
 * have ended. An earlier version has left no note of it, but other traces.
 */
export function sendsCopies(context: HostContext): boolean {
  const note = noteOf(context);
  if (existsSync(note)) return readFileSync(note, "utf8") !== ENDED;
  const did =
    hasSignedIn(context) ||
    savedSchedule(context)?.drive === true ||
    backupHistory(context).some(({ destination, driveError }) => destination === "Both" || driveError !== undefined);
  noteSendsCopies(context, did);
  return did;
}
