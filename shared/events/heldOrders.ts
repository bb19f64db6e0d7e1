import type { HeldOrder } from "../records/heldOrder";
import type { SaleOrder } from "../records/sale";
import { Refusal } from "../refusal";
import { stableEditJson } from "../stableJson";
import { shopEvent } from "./event";
import { sell } from "./sale";

const LIST = { held: "pos_held_orders" } as const;

/** The held orders, also those that lie in a cart meanwhile. What has ended stays in the list until the next change, by which a second try knows it. */
export const onHold = (list: readonly HeldOrder[]): HeldOrder[] =>
  list.filter(({ takenBy, sentWith }) => !takenBy && !sentWith);

/** The list with this order in it, in its place or as the last one. */
function withOrder(held: readonly HeldOrder[], order: HeldOrder) {
  const others = held.filter(({ id, takenBy }) => id === order.id || !takenBy);
  const isNew = others.every(({ id }) => id !== order.id);
  return { pos_held_orders: isNew ? [...others, order] : others.map((each) => (each.id === order.id ? order : each)) };
}

/** A sale that is on hold as well, or was on its way there. */
export interface SaleFromHold {
  id: string;
  /** The window that has it in its cart. */
  lastIn: string;
  /** It has come from the list; else it may never have got there. */
  isBorrowed: boolean;
}

/** Whether the order is still this window's to decide upon: it hasn't ended, and no other window has had it since. */
export function isStillLent(held: readonly HeldOrder[], { id, lastIn, isBorrowed }: SaleFromHold): boolean {
  const order = held.find((each) => each.id === id);
  return order ? !order.takenBy && order.lastIn === lastIn : !isBorrowed;
}

const LENT_TO_OTHERS = "This order was taken up again, sold or cancelled elsewhere meanwhile. Clear the sale.";

/** A sale, and how it goes on hold. */
export interface Holding {
  bill: Omit<HeldOrder, "label" | "lastIn">;
  from: SaleFromHold;
}

/**
 * Puts a sale on hold. Under the id of one that is there already it takes its place. Answers whether it is there: what was
 * sold meanwhile, or may have been, is not held again.
 */
export const holdOrder = shopEvent({
  asks: (_holding: Holding) => LIST,

  plan({ bill, from }, { held = [] }) {
    const known = held.find(({ id }) => id === bill.id);
    if (!isStillLent(held, from) || known?.sentWith) return { answer: false };
    const order = orderOf({ bill, from }, held);
    if (known && stableEditJson(known) === stableEditJson(order)) return { answer: true };
    return { sets: withOrder(held, order), answer: true };
  },
});

function orderOf({ bill, from: { lastIn } }: Holding, held: readonly HeldOrder[]): HeldOrder {
  const label = held.find(({ id }) => id === bill.id)?.label ?? `Order ${onHold(held).length + 1}`;
  return { ...bill, lastIn, label };
}

const STILL_COPIED =
  "The shop's goods and customers are being copied to this PC anew. What is on hold can be taken up again once they are here.";

/**
 * While the shop is copied anew, what was held before has to wait for it. What was on the screen since may be there again,
 * where it is looked at with the rest of the sale.
 */
export const mayTakeUp = (bill: Pick<HeldOrder, "goodsOf">, goodsHere: string | null | undefined): boolean =>
  goodsHere !== "" || bill.goodsOf === "";

type Named = Pick<HeldOrder, "id" | "label">;

function heldOrder(held: readonly HeldOrder[], { id, label }: Named): HeldOrder {
  const order = onHold(held).find((each) => each.id === id);
  if (!order) throw new Refusal(`${label} is no longer held.`);
  return order;
}

/** Lends an order to the cart of a window. It stays in the list until it is sold or cancelled. Answers it as it is stored. */
export const borrowHeldOrder = shopEvent({
  asks: (_borrowing: Named & { lastIn: string }) => ({ ...LIST, goodsOf: "mc_goods_of" }) as const,

  plan({ lastIn, ...named }, { held = [], goodsOf }) {
    const { leftBy, ...order } = heldOrder(held, named);
    if (!mayTakeUp(order, goodsOf)) throw new Refusal(STILL_COPIED);
    if (order.lastIn === lastIn && !leftBy) return { answer: order };
    // Whoever has left it gets it back by itself once: given back, it would come into the next customer's cart.
    const lent: HeldOrder = { ...order, lastIn };
    return { sets: withOrder(held, lent), answer: lent };
  },
});

const CANCELLED = "cancelled";

