/*
 * Plays whole weeks of sales and closes at a counter and checks that every close finds exactly the
 * cash it expects. The weeks come from shared test data, which gives for each moment the server's
 * time and, in the first test, what the counter's clock shows. A drawer made by `openDrawer` plays
 * the counter: it dates bills and works out totals from records that it reads back from the
 * server, as a real counter does from its copies. The server is shared, so each drawer has a
 * counter name and weeks of its own.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { calendarBusinessDay, daysBetween } from "../../../shared/day/businessDay";
import { businessDays } from "../../../shared/day/businessDays";
import { lastRecordedDay } from "../../../shared/day/closing";
import { openPeriod, periodTotals } from "../../../shared/day/openPeriod";
import { withTimes } from "../../../shared/day/recordTime";
import type { DayCloseRecord } from "../../../shared/records/dayClose";
import type { SaleOrder } from "../../../shared/records/sale";
import type { SentCommand } from "../../../shared/shopServer/commandSchema";
import { daysOf, momentsOf, SHOPS, WEEKS, type Weeks } from "../../../shared/testing/drawerWeeks";
import { openTestServer, type TestServer } from "../testServer";

const DAY = 86_400_000;

let server: TestServer;
/**
 * Counts on across all tests and makes the counter names, bill ids and starting dates of the
 * drawers differ.
 */
let weeksBefore = 0;

beforeAll(async () => {
  server = await openTestServer();
  await server.fill({
    pos_cashier_perms: { canCompleteSale: true },
    pos_cashier_sidebar: { "POS Sales": true, "Day Close": true },
    pos_cashier_features: { "Day Close:create": true },
  });
});
afterAll(() => server?.close());

/** The days and bills of a counter, as it has copied them. */
async function copied(counter: string) {
  const list = async <Kept>(key: string) => {
    // Filtering by counter keeps the drawers of other tests out. Newest first matters: the caller
    // takes the first row as the open day.
    const rows = await server.store.query<{ data: string }>(
      "SELECT data FROM records WHERE list = $1 AND counter = $2 ORDER BY revision DESC",
      [key, counter],
    );
    return rows.map(({ data }) => JSON.parse(data) as Kept);
  };
  const [openDay] = await list<string>("pos_business_day");
  return {
    openDay,
    closes: await list<DayCloseRecord>("pos_day_closes"),
    sales: await list<SaleOrder>("pos_completed_orders"),
  };
}

const COUNTERS: readonly (Weeks & { updatedOn?: number })[] = [
  ...WEEKS,
  // It asks by the dates until then, and the first close after it has nothing to take off.
  ...WEEKS.slice(1, 3).map((weeks) => ({
    ...weeks,
    name: `${weeks.name}, by a counter that is updated`,
    updatedOn: 4,
  })),
];

/** A counter with its drawer, from 9 o'clock of a day on. */
async function openDrawer() {
  weeksBefore += 3;
  // The first drawer starts 21 days after 3 March 2025, on 24 March, and the next one 21 days
  // later. Reckoning from noon keeps a shift of the clock by an hour from changing the date.
  const first = calendarBusinessDay(Date.parse("2025-03-03T12:00:00") + weeksBefore * 7 * DAY);
  server.time.now = Date.parse(`${first}T00:00:00`);
  const name = `Counter ${weeksBefore}`;
  const till = await server.pair(name);
  let [inDrawer, bills] = [0, 0];
  return {
    first,
    copied: () => copied(name),
    /** `shown` is what the counter's clock shows. Answers the date of the bill. */
    async sell(amount: number, shown: number): Promise<string> {
      inDrawer += amount;
      bills += 1;
      // The date is worked out from the copied days and the counter's own clock, so a wrong clock
      // shows in the bill just as it would at a till.
      const { today: businessDate } = businessDays(await copied(name), shown);
      const sums = { subtotal: amount, discount: 0, tax: 0, total: amount };
      const items = [{ cartId: "1-", productId: null, name: "Tea", sku: "T", quantity: 1, price: amount }];
      const id = `INV-${weeksBefore}-${bills}`;
      const time = new Date(shown).toISOString();
      const bill = { ...sums, id, items, cashier: "", time, businessDate, checkoutFingerprint: id };
      const order = { ...bill, paymentMethod: "Cash", status: "completed" as const };
      await till.ask("done", { items: [{ kind: "sale", order }] });
      return businessDate;
    },
    /** Answers what the drawer holds too much. */
    async close(shown: number, isOlder = false) {
      const { sales, ...days } = await copied(name);
      const { open, today } = businessDays(days, shown);
      // `isOlder` makes the period go by dates. The action below then lacks `takesOffCounted`,
      // from which the server concludes the same; if the two disagreed, the totals could differ
      // and the close be refused.
      const period = openPeriod({ open, today }, days.closes, isOlder);
      const records = { sales: withTimes(sales), returns: [], cash: [], expenses: [] };
      const totals = periodTotals(period, 0, records);
      const asked = { kind: "dayClose", date: lastRecordedDay(period, records), opening: 0, counted: inDrawer, totals };
      const closedAt = new Date(shown).toISOString();
      const action = { ...asked, ...(!isOlder && { takesOffCounted: true }), closedAt };
      const command = { to: "customer", request: { op: "submit", action } } as SentCommand;
      // The action already holds the count. Emptying the drawer here makes the next close count
      // only what is sold after this one.
      inDrawer = 0;
      return (await till.send(command)).dayClose?.difference;
    },
  };
}

test.each(COUNTERS)("at a counter, too, each rupee lies in one close: $name", async (weeks) => {
  const drawer = await openDrawer();
  // With `updatedOn` 4 this is three days after the start; closes before it go the older way.
  // Without the field nothing is added to the start.
  const olderUntil = Date.parse(drawer.first) + ((weeks.updatedOn ?? 1) - 1) * DAY;
  for (const { name, what, now, shown } of momentsOf(weeks, drawer.first)) {
    server.time.now = now;
    // A bill counted twice would make the difference negative and one left out would make it
    // positive, so 0 at each close means each was counted once.
    if (what === "close") expect(await drawer.close(shown, now < olderUntil), name).toBe(0);
    else await drawer.sell(what, shown);
  }
  const { openDay = "" } = await drawer.copied();
  // Its dates are the server's, whatever its own clock shows.
  if (!weeks.updatedOn) expect(daysBetween(calendarBusinessDay(server.time.now), openDay)).toBeLessThanOrEqual(1);
});

test.each(SHOPS)("and each day's first bill has that day's date: $name", async (shop) => {
  const drawer = await openDrawer();
  // Here the counter's clock agrees with the server's: `now` is passed as the time shown.
  for (const { name, what, now, isOfItsDay } of daysOf(shop, drawer.first)) {
    server.time.now = now;
    if (what === "close") expect(await drawer.close(now), name).toBe(0);
    else {
      const date = await drawer.sell(what, now);
      // Only bills marked as belonging to their own day are held to the calendar; others may still
      // fall under the day that is open.
      if (isOfItsDay) expect(date, name).toBe(calendarBusinessDay(now));
    }
  }
});
