/*
 * Checks the activity log through the methods its screen calls, with a clock that the tests set by
 * hand. One test follows entries from sign-in through filters and read marks until they are too
 * old to be shown. The other lets the clock jump about and expects that entries go only after
 * enough days of work.
 */
import { expect, it } from "vitest";
import { sessionMethods } from "../signIn/session";
import { activityMethods } from "./activityMethods";
import { asAdmin, asCashier, CASHIER, openTestShop } from "./testShop";

const DAY = 24 * 60 * 60 * 1000;
const page = { limit: 50, offset: 0 };

it("the log is read by filter, marked read and shown for 30 days", async () => {
  const { context, time } = await openTestShop();
  const start = time.now;
  await sessionMethods.login(context, asCashier);
  context.database.patch({ pos_expenses: { upsert: ['{"id":"e-1","category":"Tea","amount":120.5}'] } });
  // The method throws at once instead of returning a promise; the async wrapper turns that into a
  // rejection.
  await expect(async () => activityMethods.activityQuery(context, page)).rejects.toThrow("cannot open Activity Log");

  time.now += 60_000;
  await sessionMethods.login(context, asAdmin);
  const query = (filter: object) => activityMethods.activityQuery(context, { ...page, ...filter });
  const all = await query({});
  expect(all.rows[0]).toMatchObject({ action: "login", userName: "Ayesha Khan", userRole: "admin", read: false });
  expect(all.users.map((user) => user.name)).toEqual(["Ayesha Khan", "Bilal", "System"]);
  const byCashier = await query({ userId: CASHIER.id, action: "created" });
  expect(byCashier).toMatchObject({ total: 1, rows: [{ metadata: { newValue: { amount: 120.5 } } }] });
  // What was written at start itself is still in with a bound of start + 1.
  expect((await query({ role: "cashier", to: start + 1 })).total).toBe(2);
  expect((await query({ role: "unknown" })).rows.every((row) => row.userId === "system")).toBe(true);
  expect(await query({ offset: 1, limit: 1 })).toMatchObject({ total: all.total, rows: [{ id: all.rows[1]?.id }] });

  const unread = async () => (await activityMethods.activitySummary(context)).unread;
  await activityMethods.activityMarkRead(context, { ids: [all.rows[0]?.id ?? ""] });
  // Nothing was read before, so one mark leaves all but one.
  expect(await unread()).toBe(all.total - 1);
  await activityMethods.activityMarkRead(context, { all: true, userId: CASHIER.id });
  expect((await query({ unreadOnly: true })).rows.map((row) => row.userId)).not.toContain(CASHIER.id);

  // The 30 days now reach back to start + 30 seconds: the cashier's entries at start are out, the
  // administrator's sign-in at start + 60 seconds is in.
  time.now = start + 30 * DAY + 30_000;
  expect((await query({})).total).toBe(1);
});

it("a wrong clock removes nothing, and hides nothing for good", async () => {
  const { context, time } = await openTestShop();
  await sessionMethods.login(context, asAdmin);
  const start = time.now;
  // One day of work: sets the clock, writes one entry and then clears up.
  const workOn = (day: number) => {
    time.now = start + day * DAY;
    context.database.audit("edited", "pos_expenses", String(day), null, null);
    context.database.queries.activityLog.removeOld();
  };
  const stored = () => JSON.parse(context.database.get("pos_activity_log") ?? "").length;
  const shown = async () => (await activityMethods.activityQuery(context, page)).total;

  const before = stored();
  // The clock runs far ahead and far back before it is right again. All five entries must stay,
  // and all must be shown on day 1, those dated 400 days ahead or 9,000 back too.
  for (const day of [0, 31, -9_000, 400, 1]) workOn(day);
  expect([stored(), await shown()]).toEqual([before + 5, before + 5]);

  // Now enough days pass for old entries to go: days 3 to 62 are sixty, with one entry each from
  // this loop.
  for (let day = 2; day <= 62; day += 1) workOn(day);
  expect(stored()).toBe(60);
});
