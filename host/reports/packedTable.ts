/*
 * Packs rows as JSON in blocks of 500, so that a read parses only the blocks it needs. What comes
 * out are fresh copies.
 */
import type { LongTable } from "../../shared/reports/longTable";

const ROWS_IN_BLOCK = 500;

/** Holds a table as texts, which need a quarter of the memory: a shop's history can have a million rows. */
export class PackedTable<Row> implements LongTable<Row> {
  readonly length: number;
  readonly #blocks: string[] = [];

  constructor(rows: Iterable<Row>) {
    let length = 0;
    let block: Row[] = [];
    const close = () => {
      if (block.length > 0) this.#blocks.push(JSON.stringify(block));
      length += block.length;
      block = [];
    };
    for (const row of rows) if (block.push(row) === ROWS_IN_BLOCK) close();
    close();
    this.length = length;
  }

  slice(start: number, end: number): Row[] {
    // Rows 990 to 1010 need blocks 1 and 2, which begin at row 500, so the last step cuts 490 to
    // 510 out of them. Negative positions don't count from the end here.
    const first = Math.floor(start / ROWS_IN_BLOCK);
    const blocks = this.#blocks
      .slice(first, Math.ceil(end / ROWS_IN_BLOCK))
      .flatMap((block) => JSON.parse(block) as Row[]);
    return blocks.slice(start - first * ROWS_IN_BLOCK, end - first * ROWS_IN_BLOCK);
  }

  *[Symbol.iterator](): Generator<Row> {
    for (const block of this.#blocks) yield* JSON.parse(block) as Row[];
  }
}
