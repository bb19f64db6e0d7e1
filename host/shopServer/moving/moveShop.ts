import type { AccountTransfer, UpgradeView } from "../../../shared/bridge/upgradeOperations";
import type { StoredRecord } from "../../../shared/records/common";
import type { ListKey } from "../../../shared/records/stored";
import { Refusal } from "../../../shared/refusal";
import { runningNumber } from "../../../shared/sale/invoiceNumber";
import type { Actor } from "../../database/engine/core";
import { forgetWholeShop, logWholeShop } from "../activity/keptActivity";
import { type Policy, policyKey } from "../commands/policyCommands";
import { FROM_BACKUP, markRestored, SHOP_ID } from "../copies/nameShop";
import { skipNumbers } from "../copies/skipNumbers";
import { MOVED_FROM, minutesSinceBills, NUMBERS_FROM, numbersAfterMove, seriesOf } from "../counters/invoiceNumbers";
import { MAIN_COUNTER } from "../counters/shopCounters";
import { allRows, type Query } from "../database/allRows";
import type { RecordWriter } from "../database/recordWriter";
import type { ShopStore } from "../database/shopStore";
import type { StoreTurn } from "../database/storeTurn";
import { ADD_ACCOUNT } from "../people/shopPeople";
import type { SharedShop } from "../sharedShop";
import { noteCarriedOut } from "./carriedOut";
import { copyPictures } from "./copyPictures";
import { MOVED_VALUES } from "./movedLists";
import { isOfShop, recordOwners } from "./recordOwners";
import { openShopFile, type ShopFile } from "./shopFile";
import { countShop, type ShopSums, SUMMED_LISTS, sumTexts } from "./shopSums";
import { writeArchive } from "./writeArchive";

/** A single PC's shop on its way into the shared database. */
export interface Move {
  /** The same move is known by it again. */
  id: string;
  /** The PC's store, and the folder of its pictures. */
  file: string;
  pictures: string;
  /** Whose records they are from now on. Those of a shared shop stay with its counters. */
  counter: string;
  lists: Readonly<Record<string, ListKey>>;
  /** Settings that count in the place of the PC's own. */
  values: Readonly<Record<string, string>>;
  /** Staff who become cashiers of the main counter. */
  accounts: readonly AccountTransfer[];
  /** Who brings it in. */
  by: Actor;
  /** Keeps what the shared shop has no place for. */
  archive?: { file: string; lists: Readonly<Record<string, ListKey>> };
  /** When the backup was made that it comes from, as an ISO time. */
  exportedAt?: string;
  /** The counter of this shop that the server PC was before, if it was one. */
  serverCounter?: string;
}

/** What has come into the shop database. */
export interface Moved {
  id: string;
  sums: NonNullable<UpgradeView["verification"]>["sums"];
}

/** Nobody can work at it. The main counter is there already. */
const ADD_RETIRED_COUNTER =
  "INSERT INTO counters (id, is_server, enabled, removed) VALUES ($1, false, false, true) ON CONFLICT DO NOTHING";
/** It waits for its PC. */
const ADD_COUNTER = `INSERT INTO counters (id, is_server, created_at) VALUES ($1, false, clock_timestamp())
  ON CONFLICT (lower(id)) DO UPDATE SET removed = false`;

interface MoveNote extends Moved {
  accounts: unknown[];
  /** The settings that were there before. */
  before: Record<string, string>;
}

/** What is known of the last move; no counter gets it. */
const NOTE = "server:moved";
export const NOT_EMPTY = "The shop database has data already. Existing records are never overwritten.";
const NOT_THE_SAME =
  "The copy was not the same as the records of this PC, so nothing was moved. Try again, and ask for support if it stays so.";

/** Whether the shop has no business yet: accounts, counters and settings don't count. */
export async function isEmptyShop(store: Pick<ShopStore, "query">): Promise<boolean> {
  const sql = "SELECT 1 FROM records WHERE id <> '' AND list <> 'pos_business_day' AND data IS NOT NULL LIMIT 1";
  return (await store.query(sql)).length === 0;
}

