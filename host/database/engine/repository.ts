/*
 * Builds the shop's store by wiring readers, row writers, rule keepers and the activity log around
 * one database connection. The pieces share a core object, whose methods reach writers that are
 * created after it, so the order of construction matters. A write from outside runs in a
 * transaction, passes the fiscal and closed-day checks, and then goes to the writer in charge of
 * its key. Patches take the same road for their whole values, while reads pass through the fiscal
 * part before they are shown.
 */
import type { Database } from "better-sqlite3";
import type { RowChange } from "../../../shared/bridge/storeChannel";
import { orderedEntries } from "../../../shared/catalogue/businessTypes";
import type { ListKey } from "../../../shared/records/stored";
import { Refusal } from "../../../shared/refusal";
import { LOG_KEY } from "../families/activity";
import { assertClosesKept, DAY_CLOSES_KEY } from "../guards/dayCloses";
import { asNewRecords, type Changes, readChanges } from "./changes";
import { createCollectionWrites } from "./collectionWrites";
import type { RepositoryCore, WriteOptions } from "./core";
import { createHistory } from "./history";
import { createHistoryWrite } from "./historyWrites";
import { createMirrorWrite } from "./mirrorWrites";
import type { Entries, MediaStore } from "./plainTypes";
import { createReads } from "./reads";
import { createRecordReader } from "./records";
import { createRowPatch } from "./rowPatch";
import { createRows } from "./rows";
import { createSalesLists } from "./salesLists";
import { createStagedChanges } from "./stagedChanges";
import { statementCache } from "./statements";
import { inTransaction } from "./transaction";
import type { Repository, RepositoryParts } from "./types";
import { createKeyWrite } from "./writes";

/** Histories of which the screens hold only a part. */
const APPENDED_KEYS: readonly ListKey[] = ["pos_completed_orders", "pos_stock_moves"];

