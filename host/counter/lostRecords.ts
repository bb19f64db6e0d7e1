import { recordDay } from "../../shared/day/businessDay";
import { type DayRecords, isOfCounter, leftInDrawer } from "../../shared/day/openPeriod";
import { wholePaisa } from "../../shared/money/money";
import type { CashEntry } from "../../shared/records/cash";
import type { Identified } from "../../shared/records/common";
import type { DayCloseRecord } from "../../shared/records/dayClose";
import type { LedgerEntry } from "../../shared/records/ledger";
import type { SaleOrder } from "../../shared/records/sale";
import type { SaleReturn } from "../../shared/records/saleReturn";
import type { OfficeMirror } from "../../shared/records/staff";
import { sharedKeys } from "../../shared/records/storageKeys";
import type { ListKey, StoredLists } from "../../shared/records/stored";
import {
  canSendAgain,
  type LostRecord,
  lostEditOf,
  lostName,
  lostRecordOf,
  MONEY_LISTS,
  paidByReturn,
  REQUESTS,
  STAFF_LISTS,
  type StaffRecord,
} from "../../shared/shopServer/restoredShop";
import type { HostContext } from "../context";
import { isAllOwn } from "../database/place";
import { ownBackupOfShop } from "./ownBackup";
import type { ServerLink } from "./serverLink";

export const PAGE = 2_000;
/** Lists in which this PC has records of its own from before it was a counter. */
export const BESIDE_OWN = sharedKeys("later, beside its own");

type Database = HostContext["database"];

/** A row that goes from this PC. */
interface Leaving {
  key: ListKey;
  id: string;
  data: null;
}