/** Nobody wants the order any more. */
export const cancelHeldOrder = shopEvent({
  asks: (_order: Named) => LIST,

  plan(named, { held = [] }) {
    if (held.some(({ id, takenBy }) => id === named.id && takenBy === CANCELLED)) return { answer: undefined };
    const order = heldOrder(held, named);
    return { sets: withOrder(held, { ...order, takenBy: CANCELLED }), answer: undefined };
  },
});

interface HeldSale {
  order: SaleOrder;
  from: SaleFromHold;
}

/** Sells what is on hold: the bill is saved and the order ends in one write. */
export const sellHeldOrder = shopEvent({
  asks: ({ order }: HeldSale) => ({ ...sell.asks({ order }), ...LIST }),

  plan({ order, from }, { held = [], ...stored }, now) {
    const { sets, ...sold } = sell.plan({ order }, stored, now);
    const known = held.find(({ id }) => id === from.id);
    if (known?.takenBy === order.id) return { ...sold, sets };
    if (!isStillLent(held, from)) throw new Refusal(LENT_TO_OTHERS);
    return { ...sold, sets: { ...sets, ...(known && withOrder(held, { ...known, takenBy: order.id })) } };
  },
});

interface SentBill {
  /** As the sale is on hold. Who recovers the bill knows its number alone. */
  id?: string;
  /** The bill's number. */
  sentWith: string;
}

/**
 * A sale on credit goes to the shop server. It goes on hold with it, but stands in no list until it is known what became of
 * the bill: so it is neither sold a second time nor lost.
 */
export const holdSentBill = shopEvent({
  asks: (_sale: Holding & Required<Pick<SentBill, "sentWith">>) => LIST,

  plan({ sentWith, ...holding }, { held = [] }) {
    if (!isStillLent(held, holding.from)) throw new Refusal(LENT_TO_OTHERS);
    const known = held.find(({ id }) => id === holding.bill.id);
    if (known?.sentWith === sentWith) return { answer: undefined };
    // What an earlier try has left there was never on hold.
    const before = known?.sentWith ? known.before : known;
    return {
      sets: withOrder(held, { ...orderOf(holding, held), sentWith, ...(before && { before }) }),
      answer: undefined,
    };
  },
});

const findSent = (held: readonly HeldOrder[], { id, sentWith }: SentBill) =>
  held.find((each) => each.sentWith === sentWith && !each.takenBy && (id === undefined || each.id === id));

/** The shop server has refused the bill at once. The sale is still on the screen; on hold is what was there before. */
export const takeSentBillBack = shopEvent({
  asks: (_sent: SentBill) => LIST,

  plan(sent, { held = [] }) {
    const order = findSent(held, sent);
    if (!order) return { answer: undefined };
    const sets = order.before
      ? withOrder(held, order.before)
      : { pos_held_orders: held.filter((each) => each !== order) };
    return { sets, answer: undefined };
  },
});

/** The shop server has answered that the bill is saved: the order has ended, whoever has it by now. */
export const endSentBill = shopEvent({
  asks: (_sent: SentBill) => LIST,

  plan(sent, { held = [] }) {
    const order = findSent(held, sent) ?? held.find(({ id }) => id === sent.id);
    if (!order || order.takenBy) return { answer: undefined };
    return { sets: withOrder(held, ended(order, sent.sentWith)), answer: undefined };
  },
});

const ended = ({ sentWith: _, before: _before, ...order }: HeldOrder, takenBy: string): HeldOrder => ({
  ...order,
  takenBy,
});

interface OpenBill extends SentBill {
  /** Whoever has sold it serves the next customer already: later on, it would come into somebody else's cart. */
  staysOnHold?: boolean;
}

/**
 * No answer can come any more: whether the bill was saved is told by those of this PC. Answers so; else the sale is on hold.
 * Nothing where it was settled before.
 */
export const settleSentBill = shopEvent({
  asks: ({ sentWith }: OpenBill) =>
    ({ ...LIST, bill: ["pos_completed_orders", sentWith], returns: { of: "pos_returns", bill: sentWith } }) as const,

  plan({ staysOnHold, ...sent }, { held = [], bill, returns = [] }) {
    // A sale that was given up can have been saved all the same. The shop server has cancelled it then.
    const request = bill?.serverCreditRequestId;
    const isWithdrawn = request !== undefined && returns.some((record) => record.serverReturnRequestId === request);
    const isSold = bill !== undefined && !isWithdrawn;
    const order = findSent(held, sent);
    if (!order) return { answer: undefined };
    const { sentWith: _, before: _before, leftBy, ...waiting } = order;
    const onHoldAgain = { ...waiting, ...(leftBy && !staysOnHold && { leftBy }) };
    return { sets: withOrder(held, isSold ? ended(order, sent.sentWith) : onHoldAgain), answer: isSold };
  },
});
