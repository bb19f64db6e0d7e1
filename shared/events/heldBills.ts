import type { HeldOrder } from "../records/heldOrder";
import { Refusal } from "../refusal";
import { stableEditJson } from "../stableJson";
import { shopEvent } from "./event";

const LIST = { held: "pos_held_orders" } as const;

/** The bills on hold. One that was taken off the list stays in it until the next change, by which a second try knows it. */
export const onHold = (list: readonly HeldOrder[]): HeldOrder[] => list.filter(({ takenBy }) => !takenBy);

/** Puts a sale on hold. Under the id of one that is there already it takes its place. */
export const holdBill = shopEvent({
  asks: (_bill: Omit<HeldOrder, "label">) => LIST,

  plan(bill, { held = [] }) {
    const list = onHold(held);
    const known = list.find(({ id }) => id === bill.id);
    const labelled = { ...bill, label: known?.label ?? `Order ${list.length + 1}` };
    if (known && stableEditJson(known) === stableEditJson(labelled)) return { answer: undefined };
    const changed = known ? list.map((each) => (each === known ? labelled : each)) : [...list, labelled];
    return { sets: { pos_held_orders: changed }, answer: undefined };
  },
});

interface Taking extends Pick<HeldOrder, "id" | "label"> {
  /** The id of this request: nobody else gets the same bill. */
  takenBy: string;
  isDropped?: boolean;
}

const STILL_COPIED =
  "The shop's goods and customers are being copied to this PC anew. What is on hold can be taken up again once they are here.";

/**
 * While the shop is copied anew, what was held before has to wait for it. What was on the screen since may be there again,
 * where it is looked at with the rest of the sale.
 */
export const mayTakeUp = (bill: Pick<HeldOrder, "goodsOf">, goodsHere: string | null | undefined): boolean =>
  goodsHere !== "" || bill.goodsOf === "";

/** Takes a bill off the list, to sell it or to drop it. */
export const takeHeldBill = shopEvent({
  asks: (_taking: Taking) => ({ ...LIST, goodsOf: "mc_goods_of" }) as const,

  plan({ id, label, takenBy, isDropped }, { held = [], goodsOf }) {
    const bill = held.find((each) => each.id === id);
    if (bill?.takenBy === takenBy) return { answer: undefined };
    if (!bill || bill.takenBy) throw new Refusal(`${label} is no longer held.`);
    if (!isDropped && !mayTakeUp(bill, goodsOf)) throw new Refusal(STILL_COPIED);
    const list = held.map((each) => (each === bill ? { ...bill, takenBy } : each));
    return { sets: { pos_held_orders: list.filter((each) => each.id === id || !each.takenBy) }, answer: undefined };
  },
});
