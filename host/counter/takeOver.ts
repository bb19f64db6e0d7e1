import { isLongAgo, recordDay, validBusinessDate } from "../../shared/day/businessDay";
import type { DayCloseRecord } from "../../shared/records/dayClose";
import type { SaleOrder } from "../../shared/records/sale";
import type { ListKey } from "../../shared/records/stored";
import { Refusal } from "../../shared/refusal";
import type { CounterState, ServerRefusal, ServerRequests } from "../../shared/shopServer/operations";
import {
  isSameOrigin,
  type KeptApart,
  type LostRecord,
  REQUESTS,
  STAFF_LISTS,
} from "../../shared/shopServer/restoredShop";
import { isThere } from "../backup/folderLooks";
import type { HostContext } from "../context";
import type { Mirrored } from "../database/engine/mirrorWrites";
import { beTakenOver, isAllOwn, isOutlived, keepsOwnApart, originHere, originOf, standing } from "../database/place";
import { billsWithTakenNumbers, giveFreeNumbers } from "./compareBills";
import { OWN_VALUES } from "./counterWrites";
import { BESIDE_OWN, findLost, type Lost, PAGE, staffInShop } from "./lostRecords";
import { closesAlone, haveDrawerBack, openDayHere, paidBackSince } from "./ownDrawer";
import { saveSafetyBackup } from "./saveSafetyBackup";
import type { ServerLink } from "./serverLink";

/** A full disk isn't filled anew with every sale. */
const NEXT_TRY = 60_000;

/** Of day closes: older reports are no news. */
const A_WEEK = 7;

const BEING_TAKEN_OVER =
  "The shop was brought back from a copy. This PC saves what only it still has, and takes the shop over then. Try again in a minute; cash sales go on.";
const JOINING =
  "This PC has just joined the shop. It saves what it had before, and takes the shop over then. Try again in a minute; cash sales go on.";
const LOST =
  "The shop was brought back from a copy that doesn't have this change. Look whether it is there, then enter it again.";

type Place = Pick<HostContext, "database">;

/** Each holds up to a time by the clock that nobody sets. */
const failures = new WeakMap<HostContext["database"], { until: number; error: unknown }>();

/** Why this PC has not taken the shop over yet, for whoever waits for that. */
export function whyNotTakenOver({ database }: Place): string {
  const error = failures.get(database)?.error;
  if (error instanceof Refusal) return error.message;
  return isAllOwn({ database }) ? JOINING : BEING_TAKEN_OVER;
}

/**
 * Before the shop is copied over records from elsewhere: what only this PC has is saved, and handed over as far as that is
 * safe. Nothing here is removed or sent before the last step, so that all of it can be done again. Answers what has
 * changed here.
 */
export async function takeOver(context: HostContext, link: ServerLink): Promise<Mirrored> {
  const nothing: Mirrored = new Map();
  if (!isOutlived(context, link)) return nothing;
  const { database } = context;
  const backup = await safetyBackup(context);
  const notes = database.queries.counterWork;
  const { note, keepNote, dropNote, markOutlived } = notes;
  const [origin, state] = [originHere(notes), note("state")];
  if (!origin || !state) return nothing;
  if (standing(notes, link) === "other shop") return database.transaction(() => beginInOtherShop(database, state));

  const lost = await findAllLost(context, link).catch((error: unknown) => {
    // A server of an older version doesn't know these questions, and says so. The next one that is asked may.
    if (error instanceof Refusal) failures.set(database, { until: 0, error });
    throw error;
  });
  const kept = { backup, savedAt: new Date(context.clock()).toISOString(), records: lost.records };
  const earlier = note("keptApart") ?? [];
  const hasDrawerBack = await haveDrawerBack(context, link, lost);
  const openDay = openDayOf(context, lost.bills, hasDrawerBack);
  const isAlone = isAllOwn(context) && !hasDrawerBack;
  const closes = isAlone ? await closesAlone(context, link, lost.closes) : lost.closes;
  // A shop that was brought back before may have forgotten what it was told then.
  await handOver(
    link,
    { closes: withReports(database, closes, hasDrawerBack), staff: lost.staff },
    {
      ...(openDay && { openDay }),
      keptApart: [kept, ...earlier],
      othersClosed: lastCloses(database),
      history: origin.mark ?? origin.restored ?? "",
    },
  );
  const handedOver = state.isServer ? [] : await staffInShop(database, link);
  return database.transaction(() => {
    markOutlived();
    const changed = settleLost(context, { ...lost, leaving: [...lost.leaving, ...handedOver] }, openDay);
    if (handedOver.length > 0) database.queries.activityLog.forgetLists(STAFF_LISTS);
    if (lost.records.length > 0) keepNote("keptApart", [{ ...kept, counterId: state.counterId }, ...earlier]);
    beTakenOver({ database }, state);
    dropNote("savedBefore");
    // Only a copy of it was the wrong one.
    if (note("wrongShop") === state.shop) dropNote("wrongShop");
    return changed;
  });
}

