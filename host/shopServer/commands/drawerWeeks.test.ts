import { afterAll, beforeAll, expect, test } from "vitest";
import { calendarBusinessDay, daysBetween } from "../../../shared/day/businessDay";
import { businessDays } from "../../../shared/day/businessDays";
import { lastRecordedDay } from "../../../shared/day/closing";
import { openPeriod, periodTotals } from "../../../shared/day/openPeriod";
import { withTimes } from "../../../shared/day/recordTime";
import type { DayCloseRecord } from "../../../shared/records/dayClose";
import type { SaleOrder } from "../../../shared/records/sale";
import type { SentCommand } from "../../../shared/shopServer/commandSchema";
import { momentsOf, WEEKS, type Weeks } from "../../../shared/testing/drawerWeeks";
import { openTestServer, type TestServer } from "../testServer";

const DAY = 86_400_000;

let server: TestServer;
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

test.each(COUNTERS)("at a counter, too, each rupee lies in one close: $name", async (weeks) => {
  weeksBefore += 3;
  const first = calendarBusinessDay(Date.parse("2025-03-03T12:00:00") + weeksBefore * 7 * DAY);
  const moments = momentsOf(weeks, first);
  server.time.now = Date.parse(`${first}T09:00:00`);
  const name = `Counter ${weeksBefore}`;
  const till = await server.pair(name);
  let inDrawer = 0;
  for (const [place, { name: moment, what, now, shown }] of moments.entries()) {
    server.time.now = now;
    const { sales, ...days } = await copied(name);
    const { open, today } = businessDays(days, shown);
    const time = new Date(shown).toISOString();
    if (what !== "close") {
      inDrawer += what;
      const sums = { subtotal: what, discount: 0, tax: 0, total: what };
      const items = [{ cartId: "1-", productId: null, name: "Tea", sku: "T", quantity: 1, price: what }];
      const id = `INV-${weeksBefore}-${place}`;
      const bill = { ...sums, id, items, cashier: "", time, businessDate: today, checkoutFingerprint: id };
      const order = { ...bill, paymentMethod: "Cash", status: "completed" as const };
      await till.ask("done", { items: [{ kind: "sale", order }] });
      continue;
    }
    const isOlder = now < Date.parse(first) + ((weeks.updatedOn ?? 1) - 1) * DAY;
    const period = openPeriod({ open, today }, days.closes, isOlder);
    const records = { sales: withTimes(sales), returns: [], cash: [], expenses: [] };
    const totals = periodTotals(period, 0, records);
    const asked = { kind: "dayClose", date: lastRecordedDay(period, records), opening: 0, counted: inDrawer, totals };
    const action = { ...asked, ...(!isOlder && { takesOffCounted: true }), closedAt: time };
    const command = { to: "customer", request: { op: "submit", action } } as SentCommand;
    expect((await till.send(command)).dayClose, moment).toMatchObject({ difference: 0 });
    inDrawer = 0;
  }
  const { openDay = "" } = await copied(name);
  // Its dates are the server's, whatever its own clock shows.
  if (!weeks.updatedOn) expect(daysBetween(calendarBusinessDay(server.time.now), openDay)).toBeLessThanOrEqual(1);
});
