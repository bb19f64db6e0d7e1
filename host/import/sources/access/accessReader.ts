import { readdir } from "node:fs/promises";
import { parse } from "node:path";
import { setImmediate as pause } from "node:timers/promises";
import type MDBReader from "mdb-reader";
import { howMany } from "../../../../shared/money/grouped";
import { Refusal } from "../../../../shared/refusal";
import { detectFormat, hasFormat } from "../detectFormat";
import type { SourceReader, SourceTable } from "../importSource";
import { openAccessFile } from "./openAccessFile";
import { openAccessTable } from "./openAccessTable";

/** Deleted tables, and those of the database program itself. */
const NOT_THE_SHOPS = /^(?:~TMPCLP|MSys)/;
/**
 * What the list of all objects says of a table on a database server. The library knows the other links alone, and reports
 * have this number with a further bit.
 */
const LINKED_BY_ODBC = 4;

export const AccessReader: SourceReader = {
  canRead: hasFormat("access-mdb", "access-accdb"),

  async read(path, onProgress, { signal, password } = {}) {
    signal?.throwIfAborted();
    const { format } = await detectFormat(path);
    if (format !== "access-mdb" && format !== "access-accdb") {
      throw new Refusal("The selected file is not a Microsoft Access database.");
    }
    onProgress?.(0, "Loading Access database");
    const { database, lost } = await openAccessFile(path, password);
    signal?.throwIfAborted();

    const warnings: string[] = [];
    if (await isLeftOpen(path)) {
      warnings.push(
        "The old program may still have this file open, and its last entries can be missing. Close the program, then " +
          "choose the file again.",
      );
    }
    const linked = linkedTables(database);
    if (linked.length > 0) {
      const tables = howMany(linked.length, "linked table");
      warnings.push(`Skipped ${tables} (${linked.join(", ")}); their data lives in another file.`);
    }
    const names = database.getTableNames().filter((name) => !NOT_THE_SHOPS.test(name));
    const tables: SourceTable[] = [];
    for (const [index, name] of names.entries()) {
      signal?.throwIfAborted();
      try {
        tables.push(openAccessTable(database, name, warnings, { signal, lost: lost.get(name) }));
      } catch (error) {
        warnings.push(`Skipped table "${name}": ${(error as Error).message}`);
      }
      onProgress?.(Math.round((100 * (index + 1)) / names.length), `Inspected table ${name}`);
      await pause();
    }
    onProgress?.(100, `Access schema ready: ${tables.length} tables`);
    // The database lies in memory, so that nothing is left to close.
    return { format, tables, warnings, close: async () => undefined };
  },
};

/** Beside a file that is in use, Access keeps one of the same name. After a crash it stays. */
async function isLeftOpen(path: string): Promise<boolean> {
  const { name, dir } = parse(path);
  const files = await readdir(dir).catch(() => []);
  const locks = [".laccdb", ".ldb"].map((ending) => `${name}${ending}`.toLowerCase());
  return files.some((file) => locks.includes(file.toLowerCase()));
}

function linkedTables(database: MDBReader): string[] {
  const objects = database
    .getTable("MSysObjects")
    .getData<{ Name: string; Type: number }>({ columns: ["Name", "Type"] });
  const byOdbc = objects.filter(({ Type }) => Type === LINKED_BY_ODBC).map(({ Name }) => Name);
  return [...database.getTableNames({ normalTables: false, linkedTables: true }), ...byOdbc];
}
