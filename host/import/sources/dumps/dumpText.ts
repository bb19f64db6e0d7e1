import { isUtf8 } from "node:buffer";
import { open } from "node:fs/promises";
import iconv from "iconv-lite";
import { readFully } from "../readFully";

const PIECE = 4 * 1024 ** 2;
const HEAD = 65_536;
const TAIL = 1_024;
const FIRST_LINE = /^-- (?:PostgreSQL database dump|(?:MySQL|MariaDB) dump \d.*)\r?$/m;
const LAST_LINE = /^-- (?:PostgreSQL database (?:cluster )?dump complete|Dump completed)/m;
const GO_LINE = /^[ \t]*GO[ \t]*\r?$/im;

export type Encoding = "utf-8" | "windows-1252" | "utf-16le" | "utf-16be";

/** How the text of a dump is to be read. */
export interface DumpText {
  encoding: Encoding;
  /** As MySQL has it: in quotes, a backslash takes the next character along. */
  hasBackslashes: boolean;
  /** A line GO ends a statement. */
  hasGoLines: boolean;
  /** A script of SQL Server: a statement also ends where the next one begins. */
  hasBatches: boolean;
  /** The program that wrote it ends each dump with a line that is missing here. */
  isUnfinished: boolean;
}

/** As a character, and as the three bytes of UTF-8. */
const BYTE_ORDER_MARK = /^(?:\ufeff|\xef\xbb\xbf)/;
const BEYOND_ASCII = /[\x80-\xff]/;

/**
 * A dump is cut up with a character for each of its bytes, which is three times as fast as with its real ones. What is
 * cut out gets these here.
 */
export function realText(text: string, encoding: Encoding): string {
  if (isWide(encoding) || !BEYOND_ASCII.test(text)) return text;
  const bytes = Buffer.from(text, "latin1");
  return encoding === "utf-8" ? bytes.toString("utf8") : iconv.decode(bytes, encoding);
}

/** A real text as if it had been cut out. */
export function cutText(text: string, encoding: Encoding): string {
  if (isWide(encoding)) return text;
  return (encoding === "utf-8" ? Buffer.from(text) : iconv.encode(text, encoding)).toString("latin1");
}

const isWide = (encoding: Encoding) => encoding.startsWith("utf-16");

function cuttableText(bytes: Buffer, encoding: Encoding): string {
  if (!isWide(encoding)) return bytes.toString("latin1");
  const whole = bytes.subarray(0, bytes.length & ~1);
  return (encoding === "utf-16le" ? whole : Buffer.from(whole).swap16()).toString("utf16le");
}

/** Reads a dump once to learn how it is written, so that it never has to lie in memory as a whole. */
export async function examineDump(path: string, signal?: AbortSignal): Promise<DumpText> {
  let encoding = await markedEncoding(path);
  let head = "";
  let tail = "";
  let hasGoLines = false;
  for await (const { bytes } of linesOf(path, encoding, signal)) {
    if (encoding === "utf-8" && !isUtf8(bytes)) encoding = "windows-1252";
    const text = cuttableText(bytes, encoding);
    if (head.length < HEAD) head = (head + text.slice(0, HEAD)).slice(0, HEAD);
    tail = (tail + text.slice(-TAIL)).slice(-TAIL);
    hasGoLines ||= GO_LINE.test(text);
  }
  const isMySql = /mysqldump|ENGINE\s*=/i.test(head);
  const isSqlite = /^PRAGMA\b/im.test(head);
  // GO can also be a line in some text of another program's dump.
  const hasBatches = hasGoLines && !isMySql && !/PostgreSQL database dump/i.test(head);
  return {
    encoding,
    hasGoLines,
    hasBatches,
    hasBackslashes: !isSqlite && (isMySql || (!hasBatches && head.includes("`"))),
    isUnfinished: FIRST_LINE.test(head) && !LAST_LINE.test(tail),
  };
}

/** The text in pieces of whole lines. `progress` says how far into the file each reaches, from 0 to 1. */
export async function* decodeDumpText(
  path: string,
  encoding: Encoding,
  signal?: AbortSignal,
): AsyncGenerator<{ text: string; progress: number; isLast: boolean }> {
  let isFirst = true;
  for await (const { bytes, ...place } of linesOf(path, encoding, signal)) {
    const text = cuttableText(bytes, encoding);
    yield { text: isFirst ? text.replace(BYTE_ORDER_MARK, "") : text, ...place };
    isFirst = false;
  }
}

async function markedEncoding(path: string): Promise<Encoding> {
  const file = await open(path);
  try {
    const mark = Buffer.alloc(2);
    await readFully(file, mark, 0);
    if (mark.readUInt16BE() === 0xfffe) return "utf-16le";
    return mark.readUInt16BE() === 0xfeff ? "utf-16be" : "utf-8";
  } finally {
    await file.close();
  }
}

/** Whole lines, so that no character and no word lies across two pieces. */
async function* linesOf(path: string, encoding: Encoding, signal?: AbortSignal) {
  const file = await open(path);
  try {
    const { size } = await file.stat();
    let begun: Buffer[] = [];
    for (let position = 0; position < size; position += PIECE) {
      signal?.throwIfAborted();
      const piece = Buffer.allocUnsafe(Math.min(PIECE, size - position));
      const read = await readFully(file, piece, position);
      const isLast = position + PIECE >= size;
      const end = isLast ? read : endOfLines(piece, encoding);
      if (end === 0 && !isLast) {
        // Joined only at its end, since a line can be as long as the file.
        begun.push(piece);
        continue;
      }
      const bytes = Buffer.concat([...begun, piece.subarray(0, end)]);
      yield { bytes, progress: (position + read) / size, isLast };
      begun = [piece.subarray(end)];
    }
  } finally {
    await file.close();
  }
}

function endOfLines(bytes: Buffer, encoding: Encoding): number {
  if (!isWide(encoding)) return bytes.lastIndexOf("\n") + 1;
  const newline = Buffer.from(encoding === "utf-16le" ? "\n\0" : "\0\n");
  let end = bytes.lastIndexOf(newline);
  // Half of one character and half of the next can look like a line's end.
  while (end > 0 && end % 2 === 1) end = bytes.lastIndexOf(newline, end - 1);
  return end < 0 ? 0 : end + 2;
}
