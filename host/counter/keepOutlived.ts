import { recordDay, validBusinessDate } from "../../shared/day/businessDay";
import { type DayRecords, isOfCounter, leftInDrawer } from "../../shared/day/openPeriod";
import type { CashEntry } from "../../shared/records/cash";
import type { Identified } from "../../shared/records/common";
import type { DayCloseRecord } from "../../shared/records/dayClose";
import type { LedgerEntry } from "../../shared/records/ledger";
import type { SaleOrder } from "../../shared/records/sale";
import type { OfficeMirror } from "../../shared/records/staff";
import { sharedKeys } from "../../shared/records/storageKeys";
import type { ListKey, StoredLists } from "../../shared/records/stored";
import { Refusal } from "../../shared/refusal";
import type { CounterState } from "../../shared/shopServer/operations";
import {
  canSendAgain,
  isSameOrigin,
  type KeptApart,
  type LostRecord,
  lostEditOf,
  lostName,
  lostRecordOf,
  MONEY_LISTS,
  MOST_AT_ONCE,
  REQUESTS,
  type ShopOrigin,
  STAFF_LISTS,
  type StaffRecord,
} from "../../shared/shopServer/restoredShop";
import { isThere } from "../backup/folderLooks";
import type { HostContext } from "../context";
import type { Mirrored } from "../database/engine/mirrorWrites";
import type { CopyOrigin } from "../database/queries/counterWork";
import { OWN_VALUES } from "./counterWrites";
import { saveSafetyBackup } from "./saveSafetyBackup";
import type { ServerLink } from "./serverLink";

const PAGE = 2_000;
/** Lists in which this PC has records of its own from before it was a counter. */
const BESIDE_OWN = sharedKeys("later, beside its own");
/** A full disk isn't filled anew with every sale. */
const NEXT_TRY = 60_000;

export const BEING_TAKEN_OVER =
  "The shop was brought back from a copy. This PC saves what only it still has, and takes the shop over then. Try again in a minute; cash sales go on.";
const LOST =
  "The shop was brought back from a copy that doesn't have this change. Look whether it is there, then enter it again.";

type Place = Pick<HostContext, "database">;

export const originOf = ({ shop, restored }: CounterState): ShopOrigin => ({ shop, restored });

/** Whether the records here were copied as the counter that this PC still is. */
export const isFromOwnServer = (
  { registration }: CopyOrigin,
  { registrationId }: Pick<ServerLink, "registrationId">,
): boolean => registration === undefined || registration === registrationId;

/** Whether the records here are from another shop than the server has now, or from before a copy was brought back. */
export function isOutlived({ database }: Place): boolean {
  const { note } = database.queries.counterWork;
  const [origin, state] = [note("origin"), note("state")];
  return origin !== undefined && state !== undefined && !isSameOrigin(origin, originOf(state));
}

const failures = new WeakMap<HostContext["database"], { at: number; error: unknown }>();

/** Why this PC can't take the restored shop over, for whoever waits for that. */
export const whyNotKept = ({ database }: Place): string | undefined => {
  const error = failures.get(database)?.error;
  return error instanceof Refusal ? error.message : undefined;
};

/**
 * Before the shop is copied over records from elsewhere: what only this PC has is saved, and handed over as far as that is
 * safe. Nothing here is removed or sent before the last step, so that all of it can be done again. Answers what has
 * changed here.
 */
