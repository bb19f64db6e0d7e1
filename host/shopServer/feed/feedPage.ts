import { RECEIPT_ID } from "../../../shared/events/customerPayment";
import type { DayCloseRecord } from "../../../shared/records/dayClose";
import { sharedKeys } from "../../../shared/records/storageKeys";
import type { StorageKey } from "../../../shared/records/stored";
import type { FeedPage, FeedPart, FeedRow } from "../../../shared/shopServer/feed";
import { OF_SERVER } from "../../../shared/shopServer/serverId";
import type { Registration } from "../counters/shopCounters";
import type { ShopStore } from "../database/shopStore";
import type { WrittenRow } from "../database/storeTurn";

const USUAL_LIMIT = 5_000;

/** Nobody but the administrator may see what people earn, who signs in on the server PC alone. */
const STAFF_LISTS: readonly string[] = sharedKeys("server PC only");
/** Lists of which a counter keeps its own records as they are, and marks those of the others. */
const MARKED_LISTS = ["pos_completed_orders", "pos_returns"];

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
    if (row.list === "pos_day_closes" && !isOwn) hasOthersClose = true;
    else if (isFor(row, isOwn, isServer)) feed.push(feedRow(row, isOwn));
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

/** What the screens need beside the record itself; a form sends the revision back. */
function bookKeeping({ list, id, editRevision: revision, counter, data }: StoredRow, isOwn: boolean): object {
  if (MARKED_LISTS.includes(list)) return isOwn ? {} : { counterId: counter, mirrored: true };
  switch (list) {
    case "pos_products":
    case "pos_variants":
      return { externalId: OF_SERVER + id, serverRevision: revision };
    case "pos_customers":
      return { customerRevision: revision };
    case "pos_suppliers":
      return { supplierRevision: revision };
    case "pos_purchases":
      return { serverRevision: revision };
    case "pos_ledger_txns":
      return id.startsWith(RECEIPT_ID) ? { serverReceiptRevision: revision } : {};
    case "pos_cash_txns":
      return { counterId: counter, ...(!data?.includes('"documentId"') && { serverOfficeRevision: revision }) };
    case "pos_expenses":
      return { counterId: counter, serverExpenseRevision: revision };
    default:
      return STAFF_LISTS.includes(list) ? { counterId: counter, serverOfficeRevision: revision } : {};
  }
}

/** The record's text with fields added, without reading all of it. Of fields of the same name the last one counts. */
function withFields(data: string, fields: object): string {
  const added = JSON.stringify(fields).slice(1);
  return added === "}" ? data : `${data.slice(0, -1)},${added}`;
}

/** What the administrator sees of the other counters' days. */
function othersCloses(store: ShopStore, counter: string): FeedRow {
  const others = [...store.list("pos_day_closes").values()].filter((close) => close.counter !== counter);
  const closes = others.map(({ record, counter: counterId }) => {
    const { id, date, user, counted, difference } = record as unknown as DayCloseRecord;
    return { id, date, counterId, user, counted, difference };
  });
  return { key: "mc_counter_day_closes", id: null, data: JSON.stringify(closes.reverse()) };
}
