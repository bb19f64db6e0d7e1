/*
 * Picks the reader for a chosen path and hands back an open ImportSource. A folder is searched for
 * DBF tables; an archive is unpacked into a scratch folder and searched the same way, with the
 * first supported file in it as the second choice; other files go by their detected format through
 * openDetected to one of READERS. Whoever gets the source must close it, since for an archive that
 * also removes the scratch folder. A failure along the way removes the folder at once.
 */
import { readdir, stat } from "node:fs/promises";
import { join } from "node:path";
import { Refusal } from "../../../shared/refusal";
import { AccessReader } from "./access/accessReader";
import { extractRarSafely } from "./archives/extractRarSafely";
import { extractZipSafely } from "./archives/extractZipSafely";
import { dbfFiles } from "./dbf/dbfFiles";
import { DbfReader, readDbfFiles } from "./dbf/dbfReader";
import { detectFormat, type FormatDetection, NOTHING_IN_ARCHIVE, UnsupportedSourceError } from "./detectFormat";
import { SqlDumpReader } from "./dumps/sqlDumpReader";
import type { ImportSource, ReadableFormat, ReadOptions, ReportProgress, SourceReader } from "./importSource";
import { makeScratchFolder, removeScratchFolder } from "./scratchFolder";
import { SqliteReader } from "./sqlite/sqliteReader";
import { MssqlBakReader } from "./sqlServer/mssqlBakReader";

/**
 * Backup and data file share one reader, as do both Access formats. The Record type makes the
 * compiler ask for an entry when ReadableFormat grows.
 */
const READERS: Record<ReadableFormat, SourceReader> = {
  sqlite: SqliteReader,
  "mssql-bak": MssqlBakReader,
  "mssql-mdf": MssqlBakReader,
  "access-mdb": AccessReader,
  "access-accdb": AccessReader,
  "sql-dump": SqlDumpReader,
  dbf: DbfReader,
};

/** Opens whatever the shop's owner chose: a database or a backup, an archive, or a folder with tables. */
export async function openSource(
  path: string,
  onProgress?: ReportProgress,
  options: ReadOptions = {},
): Promise<ImportSource> {
  options.signal?.throwIfAborted();
  if ((await stat(path)).isDirectory()) return openFolder(path, onProgress, options);
  const detection = await detectFormat(path);
  // detectFormat gets no signal, so a cancellation during it is noticed only here, before anything
  // is unpacked or read.
  options.signal?.throwIfAborted();
  const isArchive = detection.format === "zip" || detection.format === "rar";
  return isArchive ? openZipArchive(path, onProgress, options) : openDetected(path, detection, onProgress, options);
}

export async function openDetected(
  path: string,
  detection: FormatDetection,
  onProgress?: ReportProgress,
  options: ReadOptions = {},
): Promise<ImportSource> {
  if (!detection.supported) throw new UnsupportedSourceError(detection);
  return READERS[detection.format as ReadableFormat].read(path, onProgress, options);
}

async function openFolder(
  folder: string,
  onProgress: ReportProgress | undefined,
  options: ReadOptions,
): Promise<ImportSource> {
  const { files, ignored } = await dbfFiles(folder, options.signal);
  if (files.length === 0) {
    // At most five names go into the message: with 12 ignored files the first 5 are shown.
    const found =
      ignored.length > 0
        ? `Files found: ${ignored.slice(0, 5).join(", ")}.`
        : "The folder contains no candidate data files.";
    throw new Refusal(
      "No readable FoxPro/DBF tables were found in this folder or its subfolders. Choose the extracted folder " +
        "containing DBF tables (including renamed XLG/DLK tables). For a ZIP/RAR archive or CSV/JSON/Excel file, " +
        `select the file using Choose backup. ${found}`,
    );
  }
  return { ...(await readDbfFiles(files, folder, onProgress, options)), ignoredFiles: ignored };
}

/** Unpacks a ZIP or RAR archive into a folder of its own, which goes when the source is closed. */
export async function openZipArchive(
  path: string,
  onProgress?: ReportProgress,
  options: ReadOptions = {},
): Promise<ImportSource> {
  // Stands before the try, since there is no folder to remove when making it fails.
  const folder = await makeScratchFolder("pos-import-archive-");
  try {
    onProgress?.(0, "Extracting archive…");
    const notes = await extract(path, folder, options.signal);
    options.signal?.throwIfAborted();
    const { files, ignored } = await dbfFiles(folder, options.signal);
    // Tables win over database files: openFirstFile is reached only when not one DBF table was
    // found.
    if (files.length > 0) {
      const source = await readDbfFiles(files, folder, onProgress, options);
      source.warnings.push(...notes.warnings);
      return { ...source, ignoredFiles: [...ignored, ...notes.ignored], close: () => removeScratchFolder(folder) };
    }
    const source = await openFirstFile(folder, onProgress, options);
    return {
      ...source,
      async close() {
        // The reader lets go of its file first, as Windows may refuse to delete a file that is
        // still open.
        await source.close();
        await removeScratchFolder(folder);
      },
    };
  } catch (error) {
    await removeScratchFolder(folder);
    throw error;
  }
}

/**
 * Extracting a ZIP yields no notes, so it answers with empty lists and the caller can handle both
 * kinds alike.
 */
async function extract(path: string, folder: string, signal?: AbortSignal) {
  if ((await detectFormat(path)).format === "rar") return extractRarSafely(path, folder, signal);
  await extractZipSafely(path, folder, undefined, signal);
  return { warnings: [], ignored: [] };
}

async function openFirstFile(
  folder: string,
  onProgress: ReportProgress | undefined,
  options: ReadOptions,
): Promise<ImportSource> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true });
  const files = entries.filter((entry) => entry.isFile()).map((entry) => join(entry.parentPath, entry.name));
  // Sorting by the whole path makes the choice independent of the order in which the disk lists
  // files: a/z.bak is tried before b/a.bak.
  for (const file of files.sort()) {
    const detection = await detectFormat(file);
    // The first supported file decides. If its reader fails, the error goes on and no later file
    // is tried.
    if (detection.supported) return openDetected(file, detection, onProgress, options);
  }
  throw new UnsupportedSourceError(NOTHING_IN_ARCHIVE);
}
