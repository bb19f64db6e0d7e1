import type { DayCloseRecord } from "../../../shared/records/dayClose";
import type { StorageKey } from "../../../shared/records/stored";
import { bookKeeping, STAFF_LISTS } from "../../../shared/shopServer/bookKeeping";
import type { FeedPage, FeedPart, FeedRow } from "../../../shared/shopServer/feed";
import type { Registration } from "../counters/shopCounters";
import type { ShopStore } from "../database/shopStore";
import type { WrittenRow } from "../database/storeTurn";

const USUAL_LIMIT = 5_000;

type StoredRow = Omit<WrittenRow, "record" | "history">;

/** What came into the shop after a revision, as this counter has to store it. */
export async function feedPage(
  store: ShopStore,
  { counter, isServer }: Pick<Registration, "counter" | "isServer">,
  { part, after, limit = USUAL_LIMIT }: { part: FeedPart; after: number; limit?: number },
): Promise<FeedPage> {
  const recent = store.recentRows(after)?.filter(({ history }) => history === (part === "history"));
  const rows: StoredRow[] = recent && recent.length < limit ? recent : await olderRows(store, part, after, limit);
  const feed: FeedRow[] = [];
  let hasOthersClose = false;
  for (const row of rows) {
    const isOwn = row.counter === counter;
    if (row.list === "pos_day_closes" && !isOwn) {
      hasOthersClose = true;
      // It can have been this one's, until the PC came whose drawer it tells of.
      feed.push({ key: row.list, id: row.id, data: null });
    } else if (isFor(row, isOwn, isServer)) feed.push(feedRow(row, isOwn));
  }
  if (hasOthersClose) feed.push(othersCloses(store, counter));
  const last = rows.at(-1);
  return { rows: feed, revision: last?.revision ?? after, more: rows.length === limit };
}

/**
 * Not beyond the revision that counters are told of: a change that the database shows before its commit is answered would
 * make theirs newer than the server's, as after a restored copy.
 */
async function olderRows(store: ShopStore, part: FeedPart, after: number, limit: number): Promise<StoredRow[]> {
  const rows = await store.query<Omit<StoredRow, "revision"> & { revision: string }>(
    `SELECT list, id, data, revision, edit_revision AS "editRevision", front, counter FROM records
     WHERE history = $1 AND revision > $2 AND revision <= $3 ORDER BY revision LIMIT $4`,
    [part === "history", after, store.revisions[part], limit],
  );
  return rows.map((row) => ({ ...row, revision: Number(row.revision) }));
}

function isFor({ list }: StoredRow, isOwn: boolean, isServer: boolean): boolean {
  if (list.startsWith("server:")) return false;
  if (list === "pos_business_day") return isOwn;
  return isServer || !STAFF_LISTS.includes(list);
}

function feedRow(row: StoredRow, isOwn: boolean): FeedRow {
  const isValue = row.id === "" || row.list === "pos_business_day";
  return {
    key: row.list as StorageKey,
    id: isValue ? null : row.id,
    data: row.data === null || isValue ? row.data : withFields(row.data, bookKeeping(row, isOwn)),
    ...(row.front && { front: true }),
  };
}

/** The record's text with fields added, without reading all of it. Of fields of the same name the last one counts. */
function withFields(data: string, fields: object): string {
  const added = JSON.stringify(fields).slice(1);
  return added === "}" ? data : `${data.slice(0, -1)},${added}`;
}

/**
 * What the administrator sees of the other counters' days, and the owner's report tells of them; also what a single PC needs
 * that goes on with all drawers.
 */
function othersCloses(store: ShopStore, counter: string): FeedRow {
  const others = [...store.list("pos_day_closes").values()].filter((close) => close.counter !== counter);
  const closes = others.map(({ record, counter: counterId }) => {
    const { id, date, user, counted, difference, ...close } = record as unknown as DayCloseRecord;
    const { firstDate, nextBusinessDate, leavesDayOpen, closedAt, countedAhead, reported } = close;
    const shown = { id, date, counterId, user, counted, difference, closedAt };
    return { ...shown, firstDate, nextBusinessDate, leavesDayOpen, countedAhead, reported };
  });
  return { key: "mc_counter_day_closes", id: null, data: JSON.stringify(closes.reverse()) };
}
