import type { HeldOrder } from "../records/heldOrder";
import type { SaleOrder } from "../records/sale";
import { Refusal } from "../refusal";
import { stableEditJson } from "../stableJson";
import { shopEvent } from "./event";
import { sell } from "./sale";

const LIST = { held: "pos_held_orders" } as const;

/** The bills on hold, also those that lie in a cart meanwhile. What has ended stays in the list until the next change, by which a second try knows it. */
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

interface Holding {
  bill: Omit<HeldOrder, "label" | "lastIn">;
  from: SaleFromHold;
}

/**
 * Puts a sale on hold. Under the id of one that is there already it takes its place. Answers whether it is there: what was
 * sold meanwhile, or may have been, is not held again.
 */
export const holdBill = shopEvent({
  asks: (_holding: Holding) => LIST,

  plan({ bill, from }, { held = [] }) {
    const known = held.find(({ id }) => id === bill.id);
    if (!isStillLent(held, from) || known?.sentWith) return { answer: false };
    const order = { ...bill, lastIn: from.lastIn, label: known?.label ?? `Order ${onHold(held).length + 1}` };
    if (known && stableEditJson(known) === stableEditJson(order)) return { answer: true };
    return { sets: withOrder(held, order), answer: true };
  },
});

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
export const borrowHeldBill = shopEvent({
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
export const cancelHeldBill = shopEvent({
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
export const sellHeldBill = shopEvent({
  asks: ({ order }: HeldSale) => ({ ...sell.asks({ order }), ...LIST }),

  plan({ order, from }, { held = [], ...stored }, now) {
    const { sets, ...sold } = sell.plan({ order }, stored, now);
    const known = held.find(({ id }) => id === from.id);
    if (known?.takenBy === order.id) return { ...sold, sets };
    if (!isStillLent(held, from)) throw new Refusal(LENT_TO_OTHERS);
    return { ...sold, sets: { ...sets, ...(known && withOrder(held, { ...known, takenBy: order.id })) } };
  },
});

/** A bill on credit goes to the shop server: from now on the order is nowhere, until it is known what became of that. */
export const sendHeldBill = shopEvent({
  asks: (_sale: HeldSale) => LIST,

  plan({ order, from }, { held = [] }) {
    if (!isStillLent(held, from)) throw new Refusal(LENT_TO_OTHERS);
    const known = held.find(({ id }) => id === from.id);
    if (!known || known.sentWith === order.id) return { answer: undefined };
    return { sets: withOrder(held, { ...known, sentWith: order.id }), answer: undefined };
  },
});

/** It is known what became of a bill that went to the shop server: the order was sold with it, or is on hold again. */
export const settleSentBill = shopEvent({
  asks: ({ sentWith }: Required<Pick<HeldOrder, "id" | "sentWith">>) =>
    ({ ...LIST, sold: ["pos_completed_orders", sentWith] }) as const,

  plan({ id, sentWith }, { held = [], sold }) {
    const sent = held.find((each) => each.id === id && each.sentWith === sentWith);
    if (!sent || sent.takenBy) return { answer: undefined };
    const { sentWith: _, ...order } = sent;
    return { sets: withOrder(held, sold ? { ...order, takenBy: sentWith } : order), answer: undefined };
  },
});