/** What the restored shop lacks of the records here. */
export interface Lost {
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

export async function findLost(
  { database }: Pick<HostContext, "database">,
  link: ServerLink,
  // Before this PC joins: bills whose numbers other ones have there.
  { isJoining = isAllOwn({ database }), taken = [] }: { isJoining?: boolean; taken?: readonly SaleOrder[] } = {},
): Promise<Lost> {
  const { idsAfter, pending, note, has, waiting: notSent } = database.queries.counterWork;
  const counterId = note("state")?.counterId ?? null;
  const drawer = new Map<string, LostRecord["drawer"]>();
  const others = new Set(taken.map(({ id }) => id));
  const lacking: Lacking = async (list, ids) => {
    const missing = await lackingAt(link)(list, ids);
    return list === "pos_completed_orders" ? [...missing, ...ids.filter((id) => others.has(id))] : missing;
  };
  const backedUp = isJoining ? ownBackupOfShop({ database }) : undefined;
  const nameOf = ({ party, partyId }: LedgerEntry) =>
    database.rows(party === "supplier" ? "pos_suppliers" : "pos_customers", [partyId])[0]?.name ?? "";

  const records: LostRecord[] = [];
  const ofPurchases: { purchase: string; told: LostRecord }[] = [];
  const leaving: Leaving[] = [];
  for (const list of MONEY_LISTS) {
    for (let ids = idsAfter(list, "", PAGE); ids.length > 0; ids = idsAfter(list, ids.at(-1) ?? "", PAGE)) {
      const missing = await lacking(list, ids);
      if (list === "pos_completed_orders")
        records.push(...(await lostEdits(database, lacking, { ids, missing, backedUp, counterId })));
      for (const record of database.rows(list, missing)) {
        if (isOfCounter(record, counterId)) {
          const { paisa, day } = moved(list, record);
          // A purchase that was corrected has several rows.
          for (const name of toldAs(list, record))
            drawer.set(name, { paisa: paisa + (drawer.get(name)?.paisa ?? 0), day });
        }
        if (BESIDE_OWN.some((key) => key === list)) {
          // Those of the time before this PC was a counter are its own. Where it has joined with the records of this very
          // shop, they are the shop's: entered again, a payment would count twice in the drawer.
          if (!("counterId" in record) && !isJoining) continue;
          leaving.push({ key: list, id: String(record.id), data: null });
        }
        const { documentId: purchase, ...row } = record as CashEntry;
        const isOfPurchase = purchase !== undefined && has("pos_purchases", purchase);
        const told = lostRecordOf(list, isOfPurchase ? (row as typeof record) : record, nameOf);
        if (told && isOfPurchase) ofPurchases.push({ purchase, told });
        else if (told) records.push(told);
      }
    }
  }
  const ofList = (list: LostRecord["list"]) => records.filter((record) => record.list === list).map(({ id }) => id);
  // Where the shop has the purchase itself, they tell that it was changed, cancelled or returned here.
  const purchases = new Set(ofList("pos_purchases"));
  records.push(...ofPurchases.filter(({ purchase }) => !purchases.has(purchase)).map(({ told }) => told));
  const returned = new Set(database.rows("pos_returns", ofList("pos_returns")).map((each) => each.originalOrderId));
  const bills = database
    .rows("pos_completed_orders", ofList("pos_completed_orders"))
    .filter((bill) => canSendAgain(bill, returned.has(bill.id)))
    .sort((one, other) => one.time.localeCompare(other.time));
  // These come in by themselves, with what the shop takes for paid until their returns are entered again.
  const waiting = notSent().flatMap(({ item }) => (item.kind === "sale" ? [item.order] : []));
  for (const bill of [...bills, ...waiting]) {
    const name = lostName({ list: "pos_returns", id: bill.exchange?.returnId ?? "" });
    const back = drawer.get(name);
    if (back) drawer.set(name, { ...back, paisa: back.paisa - wholePaisa(paidByReturn(bill)) });
  }

  const closes = JSON.parse(database.get("pos_day_closes") ?? "[]") as DayCloseRecord[];
  const lostCloses = new Set(
    await lacking(
      "pos_day_closes",
      closes.map(({ id }) => id),
    ),
  );
  const open = pending().filter(({ outcome }) => !outcome);
  const sent = new Set(bills.map(({ id }) => id));
  return {
    records: records.map(({ goods, ...record }) => {
      const found = drawer.get(lostName(record));
      // What comes back by itself can be years of bills, and nobody enters them again.
      const isSent = record.list === "pos_completed_orders" && sent.has(record.id);
      return { ...record, ...(goods && !isSent && { goods }), ...(found?.paisa && { drawer: found }) };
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

interface Compared {
  /** They follow each other. */
  ids: readonly string[];
  /** Those that the server lacks. */
  missing: readonly string[];
  /** When the server's shop was as it was here then. */
  backedUp: string | undefined;
  /** Whose drawer lies here. */
  counterId: string | null;
}

/** The last edits of bills that the server has as they were before. */
async function lostEdits(
  database: Database,
  lacking: Lacking,
  { ids: compared, missing, backedUp, counterId }: Compared,
): Promise<LostRecord[]> {
  const { editedBills } = database.queries.counterWork;
  const edited = editedBills(compared[0] ?? "", compared.at(-1) ?? "", backedUp).filter(
    ({ id }) => !missing.includes(id),
  );
  const requests = edited.map(({ request }) => request);
  const lost = new Set(await lacking(REQUESTS, requests));
  const ids = edited.filter(({ request }) => lost.has(request)).map(({ id }) => id);
  const bills = database.rows("pos_completed_orders", ids);
  const earlier = new Set(
    await lacking(
      REQUESTS,
      bills.flatMap(editsOf).flatMap(({ request = [] }) => request),
    ),
  );
  return bills.map((bill) => {
    const first = editsOf(bill).find(({ request, time }) =>
      request === undefined ? time > (backedUp ?? "") : earlier.has(request),
    );
    const told = lostEditOf(bill);
    if (!first?.before || !isOfCounter(bill, counterId)) return told;
    const paisa = leftInDrawer({ sales: [bill] }) - leftInDrawer({ sales: [first.before] });
    return paisa === 0 ? told : { ...told, drawer: { paisa, day: recordDay(bill) } };
  });
}

/** The edits of a bill, the oldest first, each with the request by which a shop server has made it. */
const editsOf = (bill: SaleOrder) =>
  (bill.billEdits ?? []).map(({ before, time }, place, edits) => {
    const after = edits[place + 1]?.before ?? bill;
    return { before, time, request: after.serverBillEditRequestId };
  });

type MoneyList = (typeof MONEY_LISTS)[number];
type MoneyRecord = StoredLists[MoneyList];

/** Cash that was paid for something else is told of with that: the payment has the same id, the purchase is its document. */
function toldAs(list: MoneyList, record: MoneyRecord): string[] {
  const { id, documentId } = record as CashEntry;
  const own = lostName({ list, id: String(id) });
  if (list !== "pos_cash_txns" || !documentId) return [own];
  return [
    own,
    lostName({ list: "pos_ledger_txns", id: String(id) }),
    lostName({ list: "pos_purchases", id: documentId }),
  ];
}

function moved(list: MoneyList, record: MoneyRecord): NonNullable<LostRecord["drawer"]> {
  const kind = DRAWER_LISTS[list];
  // An exchange credit can be paid back on a later day.
  const day = (record as SaleReturn).exchangeSettledDate || recordDay(record as CashEntry);
  return { paisa: kind ? leftInDrawer({ [kind]: [record] }) : 0, day };
}

const DRAWER_LISTS: { [List in MoneyList]?: keyof DayRecords } = {
  pos_completed_orders: "sales",
  pos_returns: "returns",
  pos_cash_txns: "cash",
  pos_expenses: "expenses",
};

/** What the server PC knows of the shop's people, without what the server adds to it. */
async function lostStaff(database: Database, lacking: Lacking): Promise<StaffRecord[]> {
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

function sharedStaff(database: Database, list: StaffRecord["list"]): (Identified & OfficeMirror)[] {
  const staff = JSON.parse(database.get(list) ?? "[]") as (Identified & OfficeMirror)[];
  // Those of the time before this PC was a counter are its own, as above.
  return isAllOwn({ database }) ? staff : staff.filter((record) => record.serverOfficeRevision !== undefined);
}

/**
 * What a PC that was the server still has of the shop's people: no counter may see it. An older server takes nothing of it
 * from a counter, so what may be the last copy stays.
 */
export async function staffInShop(database: Database, link: ServerLink): Promise<Leaving[]> {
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
