import type { RowsFromElsewhere } from "../../../shared/bridge/storeChannel";
import type { StoredRecord } from "../../../shared/records/common";
import type { FeedRow } from "../../../shared/shopServer/feed";
import { collections, type Entity, rowId, tables } from "./collections";
import type { CollectionWrites } from "./collectionWrites";
import type { RepositoryCore } from "./core";
import type { Rows } from "./rows";

/** What has changed, by its key: a few records of a list, or all that stands there. */
export type Mirrored = Map<string, RowsFromElsewhere | undefined>;

/** For more records, reading the whole list again is quicker. */
const FEW = 200;

/** Puts in what only this PC knows of a record. */
export type Amend = (key: string, record: StoredRecord) => StoredRecord;

const UNLOGGED = { auditRows: false };

/**
 * Stores what the shop server has sent: as it is, since the server has checked it and keeps the trail of it. Answers the
 * lists and values that have changed, with the records of those that are kept as rows.
 */
export function createMirrorWrite(
  core: RepositoryCore,
  rows: Rows,
  lists: CollectionWrites,
  removeKey: (key: string) => void,
) {
  return function mirror(feed: readonly FeedRow[], amend: Amend): Mirrored {
    return core.transaction(() => {
      const changed: Mirrored = new Map();
      const written = new Map<string, RowsFromElsewhere>();
      const wholeLists = new Map<string, FeedRow[]>();
      const ends = new Map<string, { first: number; last: number }>();
      for (const row of feed) {
        const entity = collections.get(row.key);
        if (row.id === null) {
          if (writeValue(row)) changed.set(row.key, undefined);
        } else if (entity) {
          const list = written.get(row.key) ?? { ids: [], inserted: [], rows: [], removed: [], front: !!row.front };
          written.set(row.key, list);
          writeRow(entity, row as FeedRow & { id: string }, list, ends);
        } else {
          wholeLists.set(row.key, [...(wholeLists.get(row.key) ?? []), row]);
        }
      }
      for (const [key, changes] of wholeLists) if (writeList(key, changes)) changed.set(key, undefined);
      for (const [key, list] of written) {
        const { ids, removed } = list;
        if (ids.length + removed.length === 0 || changed.has(key)) continue;
        if (ids.length > FEW) changed.set(key, undefined);
        else changed.set(key, { ...list, rows: ids.map((id) => core.rowJson(key, id, true) as string) });
      }
      return changed;
    });

    function writeRow(
      entity: Entity,
      { key, id, data, front }: FeedRow & { id: string },
      written: RowsFromElsewhere,
      ends: Map<string, { first: number; last: number }>,
    ): void {
      const row = rowId(key, id);
      if (data === null) {
        rows.remove(entity, row);
        written.removed.push(id);
        return;
      }
      const record = amend(key, JSON.parse(data) as StoredRecord);
      const { stored, isSame } = lists.compare(entity, row, record);
      if (isSame) return;
      written.ids.push(id);
      if (stored) {
        rows.replace(key, entity, { id: row, record, position: stored.position }, UNLOGGED);
        return;
      }
      written.inserted.push(id);
      const end = ends.get(key) ?? endsOf(key, entity);
      ends.set(key, end);
      const position = front ? --end.first : ++end.last;
      rows.insert(key, entity, { id: row, record, position }, UNLOGGED);
      core.register(key);
    }

    /** Each end by itself: only so does SQLite look no further than at the ends of the index. */
    function endsOf(key: string, entity: Entity): { first: number; last: number } {
      const end = (edge: "min" | "max") =>
        core.statement(`SELECT ${edge}(position) AS position FROM ${tables[entity]} WHERE source_key = ?`).get(key) as {
          position: number | null;
        };
      return { first: end("min").position ?? 0, last: end("max").position ?? -1 };
    }

    function writeValue({ key, data }: FeedRow): boolean {
      if (data === null) removeKey(key);
      else if (core.get(key) === data) return false;
      else core.write(key, data, UNLOGGED);
      return true;
    }

    /** A list that is stored as one value. */
    function writeList(key: string, changes: readonly FeedRow[]): boolean {
      const before = core.get(key) ?? "[]";
      let list = JSON.parse(before) as StoredRecord[];
      for (const { id, data, front } of changes) {
        const record = data === null ? undefined : amend(key, JSON.parse(data) as StoredRecord);
        const place = list.findIndex((stored) => String(stored.id) === id);
        if (!record) list = list.filter((_, index) => index !== place);
        else if (place >= 0) list[place] = record;
        else if (front) list.unshift(record);
        else list.push(record);
      }
      const after = JSON.stringify(list);
      if (after === before) return false;
      core.write(key, after, UNLOGGED);
      return true;
    }
  };
}