export async function keepOutlived(context: HostContext, link: ServerLink): Promise<Mirrored> {
  const nothing: Mirrored = new Map();
  if (!isOutlived(context)) return nothing;
  const { database } = context;
  const backup = await safetyBackup(context);
  const { note, keepNote, dropNote, markOutlived, waiting, refuse, pending, keepOutcome, forgetAccounts } =
    database.queries.counterWork;
  const [origin, state] = [note("origin"), note("state")];
  if (!origin || !state) return nothing;

  // A PC that was paired anew may belong to another shop now, which has nothing to do with these records. A server that has
  // known this PC all the time has its shop, also when a copy has changed the id.
  const isWrong = origin.shop !== undefined && origin.shop === note("wrongShop");
  const isOwnServer = note("paired") === true && isFromOwnServer(origin, link) && !isWrong;
  const isSameShop = isOwnServer || (origin.shop !== undefined && origin.shop === state.shop);
  if (!isSameShop) {
    return database.transaction(() => {
      markOutlived();
      for (const { id } of waiting()) refuse(id, "This was sold for another shop.", "OTHER_SHOP");
      for (const { requestId } of pending()) {
        keepOutcome(requestId, { refusal: "This was entered for another shop.", code: "OTHER_SHOP" });
      }
      const changed = database.mirror(
        [...OWN_VALUES.map((key) => ({ key, id: null, data: null })), ...besideOwn(database)],
        (_key, record) => record,
      );
      for (const name of ["keptApart", "savedBefore", "wrongShop"] as const) dropNote(name);
      keepNote("origin", originOf(state));
      // Its cashiers are strangers there, also while that server doesn't answer.
      forgetAccounts();
      return changed;
    });
  }
  const lost = await findLost(context, link).catch((error: unknown) => {
    // A server of an older version doesn't know these questions, and says so.
    if (error instanceof Refusal) failures.set(database, { at: performance.now(), error });
    throw error;
  });
  const kept = { backup, savedAt: new Date(context.clock()).toISOString(), records: lost.records };
  const earlier = note("keptApart") ?? [];
  const othersClosed = lastCloses(database);
  let { closes, staff } = lost;
  // A shop that was brought back before may have forgotten what it was told then.
  for (const { records, ...about } of [kept, ...earlier]) {
    for (let first = 0; first === 0 || first < records.length; first += MOST_AT_ONCE) {
      const keptApart = { ...about, records: records.slice(first, first + MOST_AT_ONCE) };
      const given = { closes: closes as never, othersClosed, staff, keptApart };
      await link.ask("handOver", { ...given, history: origin.mark ?? origin.restored ?? "" });
      [closes, staff] = [[], []];
    }
  }
  const handedOver = state.isServer ? [] : await staffInShop(database, link);
  return database.transaction(() => {
    markOutlived();
    const changed = settleLost(context, { ...lost, leaving: [...lost.leaving, ...handedOver] });
    if (handedOver.length > 0) database.queries.activityLog.forgetLists(STAFF_LISTS);
    if (lost.records.length > 0) keepNote("keptApart", [{ ...kept, counterId: state.counterId }, ...earlier]);
    keepNote("origin", originOf(state));
    dropNote("savedBefore");
    return changed;
  });
}

/** What a shop has put beside this PC's own records. The next one empties none of these lists. */
function besideOwn(database: Place["database"]) {
  const { idsAfter } = database.queries.counterWork;
  const rows: { key: ListKey; id: string; data: null }[] = [];
  for (const key of [...BESIDE_OWN, ...STAFF_LISTS]) {
    for (let ids = idsAfter(key, "", PAGE); ids.length > 0; ids = idsAfter(key, ids.at(-1) ?? "", PAGE)) {
      const copied = database.rows(key, ids).filter((record) => "counterId" in record);
      rows.push(...copied.map(({ id }) => ({ key, id: String(id), data: null })));
    }
  }
  return rows;
}

/** The file that has everything. While a restored shop waits, only cash sales are added here, and those are queued. */
async function safetyBackup(context: HostContext): Promise<string> {
  const { database } = context;
  const { note, keepNote } = database.queries.counterWork;
  const state = originOf(note("state") as CounterState);
  const saved = note("savedBefore");
  // One on a drive that doesn't answer may be lost.
  const isKept = saved && isSameOrigin(saved, state) && (await isThere(saved.backup).catch(() => false));
  if (isKept) return saved.backup;
  const failure = failures.get(database);
  if (failure && performance.now() - failure.at < NEXT_TRY) throw failure.error;
  try {
    const backup = await saveSafetyBackup(context, "before taking over the restored shop");
    keepNote("savedBefore", { ...state, backup });
    failures.delete(database);
    return backup;
  } catch (error) {
    context.log.error("What the restored shop lacks could not be saved on this PC.", error);
    failures.set(database, { at: performance.now(), error });
    throw error;
  }
}

interface Leaving {
  key: ListKey;
  id: string;
  data: null;
}

