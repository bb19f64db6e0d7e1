import { localDay } from "../day/businessDay";
import type { RateChange, RateOrder } from "../records/rateOrder";
import { shopEvent } from "./event";
import { forBatchesOfToday, type RatedCatalogue, ratesToChange } from "./rateOrderChanges";

/** So many changes are kept; the oldest go. */
const KEPT_CHANGES = 2_000;

const withChanges = (history: readonly RateChange[], changes: readonly RateChange[]) =>
  [...changes, ...history].slice(0, KEPT_CHANGES);

/** Keeps new rates until their day. */
export const scheduleRates = shopEvent({
  asks: (_order: RateOrder) => ({ schedule: "pos_price_schedule" }),

  plan(order, { schedule = [] }) {
    if (schedule.some(({ id }) => id === order.id)) return { answer: undefined };
    return { sets: { pos_price_schedule: [...schedule, order] }, answer: undefined };
  },
});

/** Takes an order off the schedule, because it is called off or because all of it is done. */
export const endRateOrder = shopEvent({
  asks: (_order: Pick<RateOrder, "id">) => ({ schedule: "pos_price_schedule" }),

  plan({ id }, { schedule = [] }) {
    if (schedule.every((order) => order.id !== id)) return { answer: undefined };
    return { sets: { pos_price_schedule: schedule.filter((order) => order.id !== id) }, answer: undefined };
  },
});

interface Rates {
  order: RateOrder;
  /** It has waited for its day: one that was called off meanwhile changes nothing. */
  isScheduled: boolean;
}

/**
 * Changes the prices of an order, together with the history that tells of each, and takes it off the schedule: all of it
 * or nothing. Answers what it has changed.
 */
export const applyRates = shopEvent({
  asks: (_rates: Rates) => ({
    products: "pos_products",
    variants: "pos_variants",
    history: "pos_price_history",
    schedule: "pos_price_schedule",
  }),

  plan({ order, isScheduled }, stored, now) {
    const { history = [], schedule = [] } = stored;
    const done = history.filter(({ at }) => at === order.at);
    const isWaiting = schedule.some(({ id }) => id === order.id);
    if (isScheduled ? !isWaiting : done.length > 0) return { answer: done };

    const { changes, answer } = changedGoods(isScheduled ? forBatchesOfToday(order, stored) : order, stored, now);
    return {
      changes,
      sets: {
        ...(answer.length > 0 && { pos_price_history: withChanges(history, answer) }),
        ...(isWaiting && { pos_price_schedule: schedule.filter(({ id }) => id !== order.id) }),
      },
      answer,
    };
  },
});

/** The goods with their new prices; the answer tells of each. */
function changedGoods(order: RateOrder, stored: RatedCatalogue, now: Date) {
  const rates = ratesToChange(order, stored, localDay(now));
  const updatedAt = now.toISOString();
  const variants = rates.flatMap((product) => product.variants).map((variant) => ({ ...variant, updatedAt }));
  const products = rates
    .filter((product) => product.changes.some(({ kind }) => kind === "notified"))
    .map(({ product }) => ({ ...product, updatedAt }));
  return {
    changes: {
      ...(variants.length > 0 && { pos_variants: { upsert: variants } }),
      ...(products.length > 0 && { pos_products: { upsert: products } }),
    },
    answer: rates.flatMap((product) => product.changes),
  };
}

interface PlannedRates {
  order: RateOrder;
  /** What of it was changed before. */
  done: readonly RateChange[];
}

/** Changes planned prices at the shop server. The PC on which they were planned keeps the schedule and the history. */
export const applyPlannedRates = shopEvent({
  asks: (_planned: PlannedRates) => ({ products: "pos_products", variants: "pos_variants" }),

  plan({ order, done }, stored, now) {
    return changedGoods(forBatchesOfToday(order, stored), { ...stored, history: done }, now);
  },
});

/** Keeps the history of prices that the shop server has changed. */
export const noteRateChanges = shopEvent({
  asks: (_changes: readonly RateChange[]) => ({ history: "pos_price_history" }),

  plan(changes, { history = [] }) {
    const known = new Set(history.map(({ id }) => id));
    const added = changes.filter(({ id }) => !known.has(id));
    return { ...(added.length > 0 && { sets: { pos_price_history: withChanges(history, added) } }), answer: undefined };
  },
});
