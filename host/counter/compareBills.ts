import type { SaleOrder } from "../../shared/records/sale";
import { billSchema } from "../../shared/shopServer/commandSchema";
import type { FeedRow } from "../../shared/shopServer/feed";
import type { ServerRefusal } from "../../shared/shopServer/operations";
import type { HostContext } from "../context";
import type { ServerLink } from "./serverLink";

type Database = HostContext["database"];

const NUMBER_TAKEN = "REQUEST_CONFLICT" satisfies ServerRefusal;
const LOT = 50;

/** Whether the shop has the oldest bill of this PC. One of an old program can't be compared, and proves nothing. */
export async function hasOldestBill(database: Database, link: ServerLink): Promise<boolean> {
  for (let first = 0; ; first += LOT) {
    const ids = database.queries.counterWork.oldestBills(LOT, first);
    const oldest = database
      .rows("pos_completed_orders", ids)
      .find((order) => !order.mirrored && billSchema.safeParse(order).success);
    if (oldest) {
      const { ids: missing } = await link.ask("lacking", { list: "pos_completed_orders", ids: [oldest.id] });
      return missing.length === 0 && (await otherThere(database, link, [oldest])).length === 0;
    }
    if (ids.length < LOT) return false;
  }
}

/**
 * The bills of this PC whose numbers other bills have in the shop. Until the two have parted, their bills are the same: so
 * those that differ are the newest.
 */
export async function billsWithTakenNumbers(database: Database, link: ServerLink): Promise<SaleOrder[]> {
  const taken: SaleOrder[] = [];
  for (let first = 0; ; first += LOT) {
    const ids = database.queries.counterWork.newestBills(LOT, first);
    const { ids: missing } = await link.ask("lacking", { list: "pos_completed_orders", ids });
    const there = database.rows(
      "pos_completed_orders",
      ids.filter((id) => !missing.includes(id)),
    );
    // One of an old program may only have been edited since.
    const signed = there.filter((order) => !order.mirrored && order.checkoutFingerprint);
    const others = await otherThere(database, link, signed);
    taken.push(...others);
    if (ids.length < LOT || (there.length > 0 && others.length === 0)) return taken;
  }
}

/**
 * Gives these bills numbers which are free in the shop, such as INV-1500B, and has their returns name those. The customers'
 * papers keep the old ones.
 */
export async function giveFreeNumbers(
  database: Database,
  link: ServerLink,
  taken: readonly SaleOrder[],
): Promise<void> {
  const rows: FeedRow[] = [];
  const numbers = new Map<string, string>();
  const onPaper = ({ id, numberOnPaper = id }: SaleOrder) => numberOnPaper;
  const free = await freeNumbers(link, taken.map(onPaper));
  // The newest comes to the head of the list last.
  for (const order of taken.toReversed()) {
    const numberOnPaper = onPaper(order);
    const id = free.get(numberOnPaper) as string;
    numbers.set(order.id, id);
    rows.push({ key: "pos_completed_orders", id: order.id, data: null });
    const data = JSON.stringify({ ...order, id, numberOnPaper } satisfies SaleOrder);
    rows.push({ key: "pos_completed_orders", id, data, front: true });
  }
  for (const given of database.rows("pos_returns", database.queries.counterWork.idsSince("pos_returns", ""))) {
    const originalOrderId = numbers.get(given.originalOrderId);
    const data = JSON.stringify({ ...given, originalOrderId });
    if (originalOrderId) rows.push({ key: "pos_returns", id: String(given.id), data });
  }
  database.mirror(rows, (_key, record) => record);
}

/** A free one for each of these. */
async function freeNumbers(link: ServerLink, taken: readonly string[], letter = "B"): Promise<Map<string, string>> {
  const ids = taken.map((number) => number + letter);
  const free = new Set((await link.ask("lacking", { list: "pos_completed_orders", ids })).ids);
  const others = taken.filter((_number, place) => !free.has(ids[place] as string));
  const next = String.fromCharCode(letter.charCodeAt(0) + 1);
  return new Map([
    ...taken.map((number) => [number, number + letter] as const),
    ...(others.length > 0 ? await freeNumbers(link, others, next) : []),
  ]);
}

/** Which of these bills are other ones in the shop. What it has already is only compared with what is sent. */
async function otherThere(database: Database, link: ServerLink, orders: readonly SaleOrder[]): Promise<SaleOrder[]> {
  // No counter can have sent one that the server can't read.
  const sent = orders.filter((order) => billSchema.safeParse(order).success);
  if (sent.length === 0) return [];
  // Also before this PC has taken the shop over.
  const history = database.queries.counterWork.note("state")?.restored ?? "";
  const { results } = await link.ask("done", {
    items: sent.map((order) => ({ kind: "sale", order })) as never,
    history,
  });
  return sent.filter((_order, place) => results[place]?.code === NUMBER_TAKEN);
}
