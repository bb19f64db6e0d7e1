import type { RowChange, RowChangeAnswer } from "../../../shared/bridge/storeChannel";
import type { ListChanges, RecordChange, StagedChange, WholeValues } from "../../../shared/events/writes";
import type { RecordKey } from "../../../shared/records/stored";
import { hasHost } from "../bridge";
import { storeCache } from "./storeCache";
import { dropWrittenKeys, freshAfterLoss, notifyDataUpdated, readAgain, readStored, writePreview } from "./storeClient";
import { StoredJson } from "./storedJson";
import { askStoreAsync } from "./storeRequests";
import { wholeTexts } from "./wholeKeys";

type Row = { id: string | number };

/**
 * Stores changed records of several lists, and whole keys beside them, all or none. Fails with the sentence of the
 * rule that refused it; nothing has changed then. `staged` is taken over with them.
 */
export async function patchItemsAsync(
  changes: ListChanges,
  values: WholeValues = {},
  staged?: StagedChange,
): Promise<void> {
  const sets = wholeTexts(values);
  const written = Object.keys(sets);
  const lists: [string, RecordChange][] = Object.entries(staged?.changes ?? changes);
  if (hasHost()) {
    const sentAt = storeCache.tick();
    const batch = staged && { batch: staged.batch, size: staged.size };
    const request = { changes: asRequest(Object.entries(changes)), sets, staged: batch };
    const keys = lists.map(([key]) => key);
    const answers = await askStoreAsync("patch", request).catch(freshAfterLoss([...keys, ...written]));
    const overtaken = lists.filter(([key, change]) => {
      const answer = answers[key] ?? { ids: [], inserted: [], rows: [] };
      return !storeCache.change(key, sentAt, (held) =>
        staged ? withStagedRows(held, change, staged.growing.has(key)) : patchCollectionJson(held, change, answer),
      );
    });
    dropWrittenKeys(written);
    await readAgain([...overtaken.map(([key]) => key), ...written]);
  } else {
    const patched = lists.map(([key, change]) => [key, JSON.stringify(changedRows(previewRows(key), change))]);
    writePreview({ ...Object.fromEntries(patched), ...sets });
    dropWrittenKeys([...Object.keys(changes), ...written]);
  }
  notifyDataUpdated([...lists.map(([key]) => key), ...written]);
}

const previewRows = (key: string) => (readStored(key as RecordKey)?.rows ?? []) as readonly Row[];

function asRequest(lists: readonly [string, RecordChange][]): Record<string, RowChange> {
  const request = ({ upsert, remove, front }: RecordChange): RowChange => ({
    upsert: upsert?.map((record) => JSON.stringify(record)),
    remove: remove?.map(String),
    front,
  });
  return Object.fromEntries(lists.map(([key, change]) => [key, request(change)]));
}

/** Carries a stored change over to the held list. A list that nobody has parsed yet is not parsed for new records. */
function patchCollectionJson(held: StoredJson, change: RecordChange, answer: RowChangeAnswer): StoredJson {
  const { remove = [], front } = change;
  const onlyNew = remove.length === 0 && answer.ids.length === answer.inserted.length;
  if (onlyNew && answer.rows.length === 0) return held;
  if (onlyNew && !held.parsed) return held.grown(answer.rows.join(","), front);
  const upsert = answer.rows.map((row) => JSON.parse(row) as Row);
  return StoredJson.ofRows(changedRows(held.rows as readonly Row[], { upsert, remove, front }, answer.inserted));
}

/** What waits to be written can't be read back yet. A list that nobody has parsed gets nothing but new records. */
function withStagedRows(held: StoredJson, change: RecordChange, isGrowing: boolean): StoredJson {
  const { upsert = [], front } = change;
  if (held.parsed && isGrowing) return StoredJson.ofRows(front ? [...upsert, ...held.rows] : [...held.rows, ...upsert]);
  if (held.parsed) return StoredJson.ofRows(changedRows(held.rows as readonly Row[], change));
  return held.grown(JSON.stringify(upsert).slice(1, -1), front);
}

/**
 * The list after the change: known records are replaced in their place, new ones added, the others untouched. Where
 * only a part of the list is held, `inserted` tells which ones are new: an old bill that is returned doesn't join it.
 */
export function changedRows<Record extends Row>(
  rows: readonly Record[],
  change: RecordChange<Record>,
  inserted?: readonly string[],
): Record[] {
  const removed = new Set(change.remove?.map(String));
  const arriving = new Map(change.upsert?.map((record) => [String(record.id), record]));
  const kept: Record[] = [];
  for (const row of rows) {
    const id = String(row.id);
    if (removed.has(id)) continue;
    kept.push(arriving.get(id) ?? row);
    arriving.delete(id);
  }
  const known = inserted && new Set(inserted);
  const isNew = (id: Row["id"]) => !known || known.has(String(id));
  const added = [...arriving.values()].filter(({ id }) => isNew(id));
  return change.front ? [...added, ...kept] : [...kept, ...added];
}
