import type { RowChange, RowChangeAnswer } from "../../shared/bridge/storeChannel";
import { orderedEntries } from "../../shared/businessTypes";
import type { StoredRecord } from "../../shared/records/common";
import { Refusal } from "../../shared/refusal";
import { SALES_KEY } from "../../shared/salesWindow";
import { inRupees, pack } from "./codec";
import { collections, type Entity, recordId, rowId, tables } from "./collections";
import { type CollectionWrites, LOG_KEY } from "./collectionWrites";
import type { ActivityLog, RecordDifference, RepositoryCore } from "./core";
import { guardBarcode } from "./guards/barcode";
import { guardBillEdit } from "./guards/billEdit";
import { guardBusinessDay } from "./guards/businessDay";
import { guardCancellation } from "./guards/cancellation";
import { isRecord, parseOrNull, recordsOf } from "./jsonValues";
import type { Reads } from "./reads";
import type { Rows } from "./rows";
import type { Entries, MediaStore, Repository } from "./types";
import { storePictures } from "./writes";

const RETURNS_KEY = "pos_returns";

/**
 * Saves a business event, such as a sale with its stock moves and ledger rows: single records of several lists and
 * whole values of other keys, all or nothing, after the shop's rules have accepted them.
 */
export function createRowPatch(
  core: RepositoryCore,
  media: MediaStore,
  reads: Reads,
  rows: Rows,
  lists: CollectionWrites,
  log: ActivityLog,
  /** Writes a whole key as the shop's screens may. */
  set: (key: string, text: string) => void,
): Repository["patch"] {
  return function patch(changes, sets = {}, merges = false): Record<string, RowChangeAnswer> {
    const work = () => apply(changes, sets, merges);
    // A savepoint of its own inside the caller's transaction would cost a quarter of a sale's time: SQLite then copies
    // every page that it changes. Who has opened a transaction rolls it back when a patch is refused.
    return core.connection.inTransaction ? work() : core.transaction(work);
  };

  function apply(changes: Record<string, RowChange>, sets: Entries, merges: boolean): Record<string, RowChangeAnswer> {
    const now = core.clock();
    const request = { changes, sets };
    if (!merges) {
      guardBusinessDay(core, request, now);
      guardCancellation(core, request, now);
    }
    guardBarcode(core, request);
    guardBillEdit(core, request, now);

    const documents = documentsOf(changes, sets);
    const answers: Record<string, RowChangeAnswer> = {};
    for (const [key, change] of Object.entries(changes)) {
      if (key === LOG_KEY || log.tracksSettings(key)) throw new Refusal(`${key} cannot be changed row by row`);
      const entity = collections.get(key);
      answers[key] = entity ? patchRows(key, entity, change, documents) : patchList(key, change);
    }
    for (const [key, text] of orderedEntries(sets)) set(key, text);
    return answers;
  }

  function patchRows(key: string, entity: Entity, change: RowChange, documents: ReadonlySet<string>): RowChangeAnswer {
    const written = readRecords(key, change.upsert).map(({ id, record }) => {
      const row = rowId(key, id);
      return { id, row, ...lists.compare(key, entity, row, record) };
    });
    const added = written.filter(({ stored }) => !stored);
    const firstPosition = added.length > 0 ? nextPosition(key, entity, added.length, change.front) : 0;
    const differences: RecordDifference[] = [];

    for (const id of change.remove ?? []) {
      const stored = reads.storedRow(key, entity, rowId(key, id));
      if (!stored) continue;
      rows.remove(entity, rowId(key, id));
      differences.push({ id, before: JSON.parse(stored.text) });
    }
    let position = firstPosition;
    for (const { id, row, record, stored, isSame } of written) {
      if (isSame) continue;
      if (stored) rows.replace(key, entity, { id: row, record, position: stored.position });
      else rows.insert(key, entity, { id: row, record, position: position++ });
      differences.push({ id, before: stored && JSON.parse(stored.text), after: record });
    }

    core.register(key);
    if (log.watches(key)) log.changedRows(key, differences, documents);
    return {
      ids: written.map(({ id }) => id),
      inserted: added.map(({ id }) => id),
      rows: written.map(({ id }) => core.rowJson(key, id, true) as string),
    };
  }

  /** Where the first of the new records goes, so that all of them stand at the head or at the end of the list. */
  function nextPosition(key: string, entity: Entity, count: number, front = false): number {
    const edge = (end: "min" | "max") =>
      core.statement(`SELECT ${end}(position) AS position FROM ${tables[entity]} WHERE source_key = ?`).get(key) as {
        position: number | null;
      };
    return front ? (edge("min").position ?? 0) - count : (edge("max").position ?? -1) + 1;
  }

  /** Changes single records of a list that is stored as one value. */
  function patchList(key: string, change: RowChange): RowChangeAnswer {
    const stored = parseOrNull(core.get(key) ?? "[]");
    if (!Array.isArray(stored)) throw new Refusal(`${key} cannot be changed row by row`);
    const written = readRecords(key, change.upsert);
    const records = new Map(written.map(({ id, record }) => [id, record]));
    const removed = new Set(change.remove?.map(String));
    const kept = stored.filter((record) => !removed.has(String(recordId(record))));
    const storedIds = new Set(kept.map((record) => String(recordId(record))));

    const updated = kept.map((record) => records.get(String(recordId(record))) ?? record);
    const added = written.filter(({ id }) => !storedIds.has(id));
    const newRecords = added.map(({ record }) => record);
    set(key, JSON.stringify(change.front ? [...newRecords, ...updated] : [...updated, ...newRecords]));
    return {
      ids: written.map(({ id }) => id),
      inserted: added.map(({ id }) => id),
      rows: written.map(({ record }) => inRupees(pack(record))),
    };
  }

  /** The records of a change, each with an id that no other one has. */
  function readRecords(key: string, texts: readonly string[] = []): { id: string; record: StoredRecord }[] {
    const ids = new Set<string>();
    return texts.map((text) => {
      const parsed: unknown = JSON.parse(text);
      if (!isRecord(parsed) || parsed.id == null) throw new Refusal(`Rows of ${key} need an id`);
      const id = String(parsed.id);
      if (ids.has(id)) throw new Refusal(`${key}: the same row was sent twice`);
      ids.add(id);
      return { id, record: storePictures(media, text, parsed) };
    });
  }

  /**
   * The new sales, the returns and the purchases of a patch: in the activity log, their own entries speak for the stock,
   * ledger and cash rows written with them.
   */
  function documentsOf(changes: Record<string, RowChange>, sets: Entries): Set<string> {
    const ids = (key: string) => (changes[key]?.upsert ?? []).map((text) => String(recordId(parseOrNull(text))));
    const isNew = (id: string) => !core.statement("SELECT 1 FROM sales WHERE id = ?").get(rowId(SALES_KEY, id));
    const writtenReturns = recordsOf(parseOrNull(sets[RETURNS_KEY])).map(({ id }) => String(id));
    return new Set([...ids(RETURNS_KEY), ...ids("pos_purchases"), ...ids(SALES_KEY).filter(isNew), ...writtenReturns]);
  }
}