/** Copies a whole shop in one change: all of it is there afterwards and proved to be the same, or nothing. */
export async function moveShop(shop: SharedShop, move: Move, ending: AbortSignal): Promise<Moved> {
  const accounts: unknown[][] = [];
  for (const { username, password } of move.accounts) {
    accounts.push(await shop.people.checked(username, password, { counter: MAIN_COUNTER, isTemporary: true }));
  }
  const source = openShopFile(move.file);
  try {
    return await shop.store.bringIn(async (turn, rows) => {
      if (!(await isEmptyShop(turn))) throw new Refusal(NOT_EMPTY, "NOT_EMPTY");
      const before = await turn.query<{ list: string; data: string }>(
        "SELECT list, data FROM records WHERE id = '' AND data IS NOT NULL",
      );
      if (move.archive) writeArchive(source, Object.values(move.archive.lists), move.archive.file);
      await turn.query(ADD_RETIRED_COUNTER, [move.counter]);
      const counters = await turn.query<{ id: string }>("SELECT id FROM counters");
      const owners = recordOwners(
        source,
        move.counter,
        counters.map(({ id }) => id),
      );
      const counts = await copyLists(source, { turn, rows, owners, lists: move.lists }, ending);
      await copyValues(source, rows, move);
      await addCounters(turn, rows, owners.openDays(), move);
      await chooseServersOwn(turn, source, move);
      await setNumbers(turn, rows, source, { now: shop.now(), exportedAt: move.exportedAt });
      const fromBackup = move.exportedAt ?? source.fromBackup;
      if (fromBackup) await rows.set(FROM_BACKUP, fromBackup, move.counter);
      if (source.shop) {
        await rows.set(SHOP_ID, source.shop.id, move.counter);
        await markRestored(turn, rows, { copy: source.shop.restored ?? "" });
      }
      copyPictures(source.pictures, move.pictures, shop.pictures.folder);
      for (const account of accounts) await turn.query(ADD_ACCOUNT, account);
      const moved = { id: move.id, sums: sumTexts(await provedSums(turn, source, counts)) };
      const note: MoveNote = {
        ...moved,
        accounts: accounts.map(([id]) => id),
        before: Object.fromEntries(before.map(({ list, data }) => [list, data])),
      };
      await rows.set(NOTE, JSON.stringify(note), move.counter);
      await rows.finish();
      await logWholeShop(turn, "brought in", move.by, move.id);
      return moved;
    });
  } finally {
    source.close();
  }
}

/** What has come in with this move, if it has arrived. */
export function movedShop(store: Pick<ShopStore, "value">, id: string): Moved | undefined {
  const note = JSON.parse(store.value(NOTE)?.text ?? "null") as MoveNote | null;
  return note?.id === id ? { id, sums: note.sums } : undefined;
}

/** Takes everything out again that has come in with this move; the shop is as empty as before. */
export async function takeBack(store: ShopStore, id: string): Promise<void> {
  if (!movedShop(store, id)) return;
  const { accounts, before } = JSON.parse(store.value(NOTE)?.text ?? "") as MoveNote;
  await store.bringIn(async (turn, rows) => {
    await turn.query("TRUNCATE records, requests");
    await forgetWholeShop(turn, id);
    await turn.query("DELETE FROM sessions WHERE account = ANY($1)", [accounts]);
    await turn.query("DELETE FROM accounts WHERE id = ANY($1)", [accounts]);
    for (const [key, text] of Object.entries(before)) await rows.set(key, text, MAIN_COUNTER);
  });
}

async function copyLists(
  source: ShopFile,
  to: { turn: StoreTurn; rows: RecordWriter; owners: ReturnType<typeof recordOwners>; lists: Move["lists"] },
  ending: AbortSignal,
): Promise<Map<string, number>> {
  const { turn, rows, owners, lists } = to;
  const counts = new Map<string, number>();
  for (const list of Object.values(lists)) {
    const named = nameRecords();
    for (const records of source.records(list)) {
      ending.throwIfAborted();
      const ofShop = records.filter((record) => isOfShop(source, list, record));
      const moving = ofShop.map((record) => owners.owned(list, named(record)));
      await rows.add(list, moving);
      if (source.shop) await noteCarriedOut(turn, list, moving);
      counts.set(list, (counts.get(list) ?? 0) + moving.length);
    }
  }
  return counts;
}

/** The counters of a shared shop wait for their PCs, each with its open day. */
async function addCounters(
  turn: StoreTurn,
  rows: RecordWriter,
  openDays: ReadonlyMap<string, string>,
  { counter: retired }: Move,
): Promise<void> {
  const names = [...openDays.keys()].filter((name) => name !== retired);
  for (const name of names.sort((one, other) => one.localeCompare(other, "en", { numeric: true }))) {
    await turn.query(ADD_COUNTER, [name]);
    const day = openDays.get(name);
    if (day) await rows.set("pos_business_day", JSON.stringify(day), name, name);
  }
}

/**
 * One of them is the server PC's own: the one that this PC was, or that was the server's when it made the backup, for that
 * cash lies in its drawer. Else it stays what it is. The PC may be connected already, as another counter.
 */
