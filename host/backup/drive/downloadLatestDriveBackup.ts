import type { DriveDownload } from "../../../shared/bridge/backupMethods";
import { Refusal } from "../../../shared/refusal";
import type { HostContext } from "../../context";
import { removeFolder } from "../../database/media/durableFile";
import { openBackup, openedBackup } from "../openBackup";
import { type StartedTask, startTask } from "../runTask";
import { copiesOwner } from "./copiesOwner";
import { driveAccess, endOfConnection } from "./driveAccount";
import type { FetchedCopy } from "./fetchCopy";
import { emptyWorkFolder } from "./workFolder";

let current: StartedTask<FetchedCopy> | undefined;

/** Ends a download that nobody waits for any more. */
export async function cancelDownload(): Promise<void> {
  await current?.stop();
}

/** Fetches the latest copy, or the one that was `chosen` by its id, and opens it like a backup file of this PC. A newer download ends the one before. */
export async function downloadLatestDriveBackup(
  context: HostContext,
  password: string,
  chosen?: string,
): Promise<DriveDownload> {
  const access = driveAccess(context);
  if (!access) return { ok: false, code: "not_connected" };
  const installation = await copiesOwner(context);
  await cancelDownload();
  const workFolder = emptyWorkFolder(context, "drive-download");
  const shopPhotos = context.database.media.folder;
  current = startTask("fetchCopy", { access, installation, chosen, password, shopPhotos, workFolder });
  let left = workFolder;
  try {
    const copy = await current.answer;
    if (!copy.ok) return copy;
    const { path, photoFolder } = copy.source;
    const opened = await openBackup(context, path, password, photoFolder);
    if (!opened.ok) throw new Refusal("The latest backup in Google Drive is damaged. Nothing was changed.");
    // A restore reads the long histories of a large shop from the file.
    if (openedBackup()?.leftBytes) left = photoFolder;
    return { ok: true, filename: copy.filename, content: opened.content };
  } catch (error) {
    const code = endOfConnection(context, error);
    if (code) return { ok: false, code };
    if ((error as Error).name === "EnvelopeClosed") throw new Refusal(WRONG_PASSWORD);
    throw error;
  } finally {
    removeFolder(left);
  }
}

const WRONG_PASSWORD = "The backup password is wrong. Type the password used when this backup was made.";
