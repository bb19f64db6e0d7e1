/*
 * Streams a source into a new folder: first copies of its raw files, then a CSV file for each
 * table, and last manifest.json, which ties the archive's file names to the source's. Rows go from
 * the table to the disk one at a time. A cancellation or a failed write ends the call before the
 * manifest is written, so a folder without one holds an archive that was broken off or is still
 * being written.
 */
import { randomUUID } from "node:crypto";
import { createWriteStream } from "node:fs";
import { copyFile, mkdir, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { Readable } from "node:stream";
import { pipeline } from "node:stream/promises";
import type { ImportSource, SourceTable } from "../../sources/importSource";
import type { ImportOptions } from "../importOptions";
import { keptValue } from "../sourceColumns";

const BYTE_ORDER_MARK = "\uFEFF";

/** Keeps everything that a source holds, also what the shop has no place for. Answers the folder. */
export async function archiveSource(
  source: ImportSource,
  dataFolder: string,
  { clock, onProgress, checkCancelled }: Pick<ImportOptions, "clock" | "onProgress" | "checkCancelled">,
): Promise<string> {
  const createdAt = new Date(clock()).toISOString();
  // Windows allows no colon in a file name, so 08:15:00.000Z becomes 08-15-00-000Z. The UUID keeps
  // archives of the same millisecond apart.
  const folder = join(dataFolder, "import-archives", `${createdAt.replaceAll(/[:.]/g, "-")}-${randomUUID()}`);
  await mkdir(folder, { recursive: true });
  const originals = await copyOriginals(source, folder, checkCancelled);

  const tables: object[] = [];
  for (const [index, table] of source.tables.entries()) {
    // The number keeps apart names that turn out alike: "Sale Items" and "Sale_Items" become
    // 001-Sale_Items.csv and 002-Sale_Items.csv.
    const archiveFile = `${String(index + 1).padStart(3, "0")}-${table.name.replaceAll(/[^A-Za-z0-9_-]/g, "_")}.csv`;
    const rowCount = await writeTable(table, folder, archiveFile, checkCancelled);
    const { name, file, columns, deletedRows = 0, codePage } = table;
    tables.push({ table: name, sourceFile: file, archiveFile, columns, rowCount, deletedRows, codePage });
    onProgress((100 * (index + 1)) / source.tables.length, `Preserving source table ${name}`);
  }
  const { format, ignoredFiles = [], warnings } = source;
  const manifest = { format, createdAt, tables, originals, ignoredFiles, warnings };
  await writeFile(join(folder, "manifest.json"), JSON.stringify(manifest, null, 2));
  return folder;
}

async function copyOriginals({ rawFiles = [] }: ImportSource, folder: string, checkCancelled: () => void) {
  if (rawFiles.length > 0) await mkdir(join(folder, "originals"));
  const copied: { sourceFile: string; archiveFile: string }[] = [];
  for (const [index, { path, name }] of rawFiles.entries()) {
    checkCancelled();
    const archiveFile = `originals/${index + 1}-${name.replaceAll(/[^A-Za-z0-9_.-]/g, "_")}`;
    await copyFile(path, join(folder, archiveFile));
    copied.push({ sourceFile: name, archiveFile });
  }
  return copied;
}

/** Answers how many rows it has written. What it can't finish it takes back, and says so. */
async function writeTable(
  table: SourceTable,
  folder: string,
  archiveFile: string,
  checkCancelled: () => void,
): Promise<number> {
  const file = join(folder, archiveFile);
  const names = table.columns.map(({ name }) => name);
  let rowsSaved = 0;
  async function* lines() {
    yield BYTE_ORDER_MARK + line(names);
    for await (const row of table.rows()) {
      checkCancelled();
      yield line(names.map((name) => row[name]));
      // Runs when the stream asks for more, so after a failure the count can include rows that
      // never reached the disk.
      rowsSaved += 1;
    }
  }
  try {
    await pipeline(Readable.from(lines()), createWriteStream(file, { flags: "wx" }));
    return rowsSaved;
  } catch (error) {
    const { message: reason, code } = error as NodeJS.ErrnoException;
    // With the flag wx, EEXIST means that the file was there before this call, so it isn't this
    // call's to remove.
    if (code !== "EEXIST") await rm(file, { force: true });
    await writeFile(join(folder, "incomplete.json"), JSON.stringify({ table: table.name, rowsSaved, reason }, null, 2));
    throw error;
  }
}

const line = (cells: readonly unknown[]): string => `${cells.map(cell).join(",")}\r\n`;

/**
 * Quotes every cell, so that commas and line breaks stay inside it: 5" pipe becomes "5"" pipe".
 * Null or undefined from keptValue becomes an empty pair of quotes.
 */
const cell = (value: unknown): string => `"${String(keptValue(value as never) ?? "").replaceAll('"', '""')}"`;