/**
 * Until the shop has the bills of a PC that joins it, others can be given their numbers there, for as long as this one is cut off
 * or can't save anything. By the number alone, the shop would have them.
 */
async function findAllLost(context: HostContext, link: ServerLink): Promise<Lost> {
  const lost = await findLost(context, link);
  const taken = isAllOwn(context) ? await billsWithTakenNumbers(context.database, link) : [];
  if (taken.length === 0) return lost;
  await giveFreeNumbers(context.database, link, taken);
  return findAllLost(context, link);
}

/** What was done here is nothing to the shop that this PC belongs to now. To be stored as a whole. */
function beginInOtherShop(database: Place["database"], state: CounterState): Mirrored {
  const { dropNote, markOutlived, waiting, refused, refuse, pending, keepOutcome, forgetAccounts } =
    database.queries.counterWork;
  markOutlived();
  // Also what that shop has refused: one press on Retry brings it into this one. Earlier versions kept withdrawn sales there.
  const refusedThere = refused().filter(({ code }) => code !== ("WITHDRAWN" satisfies ServerRefusal));
  // What waits on a PC that has just joined with its own records was sold for this shop.
  const ofOther = [...refusedThere, ...(keepsOwnApart({ database }) ? [] : waiting())];
  for (const { id } of ofOther) refuse(id, "This was sold for another shop.", "OTHER_SHOP");
  for (const { requestId } of pending()) {
    keepOutcome(requestId, { refusal: "This was entered for another shop.", code: "OTHER_SHOP" });
  }
  const changed = database.mirror(
    [...OWN_VALUES.map((key) => ({ key, id: null, data: null })), ...besideOwn(database)],
    (_key, record) => record,
  );
  for (const name of ["keptApart", "savedBefore", "wrongShop"] as const) dropNote(name);
  beTakenOver({ database }, state);
  // Its cashiers are strangers there, also while that server doesn't answer.
  forgetAccounts();
  return changed;
}

type HandedOver = ServerRequests["handOver"];

/** Day closes and staff go with the first part of what is told. */
async function handOver(
  link: ServerLink,
  { closes, staff }: Pick<Lost, "staff"> & { closes: readonly DayCloseRecord[] },
  {
    keptApart,
    ...about
  }: Pick<HandedOver, "openDay" | "othersClosed" | "history"> & { keptApart: HandedOver["keptApart"][] },
): Promise<void> {
  let once: Pick<HandedOver, "closes" | "staff"> = { closes: closes as never, staff };
  for (const { records, ...backup } of keptApart) {
    // With the goods of each, more of them can be too long for the server.
    for (let first = 0; first === 0 || first < records.length; first += PAGE) {
      const part = { ...backup, records: records.slice(first, first + PAGE) };
      await link.ask("handOver", { ...about, ...once, keptApart: part });
      once = { closes: [], staff: [] };
    }
  }
}

