import type { Database } from "better-sqlite3";
import { HISTORY_KEYS } from "../../../shared/records/storageKeys";
import { Refusal } from "../../../shared/refusal";
import { LOG_KEY } from "../families/activity";
import { mayHoldPictures } from "./changes";
import { childTables } from "./childRows";
import { collections, rowId, tables } from "./collections";
import { instant, recordId } from "./columns";
import { isRecord } from "./jsonValues";
import type { MediaStore } from "./plainTypes";
import type { Rows } from "./rows";
import { statementCache } from "./statements";

/** Writes lists of any length record by record, for a whole history of sales is longer than any text. */
export function createHistoryWrite(
  connection: Database,
  media: MediaStore,
  clock: () => number,
  register: (key: string) => void,
  rows: Rows,
) {
  const statement = statementCache(connection);

  /** The log's own entries have row ids of their own. */
  const isLogged = (id: unknown) =>
    statement("SELECT 1 FROM activity_log WHERE id IN (?, ?)").get(`audit:${id}`, rowId(LOG_KEY, id)) !== undefined;

  return function writeHistory(key: string, records: Iterable<string>): void {
    const entity = collections.get(key);
    if (!entity) throw new Error(`${key} is not kept as records`);
    const isLog = key === LOG_KEY;
    if (!isLog) rows.removeAll(key);
    let next = 0;
    for (const text of records) {
      const written: unknown = JSON.parse(text);
      if (!isRecord(written)) throw new Refusal(`Invalid row in ${key}`);
      const record = mayHoldPictures(text) ? media.externalize(written) : written;
      const id = recordId(record) ?? next;
      if (isLog && isLogged(id)) continue;
      const position = isLog ? (instant(record.createdAt) ?? clock()) : next;
      rows.insert(key, entity, { id: rowId(key, id), record, position }, { auditRows: false });
      next += 1;
    }
    register(key);
  };
}

/**
 * Writes histories without the indexes of their tables, which are made at the end in one go: that takes a third less time
 * than to keep them in order row by row.
 */
export function withIndexesLater(connection: Database, write: () => void): void {
  const written = HISTORY_KEYS.flatMap((key) => {
    const entity = collections.get(key);
    return entity ? [tables[entity], ...childTables(entity).map(({ name }) => name)] : [];
  });
  const indexes = connection
    .prepare<[string], { name: string; sql: string }>(
      `SELECT name, sql FROM sqlite_master
       WHERE type = 'index' AND sql LIKE 'CREATE INDEX%' AND tbl_name IN (SELECT value FROM json_each(?))`,
    )
    .all(JSON.stringify(written));
  for (const { name } of indexes) connection.exec(`DROP INDEX "${name}"`);
  write();
  for (const { sql } of indexes) connection.exec(sql);
}
