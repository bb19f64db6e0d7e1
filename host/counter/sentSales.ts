import { randomUUID } from "node:crypto";
import type { RowChangeAnswer } from "../../shared/bridge/storeChannel";
import type { SaleOrder } from "../../shared/records/sale";
import { PAID_BACK, type SaleReturn } from "../../shared/records/saleReturn";
import { Refusal } from "../../shared/refusal";
import type { Done, DoneAnswer, ServerRefusal } from "../../shared/shopServer/operations";
import type { HostContext } from "../context";
import type { Waiting } from "../database/queries/counterWork";
import { areGoodsHere } from "./openWork";
import type { ServerLink } from "./serverLink";

const MOST_AT_ONCE = 50;

const UNREADABLE = "UNREADABLE" satisfies ServerRefusal;
const FAILED = "FAILED" satisfies ServerRefusal;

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
    const paid = paidBackWith(settled);
    if (paid) queue(paid.returnId, { ...paid, cashier: session.user?.name });
  }
}

/** What the server has to learn of a return whose exchange credit was paid back. */
export function paidBackWith(settled: SaleReturn): Extract<Done, { kind: "paidBack" }> | undefined {
  const { id, originalOrderId, exchangeSettled, exchangeSettledAt: at, exchangeSettledDate: businessDate } = settled;
  if (exchangeSettled !== PAID_BACK || !at || !businessDate) return undefined;
  return { kind: "paidBack", returnId: id, orderId: originalOrderId, at, businessDate };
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
    const { results, fault } = await send(link, next);
    database.transaction(() => {
      for (const { id, ok, error = "The shop server has refused this sale.", code, day } of results) {
        if (ok) taken(id);
        else refuse(id, error, code);
        if (!ok && day) days.set(id, day);
      }
    });
    if (fault) throw fault;
  }
  return days;
}

interface Sent {
  results: DoneAnswer[];
  /** Why nothing is known of the others: they go on waiting. */
  fault?: Refusal;
}

async function send(link: ServerLink, items: readonly Waiting[]): Promise<Sent> {
  try {
    return { results: await ask(link, items) };
  } catch (error) {
    if (!canLieInOne(error)) throw error;
    return sendEach(link, items);
  }
}

/**
 * One of them keeps the others from being taken, so each goes by itself. What the server fails at once more, though it can store
 * something else, waits for a person.
 */
async function sendEach(link: ServerLink, items: readonly Waiting[]): Promise<Sent> {
  const results: DoneAnswer[] = [];
  for (const item of items) {
    let result = await sendOne(link, item);
    if (result.code === FAILED) {
      const fault = await whyNothingIsStored(link);
      if (fault) return { results, fault };
      result = await sendOne(link, item);
    }
    results.push(result);
  }
  return { results };
}

/** A server that can store nothing still answers questions. To take back a change that never was writes a line, and no more. */
async function whyNothingIsStored(link: ServerLink): Promise<Refusal | undefined> {
  try {
    await link.ask("takeBack", { requestId: randomUUID() });
    return undefined;
  } catch (error) {
    if (error instanceof Refusal) return error;
    throw error;
  }
}

async function sendOne(link: ServerLink, item: Waiting): Promise<DoneAnswer> {
  try {
    const [result] = await ask(link, [item]);
    return result as DoneAnswer;
  } catch (error) {
    if (!canLieInOne(error)) throw error;
    return { id: item.id, ok: false, error: error.message, code: error.code };
  }
}

async function ask(link: ServerLink, items: readonly Waiting[]): Promise<DoneAnswer[]> {
  const { results } = await link.ask("done", { items: items.map(({ item }) => item) as never });
  if (results.length < items.length) throw new Error("The shop server did not say what became of every sale.");
  return results;
}

const canLieInOne = (error: unknown): error is Refusal =>
  error instanceof Refusal && (error.code === UNREADABLE || error.code === FAILED);
