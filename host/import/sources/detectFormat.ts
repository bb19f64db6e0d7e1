/*
 * Tells the format of a file from its first bytes, not from its extension. `readStart` fetches
 * them, and `formatOf` tries the fixed starts, then the headers of tables and data pages, and at
 * last the words of SQL. `detectHeader` adds a label and whether a reader takes the file directly.
 * An unknown format is an answer here and not an error, while a path that is no regular file is
 * refused.
 */
import { open, stat } from "node:fs/promises";
import { Refusal } from "../../../shared/refusal";
import { isDbfHeader } from "./dbf/dbfHeader";
import type { ReadableFormat } from "./importSource";
import { readFully } from "./readFully";
import { pageHeader } from "./sqlServer/page";

/**
 * Bounds the search for SQL too: a telling statement must begin within these 64 KiB to count.
 */
const HEADER_BYTES = 65_536;

export interface FormatDetection {
  format: ReadableFormat | "zip" | "rar" | "unknown";
  label: string;
  /** A reader opens it directly. Archives are unpacked first, and one inside another is left alone. */
  supported: boolean;
  /** What is said when no reader can open the file. */
  message: string;
}

const NOT_RECOGNISED = "Format not recognised. Use the existing CSV/manual import path.";

const LABELS: Record<FormatDetection["format"], string> = {
  sqlite: "SQLite database",
  "mssql-bak": "SQL Server backup",
  "mssql-mdf": "SQL Server data file",
  "access-mdb": "Microsoft Access Jet database",
  "access-accdb": "Microsoft Access ACE database",
  "sql-dump": "SQL text dump",
  dbf: "FoxPro / dBase tables",
  zip: "ZIP archive",
  rar: "RAR archive",
  unknown: "Unknown format",
};

/** What the files of a format begin with. */
const STARTS: [format: FormatDetection["format"], ...starts: string[]][] = [
  ["sqlite", "SQLite format 3\0"],
  // Compressed backups have a start of their own.
  ["mssql-bak", "TAPE", "MSSQLBAK"],
  ["access-mdb", "\0\x01\0\0Standard Jet DB"],
  ["access-accdb", "\0\x01\0\0Standard ACE DB"],
  ["zip", "PK\x03\x04", "PK\x05\x06", "PK\x07\x08"],
  ["rar", "Rar!\x1a\x07\0", "Rar!\x1a\x07\x01\0"],
];

/**
 * Carries the whole detection, so that whoever catches it can tell the format and label beside the
 * message.
 */
export class UnsupportedSourceError extends Refusal {
  override name = "UnsupportedSourceError";

  constructor(readonly detection: FormatDetection) {
    super(detection.message);
  }
}

export const NOTHING_IN_ARCHIVE: FormatDetection = {
  format: "zip",
  label: LABELS.zip,
  supported: false,
  message: "No recognised backup file was found inside this ZIP archive. Use the existing CSV/manual import path.",
};

export async function detectFormat(path: string): Promise<FormatDetection> {
  return detectHeader((await readStart(path)).bytes);
}

/** For the readers' `canRead`. */
export const hasFormat =
  (...formats: FormatDetection["format"][]) =>
  async (path: string): Promise<boolean> =>
    formats.includes((await detectFormat(path)).format);

/** The first bytes of a file, and how large all of it is. */
export async function readStart(path: string, length = HEADER_BYTES): Promise<{ bytes: Buffer; size: number }> {
  // Checked before the file is opened, since a folder or a pipe has no start that could be read
  // like a file's.
  const stats = await stat(path);
  if (!stats.isFile()) throw new Refusal("Choose a regular backup file.");
  const file = await open(path);
  try {
    // A file of 100 bytes gets a buffer of 100, not of the full length. The result is cut to what
    // was really read, while `size` stays that of the whole file.
    const bytes = Buffer.alloc(Math.min(length, stats.size));
    return { bytes: bytes.subarray(0, await readFully(file, bytes, 0)), size: stats.size };
  } finally {
    await file.close();
  }
}

export function detectHeader(bytes: Buffer): FormatDetection {
  const format = formatOf(bytes.subarray(0, HEADER_BYTES));
  const supported = format !== "zip" && format !== "rar" && format !== "unknown";
  return { format, label: LABELS[format], supported, message: NOT_RECOGNISED };
}

function formatOf(bytes: Buffer): FormatDetection["format"] {
  // Latin-1 gives one character per byte, so the starts are compared byte by byte. The longest of
  // them has 19 characters.
  const start = bytes.toString("latin1", 0, 24);
  const known = STARTS.find(([, ...starts]) => starts.some((candidate) => start.startsWith(candidate)));
  if (known) return known[0];
  if (isDbfHeader(bytes)) return "dbf";
  if (pageHeader(bytes)) return "mssql-mdf";
  return isSqlText(bytes) ? "sql-dump" : "unknown";
}

/** What only a dump says. "Replace" alone is a word of many texts. */
const SQL = /\bCREATE\s+TABLE\b|\bINSERT\s+[[\]"`.]*[\p{L}\p{N}_]|\bREPLACE\s+(?:(?:LOW_PRIORITY|DELAYED)\s+)?INTO\b/iu;

function isSqlText(bytes: Buffer): boolean {
  const text = plainText(bytes);
  return text !== undefined && SQL.test(text);
}

function plainText(bytes: Buffer): string | undefined {
  // A UTF-16 dump must be caught by its byte order mark, as the zero byte in each of its ASCII
  // letters would make it binary below.
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return new TextDecoder("utf-16le").decode(bytes);
  if (bytes[0] === 0xfe && bytes[1] === 0xff) return new TextDecoder("utf-16be").decode(bytes);
  // Bytes above 127 pass, so dumps in UTF-8 or a single-byte code page count as text. The SQL
  // words are found in both, being plain ASCII.
  const isText = bytes.every((byte) => byte >= 32 || byte === 9 || byte === 10 || byte === 13);
  return isText ? bytes.toString("utf8") : undefined;
}
