import { localDay } from "../../../shared/day/businessDay";
import { applyRates, endRateOrder, noteRateChanges } from "../../../shared/events/rateOrder";
import { forBatchesOfToday, ratesToChange } from "../../../shared/events/rateOrderChanges";
import { rateCommand } from "../../../shared/events/rateOrderCommand";
import type { RateChange, RateOrder } from "../../../shared/records/rateOrder";
import { sendProductEdit, withPicture } from "../../core/shopServer/catalogueEdits";
import { performEvent, readAnswers, Unconfirmed } from "../../core/store/performEvent";

interface Place {
  /** The shop server keeps the catalogue. */
  isShared: boolean;
  /** The order comes from the schedule. */
  isScheduled: boolean;
}

/** Changes the prices of an order where the shop keeps its catalogue, and answers what it has changed. */
export async function applyRateOrder(
  order: RateOrder,
  { isShared, isScheduled }: Place,
): Promise<readonly RateChange[]> {
  if (!isShared) return performEvent(applyRates, { order, isScheduled });

  const stored = await readAnswers({
    products: "pos_products",
    variants: "pos_variants",
    suppliers: "pos_suppliers",
    history: "pos_price_history",
  });
  const rates = ratesToChange(isScheduled ? forBatchesOfToday(order, stored) : order, stored, localDay(new Date()));
  // The server takes one product at a time. What is done is noted at once: an order that stops halfway goes on from there.
  for (const product of rates) {
    const edit = await withPicture(rateCommand(product, stored));
    await sendProductEdit(edit).catch((failure: unknown) => {
      // Nobody knows whether it arrived: the same edit again is taken once.
      if (failure instanceof Unconfirmed) return sendProductEdit(edit);
      throw failure;
    });
    await performEvent(noteRateChanges, product.changes);
  }
  if (isScheduled) await performEvent(endRateOrder, order);
  return rates.flatMap(({ changes }) => changes);
}
