/*
 * Appends batches of rows, serialized with V8, to one scratch file and hands back the place of
 * each, by which it can be read again. Each batch begins where the last one ended, so earlier
 * places stay valid.
 */
import { closeSync, openSync, readSync, writeSync } from "node:fs";
import { join } from "node:path";
import { deserialize, serialize } from "node:v8";
import type { SourceValue } from "../importSource";
import { makeScratchFolder, removeScratchFolder } from "../scratchFolder";

export interface SpooledRows {
  start: number;
  length: number;
}

/** Keeps the rows of a dump in a file: together they can need more memory than a shop's PC has. */
export class RowSpool {
  readonly #file: number;
  #size = 0;

  private constructor(private readonly folder: string) {
    this.#file = openSync(join(folder, "rows"), "wx+");
  }

  /**
   * Making the folder has to be awaited, which a constructor can't do.
   */
  static async create(): Promise<RowSpool> {
    return new RowSpool(await makeScratchFolder("pos-dump-"));
  }

  write(rows: readonly SourceValue[][]): SpooledRows {
    const bytes = serialize(rows);
    const place = { start: this.#size, length: bytes.length };
    writeSync(this.#file, bytes, 0, bytes.length, place.start);
    this.#size += bytes.length;
    return place;
  }

  read({ start, length }: SpooledRows): SourceValue[][] {
    const bytes = Buffer.allocUnsafe(length);
    readSync(this.#file, bytes, 0, length, start);
    return deserialize(bytes);
  }

  async close(): Promise<void> {
    // The file goes first, since Windows may refuse to remove a folder with an open file in it.
    closeSync(this.#file);
    await removeScratchFolder(this.folder);
  }
}
