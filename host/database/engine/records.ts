import type { Database } from "better-sqlite3";
import { inRupees } from "./codec";
import type { Entity } from "./collections";
import { recordSource } from "./recordText";
import { inRupeesBytes } from "./rupeeBytes";
import { statementCache } from "./statements";

/** So many records at a time: nothing else waits long, and a whole history needs little memory beside its text. */
const PIECE = 500;

/** Reads records as JSON texts, all that belongs to them joined by SQLite. */
export function createRecordReader(connection: Database) {
  const column = statementCache(connection, (statement) => statement.pluck());

  /** The JSON text of the list of these rows, some records at a time. `app` reads as screens do. */
  function* pieces(entity: Entity, rows: readonly number[], app = false): Generator<Buffer> {
    const { tables, text } = recordSource(entity, app);
    const read = column(`
      SELECT CAST(? || group_concat(text) AS BLOB) FROM (
        SELECT ${text} AS text FROM json_each(?) AS wanted CROSS JOIN ${tables}
        WHERE record.rowid = wanted.value ORDER BY wanted.key)`);
    for (let start = 0; start < rows.length; start += PIECE) {
      const wanted = JSON.stringify(rows.slice(start, start + PIECE));
      yield inRupeesBytes(read.get(start === 0 ? "[" : ",", wanted) as Buffer);
    }
    yield Buffer.from(rows.length === 0 ? "[]" : "]");
  }

  return {
    pieces,

    list: (entity: Entity, rows: readonly number[], app = false): string =>
      Array.from(pieces(entity, rows, app), String).join(""),

    /** The record with this row id. */
    one(entity: Entity, id: string, app = false): string | undefined {
      const { tables, text } = recordSource(entity, app);
      const packed = column(`SELECT ${text} FROM ${tables} WHERE record.id = ?`).get(id) as string | undefined;
      return packed && inRupees(packed);
    },
  };
}

export type RecordReader = ReturnType<typeof createRecordReader>;
