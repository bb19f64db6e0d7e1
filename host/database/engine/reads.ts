/*
 * Turns the rows of the business tables back into the texts that stand under storage keys. A key
 * that belongs to a collection is read as a JSON list of its records, which the record reader
 * builds from the row numbers that the history gives; other keys are read from the settings table.
 * The whole-shop and by-id reads build on these same two paths, and `app` is handed down so that
 * records read as screens see them.
 */
import type { Database } from "better-sqlite3";
import type { StoredRecord } from "../../../shared/records/common";
import { inRupees, unpack } from "./codec";
import { collections, type Entity, rowId, tables } from "./collections";
import type { History } from "./history";
import type { Entries } from "./plainTypes";
import type { RecordReader } from "./records";
import { statementCache } from "./statements";

/** A stored row as a write finds it. */
export interface StoredRow {
  position: number;
  payload: string;
  /** The record as it reads, except for what is only worked out on reading. */
  text: string;
}

/**
 * A setting that starts like this is cut out of its wrapper without parsing:
 * `{"isJson":true,"data":5}` gives `5`, the last brace going too.
 */
const JSON_SETTING = '{"isJson":true,"data":';

/** Reads the rows of the business tables as the texts that were stored under their keys. */
export function createReads(
  connection: Database,
  hasKey: (key: string) => boolean,
  keys: () => string[],
  records: RecordReader,
  history: History,
) {
  const column = statementCache(connection, (statement) => statement.pluck());
  const rows = statementCache(connection, (statement) => statement.raw());

  function collection(key: string, entity: Entity, app: boolean): string {
    if (key === "pos_categories") {
      // Categories read as bare names, not records; a name that occurs twice keeps its first
      // place.
      const names = column("SELECT name FROM categories WHERE source_key = ? ORDER BY position").all(key);
      return JSON.stringify([...new Set(names)]);
    }
    return records.list(entity, history.rowsOf(key, entity, app), app);
  }

  function setting(key: string): string | null {
    const value = column("SELECT value FROM settings WHERE source_key = ?").get(key) as string | undefined;
    if (value === undefined) return null;
    if (value.startsWith(JSON_SETTING)) return inRupees(value.slice(JSON_SETTING.length, -1));
    const { isJson, data } = unpack(value) as { isJson: boolean; data: unknown };
    return isJson ? JSON.stringify(data) : String(data);
  }

  function get(key: string, app = false): string | null {
    // An unknown key gives null, whereas a known list without rows gives `[]`.
    if (!hasKey(key)) return null;
    const entity = collections.get(key);
    return entity ? collection(key, entity, app) : setting(key);
  }

  function rowJson(key: string, id: unknown, app = false): string | null {
    const entity = collections.get(key);
    if (!entity) return null;
    return records.one(entity, rowId(key, id), app) ?? null;
  }

  /** A row of a collection by its row id, to be compared with what is written. */
  function storedRow(entity: Entity, row: string): StoredRow | undefined {
    // Raw rows are arrays, so the order of the selected columns must match the destructuring
    // below.
    const [found] = rows(`SELECT position, payload FROM ${tables[entity]} WHERE id = ?`).all(row) as [number, string][];
    if (!found) return undefined;
    const [position, payload] = found;
    // These two keep figures in other columns or tables, so their payload alone could be out of
    // date. The balance of customers and suppliers is left out here.
    const isJoined = entity === "sales" || entity === "variants";
    return { position, payload, text: (isJoined && records.one(entity, row)) || inRupees(payload) };
  }

  return {
    get,
    rowJson,
    storedRow,

    entries(skip: ReadonlySet<string> = new Set(), app = false): Entries {
      const entries: Entries = {};
      for (const key of keys()) {
        const text = skip.has(key) ? null : get(key, app);
        if (text !== null) entries[key] = text;
      }
      return entries;
    },

    rows(key: string, ids: readonly (string | number)[]): StoredRecord[] {
      // Ids 5 and "5" count as one; records come in the order asked for, without those that are
      // not found.
      const texts = [...new Set(ids.map(String))].map((id) => rowJson(key, id));
      return texts.filter((text) => text !== null).map((text) => JSON.parse(text) as StoredRecord);
    },
  };
}

export type Reads = ReturnType<typeof createReads>;
