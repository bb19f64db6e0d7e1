import type { SaleOrder } from "../../shared/records/sale";
import { Refusal } from "../../shared/refusal";
import { billSchema } from "../../shared/shopServer/commandSchema";
import type { ServerRefusal } from "../../shared/shopServer/operations";
import type { HostContext } from "../context";
import type { ServerLink } from "./serverLink";

type Database = HostContext["database"];

export const NUMBER_TAKEN = "REQUEST_CONFLICT" satisfies ServerRefusal;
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
      return missing.length === 0 && (await whyOtherBill(link, oldest)) === undefined;
    }
    if (ids.length < LOT) return false;
  }
}

/**
 * The bills of this PC whose numbers other bills have in the shop. Until the two have parted, their bills are the same: so
 * those that differ are the newest.
 */
export async function billsWithTakenNumbers(database: Database, link: ServerLink) {
  const taken: { order: SaleOrder; error: string }[] = [];
  for (let first = 0; ; first += LOT) {
    const ids = database.queries.counterWork.newestBills(LOT, first);
    const { ids: missing } = await link.ask("lacking", { list: "pos_completed_orders", ids });
    const there = database.rows(
      "pos_completed_orders",
      ids.filter((id) => !missing.includes(id)),
    );
    const before = taken.length;
    for (const order of there) {
      const error = order.mirrored ? undefined : await whyOtherBill(link, order);
      if (error) taken.push({ order, error });
    }
    if (ids.length < LOT || (there.length > 0 && taken.length === before)) return taken;
  }
}

/** A bill that the server has already is only compared with the one that is sent. */
async function whyOtherBill(link: ServerLink, order: SaleOrder): Promise<string | undefined> {
  try {
    const { results } = await link.ask("done", { items: [{ kind: "sale", order } as never] });
    return results.find(({ code }) => code === NUMBER_TAKEN)?.error;
  } catch (error) {
    // One of an old program, which no counter can have sent.
    if (error instanceof Refusal && error.code === ("UNREADABLE" satisfies ServerRefusal)) return undefined;
    throw error;
  }
}