async function chooseServersOwn(turn: StoreTurn, { shop }: ShopFile, { serverCounter }: Move): Promise<void> {
  const name = serverCounter ?? (shop?.isServer ? shop.counter : undefined);
  if (!name) return;
  await turn.query(ADD_COUNTER, [name]);
  const [counter] = await turn.query<{ id: string; isOther: boolean }>(
    `SELECT id, NOT is_server AND EXISTS (SELECT 1 FROM registrations WHERE counter = id AND active) AS "isOther"
     FROM counters WHERE lower(id) = lower($1)`,
    [name],
  );
  // Another PC is connected as that one.
  if (!counter || counter.isOther) return;
  await turn.query(
    "UPDATE registrations SET counter = $1 FROM counters WHERE counters.id = counter AND is_server AND active",
    [counter.id],
  );
  // It may also have asked, and be on its way.
  await turn.query("UPDATE approvals SET counter = $1 FROM counters WHERE counters.id = counter AND is_server", [
    counter.id,
  ]);
  await turn.query("UPDATE counters SET is_server = (id = $1) WHERE is_server OR id = $1", [counter.id]);
}

/** A PC that moves itself goes on with its numbers. Of a backup nobody can tell how many were given since. */
async function setNumbers(
  turn: StoreTurn,
  rows: RecordWriter,
  source: ShopFile,
  { now, exportedAt }: { now: number; exportedAt: string | undefined },
): Promise<void> {
  const { shop } = source;
  const prefix = source.text("invoice_prefix");
  const nextInvoice = runningNumber(source.text("pos_invoice_counter"));
  const note = shop ? NUMBERS_FROM : MOVED_FROM;
  await rows.finish();
  if (exportedAt === undefined) {
    const numbers = await numbersAfterMove(turn, { prefix, nextInvoice, isShared: shop !== undefined });
    await rows.set(note, JSON.stringify(numbers), MAIN_COUNTER);
    return;
  }
  const copiedAt = shop?.counter ? shop.copiedAt : exportedAt;
  const minutes = copiedAt ? (now - Date.parse(copiedAt)) / 60_000 || 0 : await minutesSinceBills(turn);
  const last = Math.max(seriesOf(prefix) ? 0 : nextInvoice - 1, Number(shop?.lastInvoice) || 0);
  await skipNumbers(turn, rows, { minutes, last, note });
}

/** Older shops have records without an id, or with the same one twice. A balance is summed from the ledger. */
function nameRecords() {
  const used = new Set<string>();
  return ({ balance: _, ...record }: StoredRecord): StoredRecord => {
    const base = String(record.id ?? "") || "OLD";
    let id = base;
    for (let copy = 2; used.has(id); copy += 1) id = `${base}-${copy}`;
    used.add(id);
    return id === String(record.id ?? "") ? record : { ...record, id };
  };
}

async function copyValues(source: ShopFile, rows: RecordWriter, { id, counter, values }: Move): Promise<void> {
  for (const key of MOVED_VALUES) {
    const text = source.text(key);
    if (text === null || key in values) continue;
    await rows.set(key, text, counter);
  }
  for (const [key, text] of Object.entries(values)) await rows.set(key, text, counter);
  // The main counter's day goes on.
  const day = source.text("pos_business_day");
  if (day && counter === MAIN_COUNTER) await rows.set("pos_business_day", day, counter, counter);
  const policies: Policy[] = ["taxPolicy", "shopSettings"];
  if ("pos_cashier_perms" in values) policies.push("cashierPolicy");
  for (const policy of policies) await rows.set(policyKey(policy), id, counter);
}

/** Reads what the database holds now, and compares it with what the single PC counts. */
async function provedSums(turn: StoreTurn, source: ShopFile, counts: ReadonlyMap<string, number>): Promise<ShopSums> {
  const stored = await turn.query<{ list: string; count: string }>(
    "SELECT list, count(*) FROM records WHERE id <> '' GROUP BY list",
  );
  const isWhole = [...counts].every(
    ([list, count]) => count === Number(stored.find((row) => row.list === list)?.count ?? 0),
  );
  const shop = countShop();
  const query: Query = (sql) => turn.query(sql);
  const summed = SUMMED_LISTS.map((list) => `'${list}'`).join();
  const select = `SELECT list, data FROM records WHERE list IN (${summed})`;
  for await (const rows of allRows<{ list: string; data: string }>(query, select)) {
    for (const { list, data } of rows) shop.add(list, JSON.parse(data) as StoredRecord);
  }
  const expected = source.sums();
  const isSame = Object.entries(shop.sums).every(([name, sum]) => sum === expected[name as keyof ShopSums]);
  if (!isWhole || !isSame) throw new Refusal(NOT_THE_SAME, "NOT_THE_SAME");
  return shop.sums;
}
