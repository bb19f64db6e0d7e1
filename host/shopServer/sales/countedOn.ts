import { calendarBusinessDay } from "../../../shared/day/businessDay";
import { BUSINESS_DAY, businessDays } from "../../../shared/day/businessDays";
import { CLOCK_TOLERANCE } from "../../../shared/day/clocks";
import { countingDay } from "../../../shared/day/countingDay";
import { shopEvent } from "../../../shared/events/event";
import type { ShopTurn } from "../commands/shopTurn";

const daysOfCounter = shopEvent({
  asks: (_request: undefined) => ({ openDay: BUSINESS_DAY.openDay, closes: BUSINESS_DAY.closes }),
  // A counter has an open day from its first hour on; without one, no day was closed.
  plan: (_request, { openDay = "", closes = [] }) => ({ answer: { open: openDay, closes } }),
});

/**
 * The latest date that a bill of the counter can have by the server's clock. After a month without a sale the shop's own
 * date stands still; the counter's cashier has been asked then.
 */
const latestDay = shopEvent({
  asks: (_request: undefined) => BUSINESS_DAY,
  plan(_request, stored, now) {
    const { today } = businessDays(stored, now.getTime());
    const calendarDay = calendarBusinessDay(now);
    const isClosedEarly = today > calendarDay;
    return { answer: isClosedEarly ? today : calendarDay };
  },
});

/** Something that the calling counter has done by itself. */
interface Done {
  /** The number of the sale, or of the return that was paid back. */
  id: string;
  /** Its business date, and when it was: both by the clock of the counter. */
  day: string;
  time: number;
}

/** The day on which the shop counts it: never one whose cash is still to come into the drawer. */
export async function countedOn(shop: ShopTurn, done: Done): Promise<string> {
  const day = await dayByClocks(shop, done);
  return countingDay(day, await shop.perform(daysOfCounter, undefined), done.id);
}

/**
 * Its date, but none that only the counter's clock has reached: the cash lies in the drawer when today is closed. Where the
 * server's own clock was set back, the counter's is the right one.
 */
export async function dayByClocks(shop: ShopTurn, { day, time }: Omit<Done, "id">): Promise<string> {
  const now = shop.now.getTime();
  // With another time zone a counter can show tomorrow's date at the right moment.
  const isAhead = time > now + CLOCK_TOLERANCE || day > calendarBusinessDay(time + CLOCK_TOLERANCE);
  if (!isAhead || (await shop.wasClockSetBack())) return day;
  const latest = await shop.perform(latestDay, undefined, { at: new Date(Math.min(time, now)) });
  return day > latest ? latest : day;
}
