import { closeSync, openSync, readSync } from "node:fs";

const PIECE = 1024 * 1024;

/** The bytes of a file of any size, one piece after the other. */
export function* filePieces(path: string): Generator<Buffer> {
  const file = openSync(path, "r");
  try {
    for (;;) {
      // A new one each time: readers change their pieces and keep what is left of them.
      const piece = Buffer.allocUnsafe(PIECE);
      const length = readSync(file, piece);
      if (length === 0) return;
      yield piece.subarray(0, length);
    }
  } finally {
    closeSync(file);
  }
}