interface Lost {
  records: LostRecord[];
  /** Rows of the lists that aren't emptied before they are copied anew. */
  leaving: Leaving[];
  closes: DayCloseRecord[];
  /** On the server PC, whose database alone may have been lost. */
  staff: StaffRecord[];
  /** Those that can be sent once more, the oldest first. */
  bills: SaleOrder[];
  /** Changes that were never answered. */
  commands: string[];
}

/** Which of these the server has not. */
type Lacking = (list: string, ids: string[]) => Promise<string[]>;

const lackingAt =
  (link: ServerLink): Lacking =>
  async (list, ids) =>
    ids.length > 0 ? (await link.ask("lacking", { list, ids })).ids : [];

async function findLost({ database }: HostContext, link: ServerLink): Promise<Lost> {
  const { idsAfter, editedBills, pending, note } = database.queries.counterWork;
  const counterId = note("state")?.counterId ?? null;
  const drawer = new Map<string, LostRecord["drawer"]>();
  const lacking = lackingAt(link);
  const nameOf = ({ party, partyId }: LedgerEntry) =>
    database.rows(party === "supplier" ? "pos_suppliers" : "pos_customers", [partyId])[0]?.name ?? "";

  const records: LostRecord[] = [];
  const leaving: Leaving[] = [];
  for (const list of MONEY_LISTS) {
    for (let ids = idsAfter(list, "", PAGE); ids.length > 0; ids = idsAfter(list, ids.at(-1) ?? "", PAGE)) {
      const missing = await lacking(list, ids);
      if (list === "pos_completed_orders") {
        const edited = editedBills(ids[0] ?? "", ids.at(-1) ?? "").filter(({ id }) => !missing.includes(id));
        const edits = new Set(
          await lacking(
            REQUESTS,
            edited.map(({ request }) => request),
          ),
        );
        const lostEdits = edited.filter(({ request }) => edits.has(request)).map(({ id }) => id);
        records.push(...database.rows(list, lostEdits).map(lostEditOf));
      }
      for (const record of database.rows(list, missing)) {
        if (isOfCounter(record, counterId))
          for (const name of toldAs(list, record)) drawer.set(name, moved(list, record));
        if (BESIDE_OWN.some((key) => key === list)) {
          // Those of the time before this PC was a counter are its own.
          if (!("counterId" in record)) continue;
          leaving.push({ key: list, id: String(record.id), data: null });
        }
        const told = lostRecordOf(list, record, nameOf);
        if (told) records.push(told);
      }
    }
  }
  const ofList = (list: LostRecord["list"]) => records.filter((record) => record.list === list).map(({ id }) => id);
  const returned = new Set(database.rows("pos_returns", ofList("pos_returns")).map((each) => each.originalOrderId));
  const bills = database
    .rows("pos_completed_orders", ofList("pos_completed_orders"))
    .filter((bill) => canSendAgain(bill, returned.has(bill.id)))
    .sort((one, other) => one.time.localeCompare(other.time));

  const closes = JSON.parse(database.get("pos_day_closes") ?? "[]") as DayCloseRecord[];
  const lostCloses = new Set(
    await lacking(
      "pos_day_closes",
      closes.map(({ id }) => id),
    ),
  );
  const open = pending().filter(({ outcome }) => !outcome);
  return {
    records: records.map((record) => {
      const found = drawer.get(lostName(record));
      return found?.paisa ? { ...record, drawer: found } : record;
    }),
    leaving,
    bills,
    staff: await lostStaff(database, lacking),
    closes: closes.filter(({ id }) => lostCloses.has(id)).reverse(),
    commands: await lacking(
      REQUESTS,
      open.map(({ requestId }) => requestId),
    ),
  };
}

/** The last day that each of the other counters has closed. */
function lastCloses(database: Place["database"]): { counterId: string; date: string }[] {
  const last = new Map<string, string>();
  const closes = JSON.parse(database.get("mc_counter_day_closes") ?? "[]") as DayCloseRecord[];
  for (const { counterId, date } of closes) {
    if (counterId && validBusinessDate(date) && date > (last.get(counterId) ?? "")) last.set(counterId, date);
  }
  return [...last].map(([counterId, date]) => ({ counterId, date }));
}

type MoneyList = (typeof MONEY_LISTS)[number];
type MoneyRecord = StoredLists[MoneyList];

