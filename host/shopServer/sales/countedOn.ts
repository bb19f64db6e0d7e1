import { BUSINESS_DAY } from "../../../shared/day/businessDays";
import { countingDay } from "../../../shared/day/countingDay";
import { shopEvent } from "../../../shared/events/event";
import type { ShopTurn } from "../commands/shopTurn";

const daysOfCounter = shopEvent({
  asks: (_request: undefined) => ({ openDay: BUSINESS_DAY.openDay, closes: BUSINESS_DAY.closes }),
  // A counter has an open day from its first hour on; without one, no day was closed.
  plan: (_request, { openDay = "", closes = [] }) => ({ answer: { open: openDay, closes } }),
});

/**
 * The day on which the shop counts what the calling counter has done by itself on `day`. `id` is the number
 * of the sale, or of the return that was paid back.
 */
export async function countedOn(shop: ShopTurn, day: string, id: string): Promise<string> {
  return countingDay(day, await shop.perform(daysOfCounter, undefined), id);
}
