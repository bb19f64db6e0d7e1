import { machineId } from "../access/machineId";
import type { HostContext } from "../context";
import { driveAccess, endOfConnection } from "./drive/driveAccount";
import { emptyWorkFolder, removeWorkFolder } from "./drive/workFolder";
import { runTask } from "./runTask";

/** A backup that lies complete on this PC. */
export interface FinishedBackup {
  /** The document, or its envelope: what Google Drive gets when no photos lie beside it. */
  path: string;
  /** The photos that the document only names. */
  mediaFolder: string | null;
  /** Empty for a plain backup. */
  password: string;
  lostPhotos?: number;
}

/** What backups need of the shop's Google Drive. */
export const driveCopies = {
  isConnected: async (context: HostContext): Promise<boolean> => driveAccess(context) !== undefined,

  /** Any failure without a code is thrown. */
  async upload(
    context: HostContext,
    backup: FinishedBackup,
  ): Promise<{ ok: true } | { ok: false; code: "not_connected" | "password_required" }> {
    const access = driveAccess(context);
    if (!access) return { ok: false, code: "not_connected" };
    if (backup.path.endsWith(".mrvb") && !backup.password) return { ok: false, code: "password_required" };
    const { database, dataFolder, log } = context;
    const workFolder = emptyWorkFolder(context, "drive-upload");
    try {
      const installation = await machineId(dataFolder);
      const keepCount = database.get("backup_keep_count");
      const order = { ...backup, access, installation, keepCount, workFolder };
      const { notRemoved } = await runTask("uploadCopy", order);
      if (notRemoved) log.error(`Old backups could not be removed from Google Drive: ${notRemoved}`);
      return { ok: true };
    } catch (error) {
      endOfConnection(context, error);
      throw error;
    } finally {
      removeWorkFolder(workFolder);
    }
  },
};
