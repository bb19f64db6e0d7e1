import { existsSync } from "node:fs";
import { copyFile } from "node:fs/promises";
import { join } from "node:path";
import { setImmediate as pause } from "node:timers/promises";
import Database from "better-sqlite3";
import { Refusal } from "../../../../shared/refusal";
import { isDamaged } from "../../../faultReason";
import { closeOnce } from "../closeOnce";
import { hasFormat, readStart } from "../detectFormat";
import type { ReportProgress, SourceReader, SourceTable } from "../importSource";
import { makeScratchFolder, removeScratchFolder } from "../scratchFolder";
import { openSqliteTable, type SqliteFile } from "./openSqliteTable";
import { listTables } from "./sqliteTables";

/** In the header, where changes are kept in a log beside the file. */
const WITH_LOG = 2;

const WITHOUT_LOG =
  "The program that wrote this database keeps the latest changes in a second file, whose name ends in -wal, and none " +
  "lies beside it. If the program was open when the file was copied, close it and copy the file again.";

const canRead = hasFormat("sqlite");

/** Reads another program's SQLite file and never changes it. */
export const SqliteReader: SourceReader = {
  canRead,

  async read(path, onProgress, { signal } = {}) {
    signal?.throwIfAborted();
    if (!(await canRead(path))) throw new Refusal("The selected file is not a SQLite database.");
    const { database, removeCopy, warnings } = await openWithLog(path);
    const file: SqliteFile = { database, cursors: new Set(), signal };
    const close = closeOnce(async () => {
      // SQLite doesn't close while a table is being read.
      for (const cursor of file.cursors) cursor.return?.();
      database.close();
      await removeCopy();
    }, signal);
    try {
      database.defaultSafeIntegers();
      database.pragma("query_only = ON");
      database.pragma("trusted_schema = OFF");
      // Without it, a damaged page can give back whatever lies beside it in memory.
      database.pragma("cell_size_check = ON");
      // Every later read sees the file as it is now.
      database.exec("BEGIN");
      return { format: "sqlite", ...(await openTables(file, warnings, onProgress)), close };
    } catch (error) {
      await close();
      signal?.throwIfAborted();
      const reason = isDamaged(error) ? "the file is damaged" : (error as Error).message;
      throw new Refusal(`Unable to read SQLite source: ${reason}`);
    }
  },
};

async function openTables(file: SqliteFile, warnings: string[], onProgress?: ReportProgress) {
  onProgress?.(0, "Reading SQLite schema");
  const tables: SourceTable[] = [];
  const listed = listTables(file.database);
  for (const [index, table] of listed.entries()) {
    if (table.type === "table") tables.push(openSqliteTable(file, table));
    else {
      warnings.push(`Skipped ${table.type} table "${table.name}"; this stage reads ordinary SQLite tables only.`);
    }
    onProgress?.(Math.round((100 * (index + 1)) / listed.length), `Inspected table ${table.name}`);
    await pause();
    file.signal?.throwIfAborted();
  }
  onProgress?.(100, `SQLite schema ready: ${tables.length} tables`);
  return { tables, warnings };
}

/** Reading a file that has a log leaves new files beside it, so that a copy of both is read. */
async function openWithLog(path: string) {
  const open = (file: string) => new Database(file, { readonly: true, fileMustExist: true });
  const { bytes } = await readStart(path, 20);
  if (bytes[18] !== WITH_LOG) return { database: open(path), removeCopy: async () => undefined, warnings: [] };
  const folder = await makeScratchFolder("pos-sqlite-");
  const copy = join(folder, "source.db");
  try {
    await copyFile(path, copy);
    const hasLog = existsSync(`${path}-wal`);
    if (hasLog) await copyFile(`${path}-wal`, `${copy}-wal`);
    return {
      database: open(copy),
      removeCopy: () => removeScratchFolder(folder),
      warnings: hasLog ? [] : [WITHOUT_LOG],
    };
  } catch (error) {
    await removeScratchFolder(folder);
    throw error;
  }
}