/** Cash that was paid for something else is told of with that: the payment has the same id, the purchase is its document. */
function toldAs(list: MoneyList, record: MoneyRecord): string[] {
  const { id, documentId } = record as CashEntry;
  if (list !== "pos_cash_txns" || !documentId) return [lostName({ list, id: String(id) })];
  return [lostName({ list: "pos_ledger_txns", id: String(id) }), lostName({ list: "pos_purchases", id: documentId })];
}

function moved(list: MoneyList, record: MoneyRecord): NonNullable<LostRecord["drawer"]> {
  const kind = DRAWER_LISTS[list];
  return { paisa: kind ? leftInDrawer({ [kind]: [record] }) : 0, day: recordDay(record as CashEntry) };
}

const DRAWER_LISTS: { [List in MoneyList]?: keyof DayRecords } = {
  pos_completed_orders: "sales",
  pos_returns: "returns",
  pos_cash_txns: "cash",
  pos_expenses: "expenses",
};

/** What the server PC knows of the shop's people, without what the server adds to it. */
async function lostStaff(database: Place["database"], lacking: Lacking): Promise<StaffRecord[]> {
  const staff: StaffRecord[] = [];
  for (const list of STAFF_LISTS) {
    const known = sharedStaff(database, list);
    for (let first = 0; first < known.length; first += PAGE) {
      const page = known.slice(first, first + PAGE);
      const ids = page.map(({ id }) => id);
      const missing = new Set(await lacking(list, ids));
      for (const { serverOfficeRevision: _revision, counterId: _counter, ...record } of page) {
        if (missing.has(record.id)) staff.push({ list, record });
      }
    }
  }
  return staff;
}

const sharedStaff = (database: Place["database"], list: StaffRecord["list"]) =>
  (JSON.parse(database.get(list) ?? "[]") as (Identified & OfficeMirror)[]).filter(
    // Those of the time before this PC was a counter are its own.
    ({ serverOfficeRevision }) => serverOfficeRevision !== undefined,
  );

/**
 * What a PC that was the server still has of the shop's people: no counter may see it. An older server takes nothing of it
 * from a counter, so what may be the last copy stays.
 */
async function staffInShop(database: Place["database"], link: ServerLink): Promise<Leaving[]> {
  const leaving: Leaving[] = [];
  for (const key of STAFF_LISTS) {
    const ids = sharedStaff(database, key).map(({ id }) => id);
    for (let first = 0; first < ids.length; first += PAGE) {
      const page = ids.slice(first, first + PAGE);
      const missing = new Set(await lackingAt(link)(key, page));
      leaving.push(...page.filter((id) => !missing.has(id)).map((id) => ({ key, id, data: null })));
    }
  }
  return leaving;
}

/** What becomes of it on this PC. To be stored together with the note that it was done. */
function settleLost({ database }: HostContext, { records, leaving, bills, commands }: Lost): Mirrored {
  const { queue, keepOutcome, taken } = database.queries.counterWork;
  // An exchange credit that was paid back here goes with its return: no server can take the one without the other.
  for (const { list, id } of records) if (list === "pos_returns") taken(id);
  for (const order of bills) queue(order.id, { kind: "sale", order, outlived: "taken" });
  // Sent now, it could mean another customer or article.
  for (const requestId of commands) keepOutcome(requestId, { refusal: LOST, code: "OTHER_HISTORY" });
  return database.mirror(leaving, (_key, record) => record);
}

/** Long enough for a month's reports. */
const SHOWN_FOR = 45 * 24 * 3_600_000;

/** What is only in the safety backups of this PC; what has come back since is left out. */
export function keptApartHere({ database, clock }: HostContext): KeptApart[] {
  const kept = database.queries.counterWork.note("keptApart") ?? [];
  return kept
    .filter(({ savedAt }) => clock() - Date.parse(savedAt) < SHOWN_FOR)
    .map((each) => ({
      ...each,
      records: each.records.filter((record) => !isHere(database, record)),
    }))
    .filter(({ records }) => records.length > 0);
}

function isHere(database: HostContext["database"], { list, id, number }: LostRecord): boolean {
  if (list !== REQUESTS) return database.queries.counterWork.has(list, id);
  return database.rows("pos_completed_orders", [number])[0]?.serverBillEditRequestId === id;
}
