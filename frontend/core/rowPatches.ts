import type { RowChange, RowChangeAnswer } from "../../shared/bridge/storeChannel";
import { hasHost } from "./bridge";
import { storeCache } from "./storeCache";
import { dataStore, dropWrittenKeys, notifyDataUpdated, readStoredAsync, sharedRows } from "./storeClient";
import { StoredJson } from "./storedJson";
import { askStoreAsync } from "./storeRequests";

type Id = string | number;
/** Any record with an id; the second form lets a changed copy be written in place. */
type Row = { id: Id } | { id: Id; [field: string]: unknown };

/** What changes in one list: whole records to put in, ids to take out. */
export interface RecordChange<Record extends Row = Row> {
  upsert?: readonly Record[];
  remove?: readonly Id[];
  /** New records go to the head of the list instead of its end. */
  front?: boolean;
}

/**
 * Stores changed records of several lists, and whole keys beside them, all or none. Fails with the sentence of the
 * rule that refused it; nothing has changed then.
 */
export async function patchItemsAsync(
  changes: Record<string, RecordChange>,
  sets: Record<string, string> = {},
): Promise<void> {
  if (!hasHost()) return patchPreview(changes, sets);
  const sentAt = storeCache.tick();
  const answers = await askStoreAsync("patch", { changes: asRequest(changes), sets });
  const overtaken = Object.entries(changes).filter(([key, change]) => {
    const answer = answers[key] ?? { ids: [], inserted: [], rows: [] };
    return !storeCache.change(key, sentAt, (held) => patchCollectionJson(held, change, answer));
  });
  dropWrittenKeys(Object.keys(sets));
  await Promise.allSettled(overtaken.map(([key]) => readStoredAsync(key)));
  notifyDataUpdated([...Object.keys(changes), ...Object.keys(sets)]);
}

function asRequest(changes: Record<string, RecordChange>): Record<string, RowChange> {
  const request = ({ upsert, remove, front }: RecordChange): RowChange => ({
    upsert: upsert?.map((record) => JSON.stringify(record)),
    remove: remove?.map(String),
    front,
  });
  return Object.fromEntries(Object.entries(changes).map(([key, change]) => [key, request(change)]));
}

/** Carries a stored change over to the held list. A list that nobody has parsed yet is not parsed for new records. */
function patchCollectionJson(held: StoredJson, change: RecordChange, answer: RowChangeAnswer): StoredJson {
  const { remove = [], front } = change;
  const onlyNew = remove.length === 0 && answer.ids.length === answer.inserted.length;
  if (onlyNew && answer.rows.length === 0) return held;
  if (onlyNew && !held.parsed) return StoredJson.ofText(withNewRows(held.text, answer.rows.join(","), front));
  const upsert = answer.rows.map((row) => JSON.parse(row) as Row);
  return StoredJson.ofRows(changedRows(held.rows as readonly Row[], { upsert, remove, front }));
}

function withNewRows(list: string, rows: string, front?: boolean): string {
  if (list === "[]") return `[${rows}]`;
  return front ? `[${rows},${list.slice(1)}` : `${list.slice(0, -1)},${rows}]`;
}

/** The list after the change: known records are replaced in their place, new ones added, the others untouched. */
export function changedRows<Record extends Row>(rows: readonly Record[], change: RecordChange<Record>): Record[] {
  const removed = new Set(change.remove?.map(String));
  const arriving = new Map(change.upsert?.map((record) => [String(record.id), record]));
  const kept: Record[] = [];
  for (const row of rows) {
    const id = String(row.id);
    if (removed.has(id)) continue;
    kept.push(arriving.get(id) ?? row);
    arriving.delete(id);
  }
  const added = arriving.values();
  return change.front ? [...added, ...kept] : [...kept, ...added];
}

function patchPreview(changes: Record<string, RecordChange>, sets: Record<string, string>): void {
  for (const [key, change] of Object.entries(changes)) {
    dataStore.setItem(key, JSON.stringify(changedRows(sharedRows<Row>(key), change)));
  }
  for (const [key, text] of Object.entries(sets)) dataStore.setItem(key, text);
}

let lastWrite: Promise<unknown> = Promise.resolve();

/**
 * Runs what reads before it writes, one after another in the order of the calls, and answers its outcome. An operation
 * must not wait for another one that it queues itself: it would wait for its own end.
 */
export function withSerializedDataWrite<Result>(operation: () => Promise<Result> | Result): Promise<Result> {
  const outcome = lastWrite.then(operation);
  lastWrite = outcome.catch(() => undefined);
  return outcome;
}
