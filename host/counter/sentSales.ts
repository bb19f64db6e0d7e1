import type { RowChangeAnswer } from "../../shared/bridge/storeChannel";
import type { SaleOrder } from "../../shared/records/sale";
import type { SaleReturn } from "../../shared/records/saleReturn";
import { Refusal } from "../../shared/refusal";
import type { Done, DoneAnswer } from "../../shared/shopServer/operations";
import type { HostContext } from "../context";
import type { Waiting } from "../database/queries/counterWork";
import { areGoodsHere } from "./openWork";
import type { ServerLink } from "./serverLink";

const MOST_AT_ONCE = 50;

/**
 * What a written patch has done that the server has to learn: new sales, and exchange credits that were paid back. Each goes
 * as it is stored, for so the screens know it. To be queued in the transaction of the patch.
 */
export function queueDone({ database, session }: HostContext, written: Record<string, RowChangeAnswer>): void {
  const { queue } = database.queries.counterWork;
  // Until the shop is copied, a screen names the articles by the numbers that they had before.
  const age = areGoodsHere(database) ? {} : { outlived: "waiting" as const };
  const { inserted = [] } = written.pos_completed_orders ?? {};
  for (const order of recordsOf<SaleOrder>(written.pos_completed_orders)) {
    if (inserted.includes(String(order.id))) queue(order.id, { kind: "sale", order, ...age });
  }
  for (const settled of recordsOf<SaleReturn>(written.pos_returns)) {
    const { id, originalOrderId, exchangeSettled, exchangeSettledAt: at, exchangeSettledDate: businessDate } = settled;
    if (exchangeSettled !== "cash-refund" || !at || !businessDate) continue;
    const cashier = session.user?.name;
    queue(id, { kind: "paidBack", returnId: id, orderId: originalOrderId, at, businessDate, cashier });
  }
}

const recordsOf = <Record>(written: RowChangeAnswer | undefined): Record[] =>
  (written?.rows ?? []).map((text) => JSON.parse(text) as Record);

/**
 * Hands everything over that was done here, in its order. What the server refuses waits for a person. Answers the business
 * days of those, by their ids.
 */
export async function sendDone({ database }: HostContext, link: ServerLink): Promise<Map<string, string>> {
  const days = new Map<string, string>();
  const { waiting, taken, refuse } = database.queries.counterWork;
  for (let next = waiting(MOST_AT_ONCE); next.length > 0; next = waiting(MOST_AT_ONCE)) {
    const results = await send(link, next);
    if (results.length < next.length) throw new Error("The shop server did not say what became of every sale.");
    database.transaction(() => {
      for (const { id, ok, error = "The shop server has refused this sale.", code, day } of results) {
        if (ok) taken(id);
        else refuse(id, error, code);
        if (!ok && day) days.set(id, day);
      }
    });
  }
  return days;
}

async function send(link: ServerLink, items: readonly Waiting[]): Promise<DoneAnswer[]> {
  const ask = (sent: Done[]) => link.ask("done", { items: sent as never });
  try {
    return (await ask(items.map(({ item }) => item))).results;
  } catch (error) {
    if (!(error instanceof Refusal) || error.code !== "UNREADABLE") throw error;
    const [first] = items;
    if (items.length === 1 && first) return [{ id: first.id, ok: false, error: error.message, code: error.code }];
    // One of them keeps the others from being taken.
    const results: DoneAnswer[] = [];
    for (const item of items) results.push(...(await send(link, [item])));
    return results;
  }
}
