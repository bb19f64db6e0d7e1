/*
 * Turns one listed SQLite table into a source table. The row count and the columns are read at
 * once, while the rows come one by one from an async generator over a database cursor. Each
 * running cursor stands in the set that SqliteFile shares, so that closing the database can end it
 * first.
 */
import { setImmediate as pause } from "node:timers/promises";
import type Database from "better-sqlite3";
import { Refusal } from "../../../../shared/refusal";
import { isDamaged } from "../../../faultReason";
import { exactInteger } from "../exactInteger";
import { newRow, type SourceRow, type SourceTable, type SourceValue } from "../importSource";
import { type ListedTable, quoted, readColumns } from "./sqliteTables";

const ROWS_BETWEEN_PAUSES = 256;

export interface SqliteFile {
  database: Database.Database;
  /** Of the tables that are being read. */
  cursors: Set<Iterator<SourceValue[]>>;
  signal: AbortSignal | undefined;
}

export function openSqliteTable(file: SqliteFile, listed: ListedTable): SourceTable {
  const { name } = listed;
  const count = file.database.prepare<[], { rows: bigint }>(`SELECT count(*) AS rows FROM ${quoted(name)}`).get();
  // Without a count this is NaN, which the check below refuses as well.
  const rowCount = Number(count?.rows);
  if (!Number.isSafeInteger(rowCount)) {
    throw new Refusal(`Table "${name}" has too many rows to represent its count safely.`);
  }
  const columns = readColumns(file.database, listed);
  return {
    name,
    rowCount,
    columns,
    rows: () =>
      readRows(
        file,
        name,
        columns.map((column) => column.name),
      ),
  };
}

async function* readRows(file: SqliteFile, table: string, names: readonly string[]): AsyncGenerator<SourceRow> {
  assertOpen(file);
  const select = `SELECT ${names.map(quoted).join(", ")} FROM ${quoted(table)}`;
  const cursor = file.database.prepare<[], SourceValue[]>(select).raw().iterate();
  file.cursors.add(cursor);
  try {
    let count = 0;
    for (const values of cursor) {
      const row = newRow();
      names.forEach((name, index) => {
        const value = values[index] ?? null;
        // A bigint stays one only where a number would lose digits: 42n becomes 42, but
        // 9007199254740993n is kept.
        row[name] = typeof value === "bigint" ? exactInteger(value) : value;
      });
      yield row;
      if (++count % ROWS_BETWEEN_PAUSES === 0) await pause();
      // The file may have been closed while the caller held the row. Its cursor has then ended,
      // and without this check a table read by half would look complete.
      assertOpen(file);
    }
  } catch (error) {
    // The fault would be taken for one of the shop's own database.
    throw isDamaged(error) ? new Refusal(`Table "${table}" is damaged and can't be read to its end.`) : error;
  } finally {
    file.cursors.delete(cursor);
  }
}

function assertOpen({ database, signal }: SqliteFile): void {
  signal?.throwIfAborted();
  if (!database.open) throw new Refusal("SQLite source is closed. Open it again before reading rows.");
}
