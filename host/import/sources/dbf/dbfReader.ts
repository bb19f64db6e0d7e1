/*
 * Turns one or several table files into a single import source. The paths are opened one after
 * another against one shared `DbfSource`, in which files and warnings gather. A table that fails
 * becomes a warning, and the import is refused only when no table is left. Rows stay in their
 * files until a table's `rows` is called.
 */
import { dirname, relative } from "node:path";
import { Refusal } from "../../../../shared/refusal";
import { readStart } from "../detectFormat";
import type { ImportSource, ReadOptions, ReportProgress, SourceReader, SourceTable } from "../importSource";
import { isDbfHeader } from "./dbfHeader";
import { type DbfSource, openDbfTable } from "./openDbfTable";

export const DbfReader: SourceReader = {
  async canRead(path) {
    const { bytes, size } = await readStart(path);
    return isDbfHeader(bytes, size);
  },
  read: (path, onProgress, options) => readDbfFiles([path], dirname(path), onProgress, options),
};

/** Reads the tables of an old shop program as one source. `root` is the folder that they were found in. */
export async function readDbfFiles(
  paths: readonly string[],
  root: string,
  onProgress?: ReportProgress,
  options: ReadOptions = {},
): Promise<ImportSource> {
  const source: DbfSource = { root, options, names: new Set(), rawFiles: new Map(), warnings: [] };
  const { rawFiles, warnings } = source;
  const tables: SourceTable[] = [];
  for (const path of paths) {
    options.signal?.throwIfAborted();
    const name = relative(root, path);
    // Entered before the table is opened, so that an unreadable file is listed among the raw files
    // too.
    rawFiles.set(path, name);
    try {
      const table = await openDbfTable(path, source);
      tables.push(table);
      onProgress?.((100 * tables.length) / paths.length, `Reading ${table.name}: ${table.rowCount} rows`);
    } catch (error) {
      // A cancellation while a table is being opened lands here as well, and mustn't be listed as
      // an unreadable table.
      options.signal?.throwIfAborted();
      warnings.push(`${name}: table unreadable: ${(error as Error).message}`);
    }
  }
  if (tables.length === 0) {
    throw new Refusal(`DBF files were found but could not be read. ${warnings.slice(0, 3).join("; ")}`);
  }
  return {
    format: "dbf",
    tables,
    warnings,
    rawFiles: Array.from(rawFiles, ([path, name]) => ({ path, name })),
    // Each pass over a table opens and closes its own files.
    close: async () => undefined,
  };
}
