import { randomUUID } from "node:crypto";
import { mkdirSync, rmSync } from "node:fs";
import { join } from "node:path";
import type { OpenedShop } from "../../../database/engine/types";
import type { ImportOptions } from "../importOptions";

const PAGES_A_STEP = 2_000;

/** Saves a copy of the shop's whole database, as it was before the import. */
export async function copyShop(
  { importConnection: connection }: OpenedShop,
  dataFolder: string,
  { clock, checkCancelled, onProgress }: ImportOptions,
): Promise<string> {
  const folder = join(dataFolder, "import-backups");
  mkdirSync(folder, { recursive: true });
  const file = join(folder, `before-import-${clock()}-${randomUUID()}.db`);
  const message = "Saving automatic database backup";
  onProgress(0, message);
  // Without this view of one moment, every sale would make the copy begin anew.
  connection.exec("BEGIN; SELECT 1 FROM storage_keys");
  try {
    await connection.backup(file, {
      progress({ totalPages, remainingPages }) {
        checkCancelled();
        onProgress((100 * (totalPages - remainingPages)) / Math.max(1, totalPages), message);
        return PAGES_A_STEP;
      },
    });
    return file;
  } catch (error) {
    rmSync(file, { force: true });
    throw error;
  } finally {
    connection.exec("COMMIT");
  }
}