/** The shop's store over an open connection whose tables are up to date. */
export function createRepository(
  connection: Database,
  media: MediaStore,
  clock: () => number,
  parts: RepositoryParts,
): Repository {
  const statement = statementCache(connection);
  const transaction = <Result>(work: () => Result): Result => inTransaction(connection, work);

  // Asks for the key, not its rows, so that an emptied list still counts as present.
  const hasKey = (key: string) => statement("SELECT 1 FROM storage_keys WHERE key = ?").get(key) !== undefined;
  // Keys come in the order in which they were first registered.
  const keys = () =>
    (statement("SELECT key FROM storage_keys ORDER BY rowid").all() as { key: string }[]).map(({ key }) => key);
  // A key that is known already keeps its row and thereby its place in keys().
  function register(key: string): void {
    statement("INSERT OR IGNORE INTO storage_keys (key) VALUES (?)").run(key);
  }

  const records = createRecordReader(connection);
  const history = createHistory(connection, clock, hasKey, records);
  const reads = createReads(connection, hasKey, keys, records, history);
  const rows = createRows(connection, clock);

  // write, writeRaw and refreshColumns use constants declared further down. That works because
  // they look them up only when called: a part that called one of them while it is being created
  // would fail with a ReferenceError.
  const core: RepositoryCore = {
    connection,
    clock,
    statement,
    transaction,
    register,
    hasKey,
    get: reads.get,
    entries: reads.entries,
    rowJson: reads.rowJson,
    // The fiscal part turns the text into what is stored before anything else sees it. Then
    // attribute profiles take the keys they handle, and the rest goes to the general writer.
    write(key, text, options) {
      const kept = fiscal.toStore(key, text);
      if (profiles.handles(key)) profiles.write(key, kept, options);
      else writeKey(key, kept, options);
    },
    // Skips both the fiscal conversion and the profiles, so the caller must pass text in its
    // stored form.
    writeRaw: (key, text, options) => writeKey(key, text, options),
    writeHistory: createHistoryWrite(connection, media, clock, register, rows),
    refreshColumns: (key) => lists.rewrite(key),
  };
  // The log comes first because lists and writeKey receive it as a value, and writeKey in turn
  // needs lists.
  const log = parts.activityLog(core);
  const profiles = parts.attributeProfiles(core);
  const fiscal = parts.fiscalRecords(core);
  const lists = createCollectionWrites(connection, reads, rows, log);
  const writeKey = createKeyWrite(connection, clock, media, register, reads, rows, lists, log);

  /** A write of the shop's daily work; what restores or imports a shop goes past the closed days. */
  function set(key: string, text: string, options?: WriteOptions): void {
    fiscal.refuseWritten(key);
    // Must run before the write, while the stored days can still be read and compared with the new
    // text.
    if (key === DAY_CLOSES_KEY) assertClosesKept(reads.get(key), text);
    core.write(key, text, options);
  }

  // The bare removal, without checks or log entry. The repository's own remove adds those, while
  // the mirror gets this one.
  function remove(key: string): void {
    rows.removeAll(key);
    statement("DELETE FROM storage_keys WHERE key = ?").run(key);
  }

  const mirror = createMirrorWrite(core, rows, lists, remove);
  const rowPatch = createRowPatch({ core, media, reads, rows, lists, log, fiscal, set });
  const { patch } = rowPatch;

  const repository: Repository = {
    // Inside, core.get returns the stored text. Only callers of the repository get it as the
    // fiscal part shows it.
    get: (key, app) => fiscal.toShow(key, reads.get(key, app)),
    keys,
    entries: (skip, app) => fiscal.allToShow(reads.entries(skip, app), skip),
    rows: reads.rows as Repository["rows"],
    querySales: history.querySales,
    queryMoves: history.queryMoves,
    ...createSalesLists(connection, records),
    salesStats: history.salesStats,
    lastBillDay: history.lastBillDay,
    set: (key, value) => transaction(() => set(key, value)),
    setMany: (values: Entries) =>
      transaction(() => {
        // orderedEntries sets the order of the writes, not the caller's object. If one key is
        // refused, the keys before it are undone too.
        for (const [key, text] of orderedEntries(values)) set(key, text);
      }),
    // Writing a partial history as a whole list would drop the records the screens do not hold. So
    // sales and stock moves are sent as new records, and other keys as whole values: {
    // pos_stock_moves, biz_name } becomes one change and one set. The final true makes it a merge,
    // which is checked against the open day but not by the guards for the business day,
    // cancellations and returns.
    setManyFromApp(values) {
      const appended = APPENDED_KEYS.filter((key) => key in values);
      const changes: Changes = new Map(appended.map((key) => [key, asNewRecords(key, values[key] ?? "")]));
      const sets = Object.fromEntries(Object.entries(values).filter(([key]) => !changes.has(key)));
      patch({ changes, sets }, true);
    },
    // The changes are read before the patch opens its transaction, so a malformed one fails before
    // anything is written.
    patch: (changes: Record<string, RowChange>, sets: Entries = {}, merges) =>
      patch({ changes: readChanges(changes), sets }, merges),
    mirror,
    staged: createStagedChanges(core, reads, rowPatch, log, media),
    remove: (key) =>
      transaction(() => {
        if (key === LOG_KEY) throw new Refusal("Activity history cannot be deleted.");
        fiscal.refuseRemoved(key);
        // Has to come before the removal, after which hasKey would be false. Removing a key that
        // is not there leaves no entry.
        if (log.watches(key) && hasKey(key)) log.record("history-cleared", key, "", null, null);
        remove(key);
      }),
    addSharedActivity: (entries) => transaction(() => log.addShared(entries)),
    audit: (action, entity, entityId, oldValue, newValue) =>
      transaction(() => log.record(action, entity, entityId, oldValue, newValue)),
    fbr: fiscal.service,
    ...parts.wholeSets(core, log, fiscal),
  };
  // Waits until everything above exists, since these steps may write through core. If one of them
  // throws, no repository is returned.
  transaction(() => {
    profiles.initialize();
    fiscal.initialize();
  });
  return repository;
}
