import type { ShopAnswer } from "../../../shared/bridge/shopCommands";
import { BUSINESS_DAY, businessDays } from "../../../shared/day/businessDays";
import { openPeriodFrom } from "../../../shared/day/dayClose";
import { firstDayOf, periodTotals, withRefused } from "../../../shared/day/openPeriod";
import { closeBusinessDay } from "../../../shared/events/dayClose";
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

/** The open day of the counter that asks, and since when its cash was not counted. */
const openPeriod = shopEvent({
  asks: (_request: undefined) => BUSINESS_DAY,
  plan(_request, stored, now) {
    const { open: openDate, today } = businessDays(stored, now.getTime());
    return { answer: { openDate, today, from: openPeriodFrom(stored.closes ?? [], openDate) } };
  },
});

/** Closes the day of the counter that asks, with what the server knows of its drawer. */
export async function closeDay(shop: ShopTurn, action: ClosedDay): Promise<ShopAnswer> {
  shop.requireFeature("Day Close", "create");
  const { date, opening, counted, totals: shown, closedAt, refusedSales = [], refusedReturns = [] } = action;
  const refused = { sales: refusedSales, returns: refusedReturns };
  // The counter's date may be ahead, or the server's clock have lost its own: neither keeps cash from being counted.
  const at = (await shop.wasClockSetBack()) ? new Date(closedAt) : shop.now;
  const period = await shop.perform(openPeriod, undefined, { at });
  const since: Narrowed = { since: firstDayOf(period), counter: shop.caller.counter };
  const totals = periodTotals(period, opening, {
    ...withRefused(
      await shop.records("pos_completed_orders", since),
      await shop.records("pos_returns", since),
      refused,
    ),
    cash: await shop.records("pos_cash_txns", since),
    expenses: await shop.records("pos_expenses", since),
  });
  // A counter of an older version sends no sum for a way to pay that it doesn't know, and has taken nothing by it.
  if (SALES_AND_REFUNDS.some((name) => totals[name] !== (shown[name] ?? 0))) {
    throw new Refusal("A sale was completed while closing. Refresh Day Close totals.");
  }
  const isAhead = date > period.today;
  const close = {
    id: shop.caller.requestId,
    date: isAhead ? period.today : date,
    periodFrom: new Date(period.from).toISOString(),
    totals,
    counted,
    difference: money(counted - totals.expected),
    closedAt,
    user: shop.user,
  };
  return {
    dayClose: await shop.perform(closeBusinessDay, { close, openDate: period.openDate, refused }, { at }),
  };
}
