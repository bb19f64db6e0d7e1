import { nextBusinessDate, recordDay } from "../../../shared/day/businessDay";
import { keepEarlierClose } from "../../../shared/events/earlierClose";
import type { CashEntry } from "../../../shared/records/cash";
import type { DayCloseRecord } from "../../../shared/records/dayClose";
import {
  type KeptApart,
  type LostRecord,
  lostName,
  REQUESTS,
  type StaffRecord,
} from "../../../shared/shopServer/restoredShop";
import type { ShopTurn } from "../commands/shopTurn";
import { MAIN_COUNTER } from "../counters/shopCounters";
import type { ShopStore } from "../database/shopStore";
import type { StoreTurn } from "../database/storeTurn";
import { RESTORED } from "./nameShop";

/** What is only in the safety backups of counters, the oldest first. */
const KEPT_APART = "server:kept-apart";

interface Noted extends KeptApart {
  reviewed?: true;
}

/** Which of these the shop has not: records of a list, or commands by their ids. */
export async function lacking(store: Pick<ShopStore, "query">, list: string, ids: readonly string[]) {
  const asked = ids.map((id) => id.replaceAll("\0", ""));
  const [known, values] =
    list === REQUESTS
      ? ["SELECT 1 FROM requests WHERE id = given", [asked]]
      : ["SELECT 1 FROM records WHERE list = $2 AND id = given AND data IS NOT NULL", [asked, list]];
  const rows = await store.query<{ given: string }>(
    `SELECT given FROM unnest($1::text[]) AS given WHERE NOT EXISTS (${known})`,
    values,
  );
  return rows.map(({ given }) => given);
}

/** Takes from a counter what can't be sold once more: its day closes, and the list of what is only in its backup. */
export async function takeOutlived(
  shop: ShopTurn,
  closes: readonly DayCloseRecord[],
  { records, ...kept }: Omit<KeptApart, "counterId">,
): Promise<void> {
  for (const close of closes) await shop.perform(keepEarlierClose, close);
  const noted = notedIn(shop.text(KEPT_APART));
  // All counters have copies of the same records: whoever comes first tells of them.
  const told = new Set(noted.flatMap((each) => each.records.map(lostName)));
  const news = records.filter((record) => !told.has(lostName(record)));
  if (news.length === 0) return;
  const counterId = shop.caller.counter;
  const begun = noted.find((each) => each.backup === kept.backup && each.counterId === counterId);
  if (begun) begun.records.push(...news);
  else noted.push({ ...kept, counterId, records: news });
  shop.note(KEPT_APART, JSON.stringify(noted));
}

const MADE_SINCE = `
  SELECT data FROM records WHERE counter = $1 AND data IS NOT NULL AND id <> '' AND list <> 'pos_business_day'
    AND revision > (SELECT revision FROM records WHERE list = $2 AND id = '') AND day IS NOT NULL
  ORDER BY day, revision`;

/**
 * The counter of a lost server PC had closed a day that is open in the copy: its cash is out of the drawer, and the next
 * close would ask for it again. The other counters know of that close, if no more than its date. Only those may say it that
 * went on from the state which was copied.
 */
export async function openAfterCloses(
  turn: StoreTurn,
  closed: readonly { counterId: string; date: string }[],
  today: string,
): Promise<void> {
  for (const { counterId, date } of closed) {
    const open = JSON.parse(turn.value("pos_business_day", counterId)?.text ?? "null") as string | null;
    // A day still to come was closed by a wrong clock.
    if (open === null || open > date || date > today) continue;
    const isWorkedOn = await turn.hasAny(MADE_SINCE, [counterId, RESTORED], (record) => {
      const day = recordDay(record as Partial<CashEntry>);
      return day !== "" && day <= date;
    });
    if (!isWorkedOn) turn.setValue("pos_business_day", JSON.stringify(nextBusinessDate(date)), counterId);
  }
}

/** Takes what the server PC still knows of the shop's people. */
export async function takeStaff(shop: ShopTurn, staff: readonly StaffRecord[]): Promise<void> {
  for (const { list, record } of staff) {
    if (!(await shop.record(list, record.id))) shop.write({ [list]: { upsert: [record] } });
  }
}

/** What still waits for a person: a counter can have handed over its bills since. */
export async function openKeptApart(store: ShopStore): Promise<KeptApart[]> {
  const open: KeptApart[] = [];
  for (const { reviewed, ...kept } of notedIn(store.value(KEPT_APART)?.text ?? null)) {
    if (reviewed) continue;
    const missing = new Set<string>();
    for (const list of new Set(kept.records.map((record) => record.list))) {
      const ids = kept.records.filter((record) => record.list === list).map(({ id }) => id);
      for (const id of await lacking(store, list, ids)) missing.add(lostName({ list, id }));
    }
    const records = kept.records.filter((record) => missing.has(lostName(record)));
    if (records.length > 0) open.push({ ...kept, records });
  }
  return open;
}

/** Somebody has seen to what is only in this backup. */
export async function reviewKeptApart(store: ShopStore, counterId: string, backup: string): Promise<void> {
  await store.change(async (turn) => {
    const noted = notedIn(turn.value(KEPT_APART)?.text ?? null);
    const isMeant = (kept: Noted) => kept.counterId === counterId && kept.backup === backup;
    if (!noted.some(isMeant)) return;
    const next = noted.map((kept) => (isMeant(kept) ? { ...kept, reviewed: true as const } : kept));
    turn.setValue(KEPT_APART, JSON.stringify(next), MAIN_COUNTER);
  });
}

/** What somebody has seen to, whichever counter told of it. */
export const seenTo = (store: ShopStore): string[] =>
  notedIn(store.value(KEPT_APART)?.text ?? null)
    .filter(({ reviewed }) => reviewed)
    .flatMap(({ records }) => records.map(lostName));

/** Whether somebody has seen to a bill while the shop lacked it: then it was entered again, as the review says. */
export function wasSeenTo(shop: ShopTurn, bill: string): boolean {
  const text = shop.text(KEPT_APART);
  // The list can be long, and a PC that was the server hands over many bills.
  if (!text?.includes('"reviewed":true') || !text.includes(JSON.stringify(bill))) return false;
  const isBill = ({ list, id }: LostRecord) => list === "pos_completed_orders" && id === bill;
  return notedIn(text).some(({ reviewed, records }) => reviewed && records.some(isBill));
}

const notedIn = (text: string | null) => JSON.parse(text ?? "[]") as Noted[];
