/*
 * Turns a SQL dump into an import source. After the checks of format and size, examineDump finds
 * the encoding and what the splitter has to know of the dump. The decoded pieces then go through
 * StatementSplitter into DumpContents, which is given the spool, and the tables are asked for
 * after the last piece.
 */
import { stat } from "node:fs/promises";
import { Refusal } from "../../../../shared/refusal";
import { closeOnce } from "../closeOnce";
import { hasFormat } from "../detectFormat";
import type { SourceReader } from "../importSource";
import { DumpContents } from "./dumpContents";
import { decodeDumpText, examineDump } from "./dumpText";
import { RowSpool } from "./rowSpool";
import { StatementSplitter } from "./statementSplitter";

const MAX_DUMP_BYTES = 400 * 1024 ** 2;

const canRead = hasFormat("sql-dump");

/** Reads the tables that a dump would create and fill. None of its statements is run. */
export const SqlDumpReader: SourceReader = {
  canRead,

  async read(path, onProgress, { signal } = {}) {
    signal?.throwIfAborted();
    if (!(await canRead(path))) throw new Refusal("The selected file is not a SQL dump.");
    onProgress?.(0, "Reading SQL dump");
    if ((await stat(path)).size > MAX_DUMP_BYTES) {
      throw new Refusal(
        "This SQL dump is larger than 400 MB. Split it into smaller files or import from the original database.",
      );
    }
    const dump = await examineDump(path, signal);
    // Made only after the checks, so that a refused file leaves no scratch folder to clear away.
    const spool = await RowSpool.create();
    const close = closeOnce(() => spool.close(), signal);
    try {
      const contents = new DumpContents(dump, spool);
      const splitter = new StatementSplitter(dump);
      let statements = 0;
      // The splitter holds back a statement that reaches the end of its text, until more text or
      // isLast settles it.
      for await (const { text, progress, isLast } of decodeDumpText(path, dump.encoding, signal)) {
        for (const item of splitter.push(text, isLast)) {
          signal?.throwIfAborted();
          contents.add(item);
          statements++;
        }
        contents.flush();
        // Stops at 95, as the tables are still to be put together.
        onProgress?.(Math.round(95 * progress), `Read ${statements} statements`);
      }
      const tables = contents.sourceTables(signal);
      onProgress?.(100, `SQL dump ready: ${tables.length} tables`);
      return { format: "sql-dump", tables, warnings: contents.warnings(), close };
    } catch (error) {
      await close();
      throw error;
    }
  },
};
