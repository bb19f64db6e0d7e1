import type { Database } from "better-sqlite3";
import type { StoredRecord } from "../../../shared/records/common";
import { Refusal } from "../../../shared/refusal";
import { recordTables } from "../families";
import { LOG_KEY } from "../families/activity";
import { inRupees, pack } from "./codec";
import { collections, type Entity, rowId, tables } from "./collections";
import { recordId, type Storable } from "./columns";
import type { ActivityLog, RecordDifference, WriteOptions } from "./core";
import { keepHidden, mayHide } from "./hiddenFields";
import { isRecord } from "./jsonValues";
import { placeNewRows } from "./positions";
import type { Reads, StoredRow } from "./reads";
import type { Rows } from "./rows";
import { statementCache } from "./statements";

/** A written record beside the stored one. */
export interface Comparison {
  /** What is to be stored: the written record with the hidden fields of the stored one. */
  record: Storable;
  /** The packed record; a new one is packed on its way into its row. */
  payload?: string;
  stored?: StoredRow;
  isSame: boolean;
}

interface Element {
  record: Storable;
  row: string;
  /** Where the stored row stands; new ones have no place yet. */
  position?: number;
  hasId: boolean;
  isSame: boolean;
  /** The text of a stored record that changes, when the activity log wants it. */
  before?: string;
}

/** Writes the lists that are kept as rows, of which it touches only those that differ from what is stored. */
export function createCollectionWrites(connection: Database, reads: Reads, rows: Rows, log: ActivityLog) {
  const statement = statementCache(connection);

  function compare(entity: Entity, row: string, written: Storable): Comparison {
    const own = asKept(entity, written);
    const stored = reads.storedRow(entity, row);
    if (!stored) return { record: own, isSame: false };
    const hides = entity === "sales" && mayHide(stored.text);
    const record = hides ? (keepHidden(JSON.parse(stored.text), own) as StoredRecord) : own;
    const payload = pack(record);
    return { record, payload, stored, isSame: payload === stored.payload || inRupees(payload) === stored.text };
  }

  /** The stored rows by the name under which a written record finds its own. */
  function storedPlaces(key: string, entity: Entity): Map<string, { row: string; position: number }> {
    // The log's own entries have row ids that don't tell the entry's id.
    const name = key === LOG_KEY ? "payload ->> '$.id'" : "id";
    const found = statement(
      `SELECT ${name} AS name, id AS row, position FROM ${tables[entity]} WHERE source_key = ? ORDER BY position`,
    ).all(key) as { name: string; row: string; position: number }[];
    return new Map(found.map(({ name, row, position }) => [String(name), { row, position }]));
  }

  function write(key: string, entity: Entity, list: unknown, options: WriteOptions): void {
    if (!Array.isArray(list)) throw new Refusal(`${key} must contain an array`);
    const isLog = key === LOG_KEY;
    const watched = options.auditRows !== false && log.watches(key);
    // What is left of these when every element has found its row is gone from the list.
    const places = storedPlaces(key, entity);
    const elements = list.map((element: unknown, index): Element => {
      options.cancel?.();
      if (typeof element !== "string" && !isRecord(element)) throw new Refusal(`Invalid row in ${key}`);
      const id = recordId(element);
      const row = rowId(key, id ?? index);
      const name = isLog ? String(id) : row;
      const place = places.get(name);
      places.delete(name);
      if (!place) return { record: asKept(entity, element), row, hasId: id !== undefined, isSame: false };
      const { record, stored, isSame } = compare(entity, place.row, element);
      if (isLog && !isSame) throw new Refusal("Activity history cannot be edited.");
      const before = watched && !isSame ? stored?.text : undefined;
      return { record, ...place, hasId: id !== undefined, isSame, before };
    });
    const gone = isLog ? [] : [...places.values()].map(({ row }) => row);
    const differences = watched ? differencesOf(entity, elements, gone) : [];

    if (isLog || keepsOrder(elements)) {
      for (const row of gone) rows.remove(entity, row);
      writeChanged(key, entity, elements, options);
    } else {
      rows.removeAll(key);
      elements.forEach(({ row, record }, position) => {
        rows.insert(key, entity, { id: row, record, position }, options);
      });
    }
    if (watched) log.changedRows(key, differences);
  }

  function writeChanged(key: string, entity: Entity, elements: Element[], options: WriteOptions): void {
    const positions = placeNewRows(elements.map(({ position }) => position));
    elements.forEach(({ row, record, position: stored, isSame }, index) => {
      if (isSame) return;
      const write = stored === undefined ? rows.insert : rows.replace;
      write(key, entity, { id: row, record, position: positions[index] as number }, options);
    });
  }

  function differencesOf(entity: Entity, elements: Element[], gone: string[]): RecordDifference[] {
    const removed = gone.map((row) => {
      const before: unknown = JSON.parse(reads.storedRow(entity, row)?.text ?? "null");
      return { id: recordId(before), before };
    });
    const written = elements.filter(({ isSame }) => !isSame);
    return [
      ...removed,
      ...written.map(({ record, before }) => ({
        id: recordId(record),
        before: before === undefined ? undefined : JSON.parse(before),
        after: record,
      })),
    ];
  }

  /** Writes every row anew from its own record, for columns that an older version didn't have. */
  function rewrite(key: string): void {
    const entity = collections.get(key);
    if (!entity) return;
    for (const { row, position } of storedPlaces(key, entity).values()) {
      const record = JSON.parse(reads.storedRow(entity, row)?.text ?? "null") as Storable;
      rows.replace(key, entity, { id: row, record, position });
    }
  }

  return { compare, write, rewrite };
}

export type CollectionWrites = ReturnType<typeof createCollectionWrites>;

/** A written record as it is kept: as it will read, so that writing it back changes nothing. */
function asKept(entity: Entity, record: Storable): Storable {
  return typeof record === "string" ? record : (recordTables[entity].kept?.(record) ?? record);
}

/** Whether the stored rows can stay where they are: every one is known by an id of its own and they come in their order. */
function keepsOrder(elements: Element[]): boolean {
  const rows = new Set(elements.map(({ row }) => row));
  if (rows.size !== elements.length || !elements.every(({ hasId }) => hasId)) return false;
  let last = Number.NEGATIVE_INFINITY;
  for (const { position } of elements) {
    if (position === undefined) continue;
    if (position <= last) return false;
    last = position;
  }
  return true;
}
