/*
 * Reads the records of a table block by block and turns them into rows. `valueReaders` settles
 * once per pass how each field is read, and `dbfRows` then applies these readers to each record
 * that is neither deleted nor empty. A value that can't be read becomes null and is noted under
 * the record's number, while the row itself is kept. The memo file is opened for one pass and
 * closed with it.
 */
import { open } from "node:fs/promises";
import { setImmediate as pause } from "node:timers/promises";
import { newRow, type SourceRow } from "../importSource";
import { readFully } from "../readFully";
import type { DecodeText } from "../textDecoder";
import type { DbfField } from "./dbfHeader";
import { type MemoFile, openMemoFile } from "./dbfMemo";
import type { DbfNotes } from "./dbfNotes";
import { type FieldReader, type FlagReader, fieldReader, trimmedText } from "./dbfValues";

const BLOCK = 262_144;
const DELETED = 0x2a;
export const MEMO_TYPES = "MGW";

export interface DbfTableFile {
  path: string;
  version: number;
  memoPath: string | undefined;
  headerLength: number;
  recordLength: number;
  /** The whole records in the file, those marked as deleted included. */
  recordCount: number;
  fields: DbfField[];
  decode: DecodeText;
}

/** The records in blocks, the number of the first one with each. */
export async function* recordBlocks(
  { path, headerLength, recordLength, recordCount }: DbfTableFile,
  signal?: AbortSignal,
): AsyncGenerator<{ bytes: Buffer; first: number; count: number }> {
  // With records of 100 bytes a block holds 2621 of them, or 262,100 bytes. A record longer than a
  // block is read alone, as zero per block would never get on.
  const perBlock = Math.max(1, Math.floor(BLOCK / recordLength));
  const file = await open(path);
  try {
    // Filled anew for each block: a consumer must be done with these bytes before it asks for the
    // next block.
    const bytes = Buffer.allocUnsafe(perBlock * recordLength);
    for (let first = 0; first < recordCount; ) {
      signal?.throwIfAborted();
      const block = bytes.subarray(0, Math.min(perBlock, recordCount - first) * recordLength);
      // Only whole records count; what a short read has of another is read again from its
      // beginning on the next turn. A count of zero ends the pass, which would otherwise repeat
      // the same read forever.
      const count = Math.floor((await readFully(file, block, headerLength + first * recordLength)) / recordLength);
      if (count === 0) return;
      yield { bytes, first, count };
      first += count;
      // A read from memory answers at once, and a cancellation must come through.
      await pause();
    }
  } finally {
    await file.close();
  }
}

export const isDeleted = (bytes: Buffer, start: number) => bytes[start] === DELETED;

/** A copy that was interrupted, or a lost part of the disk, leaves zeros. Programs write a space at least. */
export function isEmpty(bytes: Buffer, start: number, recordLength: number): boolean {
  if (bytes[start] !== 0) return false;
  for (let index = start + 1; index < start + recordLength; index++) if (bytes[index] !== 0) return false;
  return true;
}

export async function* dbfRows(table: DbfTableFile, notes: DbfNotes, signal?: AbortSignal): AsyncGenerator<SourceRow> {
  const memos = openMemos(table);
  try {
    const readers = valueReaders(table, memos);
    for await (const { bytes, first, count } of recordBlocks(table, signal)) {
      for (let index = 0; index < count; index++) {
        const start = index * table.recordLength;
        if (isDeleted(bytes, start) || isEmpty(bytes, start, table.recordLength)) continue;
        const note = (message: string) => notes.add(message, first + index);
        const row = newRow();
        for (const { name, read } of readers) {
          try {
            row[name] = read(bytes, start, note);
          } catch {
            row[name] = null;
            note(`invalid ${name} value`);
          }
        }
        yield row;
      }
      notes.publish();
    }
  } finally {
    // Also reached when the consumer stops early or a read fails, so the notes of an unfinished
    // block aren't lost.
    notes.publish();
    memos?.close();
  }
}

/**
 * A memo file that can't be opened costs only the memos: they become null, and the other fields
 * are still read.
 */
function openMemos({ memoPath, version }: DbfTableFile): MemoFile | undefined {
  if (!memoPath) return undefined;
  try {
    return openMemoFile(memoPath, version);
  } catch {
    return undefined;
  }
}

function valueReaders({ fields, decode }: DbfTableFile, memos: MemoFile | undefined) {
  const flags = fields.find(({ type }) => type === "0");
  // Bit 10 is the third lowest bit of the field's second byte: 10 >> 3 is 1 and 10 & 7 is 2.
  // Without a hidden field, or past its end, a bit counts as not set.
  const isSet: FlagReader = (bytes, start, bit) => {
    if (!flags || bit === undefined || bit >= flags.length * 8) return false;
    return (((bytes[start + flags.offset + (bit >> 3)] as number) >> (bit & 7)) & 1) === 1;
  };
  return fields
    .filter((field) => field !== flags)
    .map((field) => {
      const read = MEMO_TYPES.includes(field.type)
        ? memoReader(field, decode, memos)
        : fieldReader(field, decode, isSet);
      const { name, nullBit } = field;
      if (nullBit === undefined) return { name, read };
      // The flag is asked first, so that whatever bytes a null field holds are neither parsed nor
      // noted as damaged.
      const orNull: FieldReader = (bytes, start, note) =>
        isSet(bytes, start, nullBit) ? null : read(bytes, start, note);
      return { name, read: orNull };
    });
}

function memoReader(field: DbfField, decode: DecodeText, memos: MemoFile | undefined): FieldReader {
  if (!memos) return () => null;
  const isText = field.type === "M" && !field.binary;
  return (bytes, start, note) => {
    const block = memoBlock(field, bytes.subarray(start + field.offset, start + field.offset + field.length));
    if (!block) return null;
    try {
      const memo = memos.read(block);
      return isText ? trimmedText(memo, 0, memo.length, decode) : memo.toString("base64");
    } catch {
      note("damaged memo value");
      return null;
    }
  };
}

/** 0 where there is no memo. */
function memoBlock({ length }: DbfField, bytes: Buffer): number {
  // Four bytes hold the block as a binary number. A field of another length holds it as digits, so
  // "        12" gives 12 and a blank one 0.
  if (length === 4) return bytes.readUInt32LE();
  const digits = bytes.toString("latin1").trim();
  return /^\d+$/.test(digits) ? Number(digits) : 0;
}
