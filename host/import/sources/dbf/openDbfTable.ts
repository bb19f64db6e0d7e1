/*
 * Opens one table: checks its header, settles its name, finds its memo file and counts what will
 * be left out, then returns a description whose `rows` reads the records on demand. Raw files and
 * warnings go into the `DbfSource` that the tables share, and stay there even if a later step
 * fails. The records are read through once here for the counts, and again for each pass over the
 * rows.
 */
import { open, readdir, stat } from "node:fs/promises";
import { basename, dirname, extname, join, relative } from "node:path";
import { Refusal } from "../../../../shared/refusal";
import { readStart } from "../detectFormat";
import type { ReadOptions, SourceColumn, SourceTable } from "../importSource";
import { readFully } from "../readFully";
import { textDecoder } from "../textDecoder";
import { codePage, type DbfField, dbfHeader, fieldsFromHeader, freeName, isDbfHeader } from "./dbfHeader";
import { DbfNotes } from "./dbfNotes";
import { type DbfTableFile, dbfRows, isDeleted, isEmpty, MEMO_TYPES, recordBlocks } from "./dbfRows";

/** What the tables of a source have in common. */
export interface DbfSource {
  /** The folder that they were found in. */
  root: string;
  options: ReadOptions;
  /** Those of the tables so far. */
  names: Set<string>;
  /** Every file that belongs to a table, with its name in the folder. */
  rawFiles: Map<string, string>;
  warnings: string[];
}

/**
 * Covers the types that `fieldReader` and the memo reader handle. The hidden field of type "0" is
 * filtered out before `asColumn` looks here.
 */
const COLUMN_TYPES: Record<string, SourceColumn["type"]> = {
  C: "text",
  N: "decimal",
  F: "decimal",
  I: "int",
  Y: "decimal",
  B: "decimal",
  D: "datetime",
  T: "datetime",
  L: "bit",
  M: "text",
  G: "binary",
  W: "binary",
  V: "text",
  Q: "binary",
};

export async function openDbfTable(path: string, source: DbfSource): Promise<SourceTable> {
  const { root, options, rawFiles, warnings } = source;
  const { bytes, size } = await readStart(path);
  if (!isDbfHeader(bytes, size)) throw new Refusal("Invalid DBF header");
  const name = freeName(basename(path, extname(path)).toUpperCase(), source.names);
  const header = dbfHeader(bytes);
  const fields = fieldsFromHeader(bytes);
  const textPage = codePage(header.codePageMark, options.encoding);

  // A file of 1,098 bytes with a header of 97 and records of 50 holds 20 whole ones, the odd byte
  // being dropped. If the header counts 25, 20 are read and 5 are reported missing.
  const storedCount = Math.floor((size - header.headerLength) / header.recordLength);
  const recordCount = Math.min(header.recordCount, storedCount);
  const missing = header.recordCount - recordCount;
  if (missing > 0) warnings.push(`${name}: truncated; ${missing} incomplete/missing records preserved in report`);
  const memoPath = await findMemoFile(path);
  if (memoPath) rawFiles.set(memoPath, relative(root, memoPath));
  else if (fields.some(({ type }) => MEMO_TYPES.includes(type))) {
    warnings.push(`${name}: memo companion missing; memo values will be null`);
  }

  const file: DbfTableFile = { ...header, recordCount, path, memoPath, fields, decode: textDecoder(textPage) };
  // `recordCount` must be settled by now, as the pass stops there. Rows are left out by the same
  // tests as in `dbfRows`, so that `rowCount` agrees with what `rows` yields.
  const { deletedRows, emptyRows } = await countLeftOut(file, options.signal);
  if (emptyRows > 0) {
    warnings.push(
      `${name}: the file is damaged: ${emptyRows} rows are empty and were left out, and one beside them may be incomplete`,
    );
  }
  // Bytes behind the last counted record can be anything, so they are taken for rows only if the
  // first of them begins like one.
  if (storedCount > recordCount && (await isRecord(path, header.headerLength + recordCount * header.recordLength))) {
    warnings.push(
      `${name}: ${storedCount - recordCount} rows behind the ${recordCount} that the table counts were left out. If the ` +
        "old program was not closed properly, open and close the table there, and choose it again",
    );
  }
  // One for the table, not for each pass, so that a second reading doesn't count the same rows
  // again.
  const notes = new DbfNotes(name, recordCount, warnings);
  return {
    name,
    file: relative(root, path),
    codePage: textPage,
    fileDate: (await stat(path)).mtime.toISOString(),
    deletedRows,
    rowCount: recordCount - deletedRows - emptyRows,
    columns: fields.filter(({ type }) => type !== "0").map(asColumn),
    rows: () => dbfRows(file, notes, options.signal),
  };
}

/**
 * "Orders.DBF" finds "ORDERS.FPT", even where the file system tells upper and lower case apart.
 * Sorting settles the choice if there are two: of "orders.dbt" and "orders.fpt" the first is
 * taken.
 */
async function findMemoFile(path: string): Promise<string | undefined> {
  const name = basename(path, extname(path)).toLowerCase();
  const beside = (await readdir(dirname(path))).sort();
  const memo = beside.find((entry) => [`${name}.fpt`, `${name}.dbt`].includes(entry.toLowerCase()));
  return memo && join(dirname(path), memo);
}

/** A record begins with a space, or with the mark of a deleted one. */
async function isRecord(path: string, position: number): Promise<boolean> {
  const file = await open(path);
  try {
    // Starts as zero, which is no record's mark, so a position at which nothing can be read gives
    // false.
    const mark = Buffer.alloc(1);
    await readFully(file, mark, position);
    return mark[0] === 0x20 || isDeleted(mark, 0);
  } finally {
    await file.close();
  }
}

async function countLeftOut(file: DbfTableFile, signal?: AbortSignal) {
  let deletedRows = 0;
  let emptyRows = 0;
  for await (const { bytes, count } of recordBlocks(file, signal)) {
    for (let index = 0; index < count; index++) {
      const start = index * file.recordLength;
      if (isDeleted(bytes, start)) deletedRows++;
      else if (isEmpty(bytes, start, file.recordLength)) emptyRows++;
    }
  }
  return { deletedRows, emptyRows };
}

const asColumn = ({ name, type, nullable }: DbfField): SourceColumn => ({
  name,
  type: COLUMN_TYPES[type] as SourceColumn["type"],
  nullable,
  declaredType: type,
});
