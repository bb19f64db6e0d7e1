import { randomUUID } from "node:crypto";
import { mkdirSync, rmSync } from "node:fs";
import { join } from "node:path";
import Database from "better-sqlite3";
import type { OpenedShop } from "../../../database/engine/types";
import { noteCopied } from "../../../database/migrations/copiedFile";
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
    noteTime(file, clock());
    return file;
  } catch (error) {
    rmSync(file, { force: true });
    throw error;
  } finally {
    connection.exec("COMMIT");
  }
}

function noteTime(file: string, now: number): void {
  const copy = new Database(file);
  try {
    // It is one file, whatever comes in between.
    copy.pragma("journal_mode = DELETE");
    noteCopied(copy, now);
  } finally {
    copy.close();
  }
}
