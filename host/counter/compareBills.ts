import type { SaleOrder } from "../../shared/records/sale";
import { Refusal } from "../../shared/refusal";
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
      return missing.length === 0 && !(await isOtherBill(link, oldest));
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
    const before = taken.length;
    for (const order of there) {
      // One of an old program may only have been edited since.
      if (!order.mirrored && order.checkoutFingerprint && (await isOtherBill(link, order))) taken.push(order);
    }
    if (ids.length < LOT || (there.length > 0 && taken.length === before)) return taken;
  }
}

/**
 * The rows that give these bills numbers which are free in the shop, such as INV-1500B, and have their returns name those. The
 * customers' papers keep the old ones.
 */
export async function withFreeNumbers(database: Database, link: ServerLink, taken: readonly SaleOrder[]) {
  if (taken.length === 0) return [];
  const rows: FeedRow[] = [];
  const numbers = new Map<string, string>();
  // The newest comes to the head of the list last.
  for (const order of taken.toReversed()) {
    const id = await freeNumber(link, order.id);
    numbers.set(order.id, id);
    rows.push({ key: "pos_completed_orders", id: order.id, data: null });
    const data = JSON.stringify({ ...order, id, numberOnPaper: order.id } satisfies SaleOrder);
    rows.push({ key: "pos_completed_orders", id, data, front: true });
  }
  for (const given of database.rows("pos_returns", database.queries.counterWork.idsSince("pos_returns", ""))) {
    const originalOrderId = numbers.get(given.originalOrderId);
    const data = JSON.stringify({ ...given, originalOrderId });
    if (originalOrderId) rows.push({ key: "pos_returns", id: String(given.id), data });
  }
  return rows;
}

async function freeNumber(link: ServerLink, taken: string, letter = "B"): Promise<string> {
  const { ids } = await link.ask("lacking", { list: "pos_completed_orders", ids: [taken + letter] });
  return ids[0] ?? freeNumber(link, taken, String.fromCharCode(letter.charCodeAt(0) + 1));
}

/** A bill that the server has already is only compared with the one that is sent. */
async function isOtherBill(link: ServerLink, order: SaleOrder): Promise<boolean> {
  try {
    const { results } = await link.ask("done", { items: [{ kind: "sale", order } as never] });
    return results.some(({ code }) => code === NUMBER_TAKEN);
  } catch (error) {
    // One of an old program, which no counter can have sent.
    if (error instanceof Refusal && error.code === ("UNREADABLE" satisfies ServerRefusal)) return false;
    throw error;
  }
}
