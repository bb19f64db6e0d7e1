import type { ShopAnswer } from "../../../shared/bridge/shopCommands";
import { BUSINESS_DAY, businessDays } from "../../../shared/day/businessDays";
import { periodClosingDate } from "../../../shared/day/closing";
import { firstDayOf, openPeriod, periodTotals, withRefused } from "../../../shared/day/openPeriod";
import { closeBusinessDay } from "../../../shared/events/closeBusinessDay";
import { shopEvent } from "../../../shared/events/event";
import { money } from "../../../shared/money/money";
import type { DayCloseTotals } from "../../../shared/records/dayClose";
import { Refusal } from "../../../shared/refusal";
import { EVERY_TENDER } from "../../../shared/sale/tenders";
import type { SentCommand } from "../../../shared/shopServer/commandSchema";
import type { Narrowed } from "../database/storeTurn";
import type { ShopTurn } from "./shopTurn";

type ClosedDay = Extract<
  Extract<SentCommand, { to: "customer" }>["request"]["action"],
  { kind: "dayClose"; closedAt: string }
>;

/** What a counter and the server must agree on. Old expenses of a single PC count on the counter's screen alone. */
const SALES_AND_REFUNDS: readonly (keyof DayCloseTotals)[] = [
  ...EVERY_TENDER.map((tender) => `${tender}Sales` as const),
  "refunds",
];

/** What no close of the counter that asks has counted. */
const uncounted = shopEvent({
  asks: (_request: { byDates: boolean }) => BUSINESS_DAY,
  plan: ({ byDates }, stored, now) => ({
    answer: openPeriod(businessDays(stored, now.getTime()), stored.closes, byDates),
  }),
});

/** Closes the day of the counter that asks, with what the server knows of its drawer. */
export async function closeDay(shop: ShopTurn, action: ClosedDay): Promise<ShopAnswer> {
  shop.requireFeature("Day Close", "create");
  const { opening, counted, totals: shown, closedAt, refusedSales = [], refusedReturns = [] } = action;
  const byDates = !action.takesOffCounted;
  const refused = { sales: refusedSales, returns: refusedReturns };
  // The counter's date may be ahead, or the server's clock have lost its own: neither keeps cash from being counted.
  const at = (await shop.wasClockSetBack()) ? new Date(closedAt) : shop.now;
  const period = await shop.perform(uncounted, { byDates }, { at });
  const since: Narrowed = { since: firstDayOf(period), counter: shop.caller.counter };
  const records = {
    ...withRefused(
      await shop.records("pos_completed_orders", since),
      await shop.records("pos_returns", since),
      refused,
    ),
    cash: await shop.records("pos_cash_txns", since),
    expenses: await shop.records("pos_expenses", since),
  };
  const totals = periodTotals(period, opening, records);
  // A counter of an older version sends no sum for a way to pay that it doesn't know, and has taken nothing by it.
  if (SALES_AND_REFUNDS.some((name) => totals[name] !== (shown[name] ?? 0))) {
    throw new Refusal("A sale was completed while closing. Refresh Day Close totals.");
  }
  const isAhead = action.date > period.today;
  const asked = isAhead ? period.today : action.date;
  const close = {
    id: shop.caller.requestId,
    date: byDates ? asked : periodClosingDate(period, records, at.getTime(), Date.parse(closedAt)),
    periodFrom: new Date(period.from).toISOString(),
    totals,
    counted,
    difference: money(counted - totals.expected),
    closedAt,
    user: shop.user,
  };
  return {
    dayClose: await shop.perform(closeBusinessDay, { close, openDate: period.openDate, refused, byDates }, { at }),
  };
}
