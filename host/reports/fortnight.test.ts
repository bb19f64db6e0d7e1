import { expect, onTestFinished, test } from "vitest";
import { calendarBusinessDay, currentDateFor } from "../../shared/day/businessDay";
import { dayCloseTotals } from "../../shared/day/dayCloseTotals";
import type { SentCommand } from "../../shared/shopServer/commandSchema";
import { openTestShop } from "../database/testShop";
import { MAIN_COUNTER } from "../shopServer/counters/shopCounters";
import { openTestServer, type TestServer } from "../shopServer/testServer";
import { keepReported, reportedBy, untoldDates } from "./reportedCloses";
import { readReportedDay } from "./reportedDay";

const FIRST = "2026-03-02";
const DAY = 86_400_000;
const NOTHING = dayCloseTotals(FIRST, 0, [], [], [], []);

async function openShop() {
  const server = await openTestServer();
  onTestFinished(() => server.close());
  await server.fill({
    pos_cashier_perms: { canCompleteSale: true },
    pos_cashier_sidebar: { "POS Sales": true, "Day Close": true },
    pos_cashier_features: { "Day Close:create": true },
  });
  return server;
}

/** A PC with its drawer. */
async function openTill({ pair, time }: TestServer, name: string) {
  const line = await pair(name);
  let openDay = FIRST;
  let inDrawer = 0;
  let bills = 0;
  return {
    line,
    async sell(total: number) {
      bills += 1;
      const id = `${name}-${bills}`;
      const items = [{ cartId: "1-", productId: null, name: "Tea", sku: "T", quantity: 1, price: total }];
      const sums = { subtotal: total, discount: 0, tax: 0, total, paymentMethod: "Cash", status: "completed" as const };
      const dated = { time: new Date(time.now).toISOString(), businessDate: currentDateFor(openDay, [], time.now) };
      const order = { ...sums, ...dated, id, items, cashier: "", checkoutFingerprint: id };
      await line.ask("done", { items: [{ kind: "sale", order }] });
      inDrawer += total;
    },
    async count() {
      const totals = { ...NOTHING, cashSales: inDrawer, expected: inDrawer };
      const drawer = { opening: 0, counted: inDrawer, totals, takesOffCounted: true };
      const when = { date: calendarBusinessDay(time.now), closedAt: new Date(time.now).toISOString() };
      const action = { kind: "dayClose", ...when, ...drawer };
      const { dayClose } = await line.send({ to: "customer", request: { op: "submit", action } } as SentCommand);
      expect(dayClose).toMatchObject({ difference: 0 });
      openDay = dayClose?.nextBusinessDate ?? "";
      inDrawer = 0;
    },
  };
}

/** The server PC, as far as it writes to the owner. */
async function openServerPc({ time }: TestServer, { line }: Awaited<ReturnType<typeof openTill>>) {
  const place = { database: openTestShop({ clock: () => time.now }), clock: () => time.now };
  const { keepNote } = place.database.queries.counterWork;
  keepNote("paired", true);
  keepNote("state", await line.ask("counterState", {}));
  const copied = { history: 0, shop: 0 };
  /** What the last mail of each date says was sold, and which PCs it calls open. */
  const mails = new Map<string, { total: number; open: readonly string[] }>();
  return {
    mails,
    async report() {
      for (const part of ["history", "shop"] as const) {
        const { rows, revision } = await line.ask("feed", { part, after: copied[part] });
        place.database.mirror(rows, (_key, record) => record);
        copied[part] = revision;
      }
      for (const date of untoldDates(place)) {
        const { summary, drawer } = readReportedDay(place, { date });
        mails.set(date, { total: summary.total, open: "open" in drawer ? drawer.open : [] });
        keepReported(place, reportedBy(place, date));
      }
    },
  };
}

test("the mails of a fortnight with three tills, one of which counts twice a day, add up to what was sold", async () => {
  const server = await openShop();
  server.time.now = Date.parse(`${FIRST}T08:00:00`);
  const main = await openTill(server, MAIN_COUNTER);
  const twice = await openTill(server, "Counter 1");
  const forgetful = await openTill(server, "Counter 2");
  const { mails, report } = await openServerPc(server, main);

  const FORGOTTEN = [5, 9];
  const isForgotten = (day: number) => FORGOTTEN.includes(day);
  type Till = typeof main;
  const acts: [time: string, till: Till, what: "count" | number, isOn?: (day: number) => boolean][] = [
    ["09:00", main, 1],
    ["09:10", twice, 20],
    ["09:20", forgetful, 300],
    // Once it is made up for in the morning, and once in the evening.
    ["09:30", forgetful, "count", (day) => day === 6],
    ["14:00", twice, "count"],
    ["17:00", twice, 4_000],
    ["21:00", forgetful, 50_000],
    ["21:30", forgetful, "count", (day) => !isForgotten(day)],
    ["21:40", forgetful, 600_000],
    ["22:00", twice, "count", (day) => day !== 12],
    ["22:00", main, "count"],
    ["22:30", forgetful, 7_000_000, isForgotten],
  ];
  let sold = 0;
  for (let day = 1; day <= 14; day += 1) {
    for (const [time, till, what, isOn = () => true] of acts) {
      if (!isOn(day)) continue;
      server.time.now = Date.parse(`${FIRST}T${time}:00`) + (day - 1) * DAY;
      if (what === "count") await till.count();
      else await till.sell(what);
      if (what !== "count") sold += what;
      // What is closed at about the same time comes in together.
      else if (till !== twice || time < "22:00") await report();
    }
  }
  expect([...mails.values()].reduce((sum, { total }) => sum + total, 0)).toBe(sold);
  expect(mails.size).toBe(15);
  const named = [...mails].filter(([, { open }]) => open.length > 0).map(([date, { open }]) => [date, ...open]);
  expect(named).toEqual([["2026-03-13", "Counter 1"]]);
});
