import { closeSync, fstatSync, openSync, readSync } from "node:fs";

const LONGEST_MEMO = 16_777_216;
const DBT_BLOCK = 512;
const DBASE_4 = new Set([0x8b, 0xcb]);
const DBASE_4_MARK = 0x0008ffff;
const END_OF_MEMO = Buffer.from([0x1a, 0x1a]);

/** The long texts and pictures of a table, in a file of their own beside it. */
export interface MemoFile {
  /** Throws when the memo is damaged. */
  read(block: number): Buffer;
  close(): void;
}

/** `version` is the table's: dBase IV keeps its memos in another way than dBase III. */
export function openMemoFile(path: string, version: number): MemoFile {
  const file = openSync(path, "r");
  const { size } = fstatSync(file);

  function bytesAt(offset: number, length: number): Buffer {
    if (length > LONGEST_MEMO || offset + length > size) throw new Error("The memo runs past its file.");
    const bytes = Buffer.allocUnsafe(length);
    if (readSync(file, bytes, 0, length, offset) < length) throw new Error("The memo file ends early.");
    return bytes;
  }

  const readFoxPro = (offset: number) => bytesAt(offset + 8, bytesAt(offset, 8).readUInt32BE(4));

  function readDBase4(offset: number): Buffer {
    const head = bytesAt(offset, 8);
    // Its length counts these eight bytes too.
    if (head.readUInt32LE(0) === DBASE_4_MARK) return bytesAt(offset + 8, head.readUInt32LE(4) - 8);
    return readDBase3(offset);
  }

  /** No memo from here on has an end, so that a damaged file isn't searched again for each of its rows. */
  let endlessFrom = size;

  function readDBase3(offset: number): Buffer {
    const pieces: Buffer[] = [];
    const limit = Math.min(endlessFrom, offset + LONGEST_MEMO);
    for (let position = offset; position < limit; position += DBT_BLOCK) {
      pieces.push(bytesAt(position, Math.min(DBT_BLOCK, size - position)));
      const memo = Buffer.concat(pieces.slice(-2));
      const end = memo.indexOf(END_OF_MEMO);
      if (end >= 0) return Buffer.concat([...pieces.slice(0, -2), memo.subarray(0, end)]);
    }
    if (limit < offset + LONGEST_MEMO) endlessFrom = Math.min(endlessFrom, offset);
    throw new Error("The memo has no end.");
  }

  function layout(): { blockSize: number; readAt(offset: number): Buffer } {
    const head = bytesAt(0, Math.min(size, 22));
    if (/\.fpt$/i.test(path)) return { blockSize: head.readUInt16BE(6) || 512, readAt: readFoxPro };
    if (DBASE_4.has(version)) return { blockSize: head.readUInt16LE(20) || 512, readAt: readDBase4 };
    return { blockSize: DBT_BLOCK, readAt: readDBase3 };
  }

  try {
    const { blockSize, readAt } = layout();
    return {
      read(block) {
        const offset = block * blockSize;
        if (!Number.isSafeInteger(offset) || offset >= size) throw new Error("The memo lies outside its file.");
        return readAt(offset);
      },
      close: () => closeSync(file),
    };
  } catch (error) {
    closeSync(file);
    throw error;
  }
}
