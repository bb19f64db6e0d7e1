import type { RowChangeAnswer } from "../../../shared/bridge/storeChannel";
import { orderedEntries } from "../../../shared/catalogue/businessTypes";
import { Refusal } from "../../../shared/refusal";
import { DOCUMENT_LISTS, isDocument } from "../activity/activityRules";
import { LOG_KEY } from "../families/activity";
import { guardBarcode } from "../guards/barcode";
import { guardBillEdit } from "../guards/billEdit";
import { guardBusinessDay, guardOpenDay } from "../guards/businessDay";
import { guardCancellation } from "../guards/cancellation";
import { guardReturns } from "../guards/returns";
import { isStored } from "../guards/store";
import { type ListChange, type Patch, recordsIn, type WrittenRecord, wholeList } from "./changes";
import { inRupees, pack } from "./codec";
import { collections, type Entity, rowId, tables } from "./collections";
import type { CollectionWrites } from "./collectionWrites";
import { recordId } from "./columns";
import type { ActivityLog, FiscalRecords, RecordDifference, RepositoryCore, WriteOptions } from "./core";
import { parseOrNull } from "./jsonValues";
import type { MediaStore } from "./plainTypes";
import type { Reads } from "./reads";
import type { Rows } from "./rows";

interface PatchParts {
  core: RepositoryCore;
  media: MediaStore;
  reads: Reads;
  rows: Rows;
  lists: CollectionWrites;
  log: ActivityLog;
  fiscal: FiscalRecords;
  /** Writes a whole key as the shop's screens may. */
  set: (key: string, text: string, options?: WriteOptions) => void;
}

type Answers = Record<string, RowChangeAnswer>;

/**
 * Saves a business event, such as a sale with its stock moves and ledger rows: single records of several lists and
 * whole values of other keys, all or nothing, after the shop's rules have accepted them.
 */
export function createRowPatch({ core, media, reads, rows, lists, log, fiscal, set }: PatchParts) {
  /** Refuses what the shop's rules forbid. */
  function check(patch: Patch, merges = false): void {
    const now = core.clock();
    if (merges) {
      guardOpenDay(patch);
    } else {
      guardBusinessDay(core, patch, now);
      guardCancellation(core, patch, now);
      guardReturns(core, patch);
    }
    guardBarcode(core, patch);
    guardBillEdit(core, patch, now, merges);
    for (const key of patch.changes.keys()) {
      if (key === LOG_KEY || log.tracksSettings(key)) throw new Refusal(`${key} cannot be changed row by row`);
    }
  }

  /** `written` are documents that the shop has already, and that the patch belongs to. */
  function write(patch: Patch, written: readonly string[] = []): Answers {
    const keepFiscalDocuments = fiscal.watch(patch);
    const documents = new Set([...documentsOf(patch), ...written]);
    const answers: Answers = {};
    for (const [key, change] of patch.changes) {
      const entity = collections.get(key);
      answers[key] = entity ? patchRows(key, entity, change, documents) : patchList(key, change, documents);
    }
    for (const [key, text] of orderedEntries(patch.sets)) set(key, text);
    keepFiscalDocuments(answers);
    return answers;
  }

  function patchRows(key: string, entity: Entity, change: ListChange, documents: ReadonlySet<string>): RowChangeAnswer {
    const written = change.written.map((sent) => {
      const row = rowId(key, sent.id);
      return { id: sent.id, row, ...lists.compare(entity, row, withPicturesStored(sent)) };
    });
    const added = written.filter(({ stored }) => !stored);
    let position = added.length > 0 ? nextPosition(key, entity, added.length, change.front) : 0;
    const differences: RecordDifference[] = [];

    for (const id of change.removed) {
      const stored = reads.storedRow(entity, rowId(key, id));
      if (!stored) continue;
      rows.remove(entity, rowId(key, id));
      differences.push({ id, before: JSON.parse(stored.text) });
    }
    for (const { id, row, record, payload, stored, isSame } of written) {
      if (isSame) continue;
      if (stored) rows.replace(key, entity, { id: row, record, position: stored.position, payload });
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
  function nextPosition(key: string, entity: Entity, count: number, front: boolean): number {
    const edge = (end: "min" | "max") =>
      core.statement(`SELECT ${end}(position) AS position FROM ${tables[entity]} WHERE source_key = ?`).get(key) as {
        position: number | null;
      };
    return front ? (edge("min").position ?? 0) - count : (edge("max").position ?? -1) + 1;
  }

  /** Changes single records of a list that is stored as one value. */
  function patchList(key: string, change: ListChange, documents: ReadonlySet<string>): RowChangeAnswer {
    const stored = parseOrNull(core.get(key) ?? "[]");
    if (!Array.isArray(stored)) throw new Refusal(`${key} cannot be changed row by row`);
    const written = change.written.map((sent) => ({ id: sent.id, record: withPicturesStored(sent) }));
    const records = new Map(written.map(({ id, record }) => [id, record]));
    const removed = new Set(change.removed);
    const kept = stored.filter((record) => !removed.has(String(recordId(record))));
    const storedIds = new Set(kept.map((record) => String(recordId(record))));

    const updated = kept.map((record) => records.get(String(recordId(record))) ?? record);
    const added = written.filter(({ id }) => !storedIds.has(id));
    const newRecords = added.map(({ record }) => record);
    const text = JSON.stringify(change.front ? [...newRecords, ...updated] : [...updated, ...newRecords]);
    const isLogged = log.watches(key);
    set(key, text, { auditRows: !isLogged });
    if (isLogged) log.changedRows(key, sentDifferences(stored, change.removed, records), documents);
    return {
      ids: written.map(({ id }) => id),
      inserted: added.map(({ id }) => id),
      rows: written.map(({ record }) => inRupees(pack(record))),
    };
  }

  const withPicturesStored = ({ record, mayHoldPictures }: WrittenRecord) =>
    mayHoldPictures ? media.externalize(record) : record;

  /**
   * The new sales, the returns and the purchases of a patch: in the activity log, their own entries speak for the stock,
   * ledger and cash rows written with them.
   */
  function documentsOf({ changes, sets }: Patch): Set<string> {
    const documents = [
      ...DOCUMENT_LISTS.flatMap((key) =>
        recordsIn(changes, key).filter(({ id }) => isDocument(key, () => !isStored(core, key, id))),
      ),
      ...wholeList(sets, "pos_returns"),
    ];
    return new Set(documents.map(({ id }) => String(id)));
  }

  return {
    /** `merges` brings in the records of another file, which need not belong to the open business day. */
    patch: (patch: Patch, merges = false): Answers =>
      core.transaction(() => {
        check(patch, merges);
        return write(patch);
      }),
    check,
    write,
    documentsOf,
  };
}

/** For the log, which looks at what was sent alone: a list of stock audits is as long as the catalogue, many times over. */
function sentDifferences(
  stored: readonly unknown[],
  removed: readonly string[],
  written: ReadonlyMap<string, unknown>,
): RecordDifference[] {
  const before = new Map(stored.map((record) => [String(recordId(record)), record]));
  const ids = [...removed.filter((id) => before.has(id)), ...written.keys()];
  return ids.map((id) => ({ id, before: before.get(id), after: written.get(id) }));
}

export type RowPatch = ReturnType<typeof createRowPatch>;