/**
 * What a shop has put beside this PC's own records, and what was paid on accounts that stay behind: a drawer would count it.
 * The next shop empties none of these lists.
 */
function besideOwn(database: Place["database"]) {
  const { idsAfter } = database.queries.counterWork;
  const goes = (record: object) => "counterId" in record || (isAllOwn({ database }) && "documentId" in record);
  const rows: { key: ListKey; id: string; data: null }[] = [];
  for (const key of [...BESIDE_OWN, ...STAFF_LISTS]) {
    for (let ids = idsAfter(key, "", PAGE); ids.length > 0; ids = idsAfter(key, ids.at(-1) ?? "", PAGE)) {
      const copied = database.rows(key, ids).filter(goes);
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
  if (failure && performance.now() < failure.until) throw failure.error;
  try {
    const backup = await saveSafetyBackup(context, "before taking over the restored shop");
    keepNote("savedBefore", { ...state, backup });
    failures.delete(database);
    return backup;
  } catch (error) {
    context.log.error("What the restored shop lacks could not be saved on this PC.", error);
    failures.set(database, { until: performance.now() + NEXT_TRY, error });
    throw error;
  }
}

/**
 * Day closes with what this PC has mailed of them, the oldest first: the server PC tells only the rest. Those that the shop has from
 * the backup can have told a part of the day that is open now.
 */
function withReports(
  database: Place["database"],
  lacking: readonly DayCloseRecord[],
  hasDrawerBack: boolean,
): DayCloseRecord[] {
  const ids = new Set(lacking.map(({ id }) => id));
  const closes = JSON.parse(database.get("pos_day_closes") ?? "[]") as DayCloseRecord[];
  const known = hasDrawerBack ? closes.filter(({ id }) => !ids.has(id)).slice(0, A_WEEK) : [];
  const { toldSums } = database.queries.reportLetters;
  return [...known.reverse(), ...lacking].map((close) => ({ ...close, reported: toldSums(close.id) }));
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

/** What becomes of it on this PC. To be stored together with the note that it was done. */
function settleLost(
  { database }: HostContext,
  { records, leaving, bills, commands }: Lost,
  openDay: string | undefined,
): Mirrored {
  const { queue, keepOutcome, taken } = database.queries.counterWork;
  for (const paid of paidBackSince({ database })) queue(paid.returnId, paid);
  // An exchange credit that was paid back here goes with its return: no server can take the one without the other.
  for (const { list, id } of records) if (list === "pos_returns") taken(id);
  // What a PC has sold before it joined is new to the shop, and somebody has read which of its articles are not there.
  const counted = isAllOwn({ database }) ? "reviewed" : "taken";
  for (const order of bills) {
    const isOpen = openDay !== undefined && recordDay(order) >= openDay;
    queue(order.id, { kind: "sale", order, outlived: isOpen ? "waiting" : counted });
  }
  // Sent now, it could mean another customer or article.
  for (const requestId of commands) keepOutcome(requestId, { refusal: LOST, code: "OTHER_HISTORY" });
  return database.mirror(leaving, (_key, record) => record);
}

/**
 * The open day of a PC that joins the shop, if it has sold since: that lies in the drawer which it counts next, as does what the
 * shop has given back. Where nobody has closed a day for a month, nobody has counted on the bills from before.
 */
function openDayOf(
  { database, clock }: HostContext,
  bills: readonly SaleOrder[],
  hasDrawerBack: boolean,
): string | undefined {
  if (!isAllOwn({ database })) return undefined;
  const open = openDayHere(database);
  if (hasDrawerBack && open && !isLongAgo(open, clock())) return open;
  const [first] = bills
    .map(recordDay)
    .filter((day) => day >= open && !isLongAgo(day, clock()))
    .sort();
  return first && open && !isLongAgo(open, clock()) ? open : first;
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
