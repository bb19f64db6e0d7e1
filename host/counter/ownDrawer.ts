import {
  calendarBusinessDay,
  dayBefore,
  isLongAgo,
  localDay,
  recordDay,
  validBusinessDate,
} from "../../shared/day/businessDay";
import { type DatedRow, rowTime } from "../../shared/day/dayCloseTotals";
import { countedAhead } from "../../shared/day/openPeriod";
import { RECEIPT_ID } from "../../shared/events/customerPayment";
import type { DayCloseRecord } from "../../shared/records/dayClose";
import type { Done, ServerRequests } from "../../shared/shopServer/operations";
import { DRAWER_LISTS } from "../../shared/shopServer/restoredShop";
import type { HostContext } from "../context";
import { isAllOwn } from "../database/place";
import type { Lost } from "./lostRecords";
import { ownBackupOfShop } from "./ownBackup";
import { paidBackWith } from "./sentSales";
import type { ServerLink } from "./serverLink";

type Database = HostContext["database"];
type Part = ServerRequests["ownAgain"]["records"][number];

const AT_ONCE = 2_000;
const A_WEEK = 7 * 24 * 3_600_000;

/**
 * Has the shop, which has come from a backup of this PC, give back what lies in this drawer, also of days that were closed here
 * since: a PC that was restored from the same backup has them open. Answers whether it does.
 */
export async function haveDrawerBack(
  context: HostContext,
  link: ServerLink,
  { records, closes, bills }: Lost,
): Promise<boolean> {
  const { database, clock } = context;
  const backedUp = ownBackupOfShop(context);
  if (!backedUp || !isAllOwn(context)) return false;
  const open = openDayHere(database);
  const begun = open ? [open] : bills.map(recordDay);
  const [since = calendarBusinessDay(clock())] = [...begun, ...closes.map(({ firstDate, date }) => firstDate ?? date)]
    .filter(validBusinessDate)
    .sort();
  const known = JSON.parse(database.get("pos_day_closes") ?? "[]") as DayCloseRecord[];
  const about = {
    closes: known.map(({ id }) => String(id)),
    ...(open && !isLongAgo(open, clock()) && { openDay: open }),
    isInUse: records.length + closes.length > 0 || clock() - Date.parse(backedUp) < A_WEEK,
    removed: [],
  };
  for (const part of partsOf(database, since)) await link.ask("ownAgain", { ...about, records: [part] });
  return (await link.ask("ownAgain", { ...about, records: [] })).isOwn;
}

/**
 * The day closes of a PC that joins and gets nothing of its drawer back. The last one can have counted what is dated later: the
 * next leaves that out, but only as far as it comes in with this PC.
 */
export async function closesAlone(
  { database }: Pick<HostContext, "database">,
  link: ServerLink,
  closes: readonly DayCloseRecord[],
): Promise<readonly DayCloseRecord[]> {
  const last = closes.at(-1);
  const { nextBusinessDate: openDate, countedAhead: ahead = {} } = last ?? {};
  if (!last || !openDate || Object.keys(ahead).length === 0) return closes;
  const from = Date.parse(last.closedAt);
  const counted = async <List extends (typeof DRAWER_LISTS)[number]>(list: List) => {
    const ids = database.queries.counterWork.idsSince(list, openDate);
    const { ids: missing } = await link.ask("lacking", { list, ids });
    return database.rows(list, missing).filter((row: DatedRow) => rowTime(row, row.time) <= from);
  };
  const own = {
    sales: await counted("pos_completed_orders"),
    returns: await counted("pos_returns"),
    cash: await counted("pos_cash_txns"),
    expenses: await counted("pos_expenses"),
  };
  const period = { openDate, today: last.leavesDayOpen ? openDate : last.date, from };
  return [...closes.slice(0, -1), { ...last, countedAhead: countedAhead(period, period, own) }];
}

function partsOf(database: Database, since: string): Part[] {
  const { idsSince } = database.queries.counterWork;
  const lists = DRAWER_LISTS.map((list) => ({ list, ids: idsSince(list, dayBefore(since)) }));
  // A customer's payment stands on the account under the same id, and is put right where its cash lies.
  const payments = lists.flatMap(({ list, ids }) =>
    list === "pos_cash_txns" ? ids.filter((id) => id.startsWith(RECEIPT_ID)) : [],
  );
  return [...lists, { list: "pos_ledger_txns" as const, ids: payments }].flatMap(({ list, ids }) =>
    Array.from({ length: Math.ceil(ids.length / AT_ONCE) }, (_, lot) => ({
      list,
      ids: ids.slice(lot * AT_ONCE, (lot + 1) * AT_ONCE),
    })),
  );
}

/** Exchange credits of the shop that were paid back here since the backup: there they are still open. */
export function paidBackSince({ database }: Pick<HostContext, "database">): Extract<Done, { kind: "paidBack" }>[] {
  const backedUp = isAllOwn({ database }) && ownBackupOfShop({ database });
  if (!backedUp) return [];
  const returns = database.rows(
    "pos_returns",
    database.queries.counterWork.idsSince("pos_returns", localDay(backedUp)),
  );
  const open = openDayHere(database);
  return returns.flatMap((settled) => {
    const paid = paidBackWith(settled);
    if (!paid || paid.at <= backedUp) return [];
    return [paid.businessDate < open ? { ...paid, isCounted: true } : paid];
  });
}

/** The first day that this PC has not closed; empty where it has closed none. */
export function openDayHere(database: Database): string {
  const stored: unknown = JSON.parse(database.get("pos_business_day") ?? "null");
  return validBusinessDate(stored) ? stored : "";
}
