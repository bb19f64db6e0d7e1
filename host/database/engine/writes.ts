/*
 * Stores the text of one storage key, replacing what was there. The text is parsed, its pictures
 * go through the media store, and the key then decides the path: a known collection is written as
 * table rows, anything else as a single settings row. Both paths register the key and may tell the
 * log, for which the old value has to be read before the write. No transaction is opened here.
 */
import type { Database } from "better-sqlite3";
import type { StoredRecord } from "../../../shared/records/common";
import { CATEGORIES_KEY } from "../families/catalogue";
import { mayHoldPictures } from "./changes";
import { pack, unpack } from "./codec";
import { collections, listRules } from "./collections";
import type { CollectionWrites } from "./collectionWrites";
import type { Storable } from "./columns";
import type { ActivityLog, WriteOptions } from "./core";
import { parseOrNull, parseWritten } from "./jsonValues";
import type { MediaStore } from "./plainTypes";
import type { Reads } from "./reads";
import type { Rows } from "./rows";
import { statementCache } from "./statements";

interface CategoryRow {
  id: string;
  payload: string;
  external_id: string | null;
}

/** Writes the text of a whole key: a list as rows, anything else as one row of the settings. */
export function createKeyWrite(
  connection: Database,
  clock: () => number,
  media: MediaStore,
  register: (key: string) => void,
  reads: Reads,
  rows: Rows,
  lists: CollectionWrites,
  log: ActivityLog,
) {
  const statement = statementCache(connection);

  /** Screens know categories by their names alone; those that are stored keep their ids. */
  function categoryRecords(list: unknown): unknown {
    // A list that holds anything but names, such as records with ids, passes unchanged.
    if (!Array.isArray(list) || !list.every((name) => typeof name === "string")) return list;
    // A repeated name counts once: "A", "B", "A" gives "A", "B". One name may still yield several
    // records, as every stored category of that name is kept.
    return [...new Set<string>(list)].flatMap((name): Storable[] => {
      const stored = statement(
        "SELECT id, payload, external_id FROM categories WHERE source_key = ? AND name = ? ORDER BY position",
      ).all(CATEGORIES_KEY, name) as CategoryRow[];
      // A new name has no record yet and goes on as plain text.
      if (stored.length === 0) return [name];
      // The id, name and external id come last, so they win over the same fields in the payload.
      // The stored id begins with the key and one separator, which are cut off here.
      return stored.map(({ id, payload, external_id }) => ({
        ...(payload.startsWith("{") ? (unpack(payload) as StoredRecord) : {}),
        id: id.slice(CATEGORIES_KEY.length + 1),
        name,
        externalId: external_id,
      }));
    });
  }

  function writeSetting(key: string, isJson: boolean, data: unknown, { auditRows = true }: WriteOptions): void {
    // Must come before the old row is removed, or the log would have nothing to compare with.
    const stored = auditRows ? reads.get(key) : null;
    const now = clock();
    rows.removeAll(key);
    statement(
      "INSERT INTO settings (id, created_at, updated_at, source_key, key, value) VALUES (?, ?, ?, ?, ?, ?)",
    ).run(key, now, now, key, key, pack({ isJson, data }));
    register(key);
    // The old text is parsed first, so that the log gets two values of the same form; null stands
    // for a key that had none.
    if (auditRows) log.changed(key, stored === null ? null : parseWritten(stored).data, data);
  }

  return function writeKey(key: string, text: string, options: WriteOptions = {}): void {
    const parsed = parseWritten(text);
    const data = mayHoldPictures(text) ? media.externalize(parsed.data) : parsed.data;
    const entity = collections.get(key);
    if (!entity) {
      writeSetting(key, parsed.isJson, data, options);
      return;
    }

    // Only an explicit false turns the log off. The former list is read just for keys that are
    // logged as a whole.
    const isTracked = options.auditRows !== false && log.tracksSettings(key);
    const before = isTracked ? parseOrNull(reads.get(key)) : null;
    const mended = listRules.get(key)?.mend?.(data) ?? data;
    const list = key === CATEGORIES_KEY ? categoryRecords(mended) : mended;
    lists.write(key, entity, list, options);
    register(key);
    // The log gets the list as it was handed in, not the mended one or the records made for the
    // table.
    if (isTracked) log.changed(key, before, data);
  };
}
