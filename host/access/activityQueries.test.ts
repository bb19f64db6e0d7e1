/*
 * Follows one shop's activity log from a cashier's sign-in to the administrator's queries. The
 * steps share a database and a clock set by hand, so their order matters: each read mark changes
 * what the next query for unread entries finds.
 */
import { expect, it } from "vitest";
import { activityMethods, removeOldActivity } from "./activityQueries";
import { sessionMethods } from "./session";
import { asAdmin, asCashier, CASHIER, openTestShop } from "./testShop";

const page = { limit: 50, offset: 0 };

it("the log is read by filter, marked read and kept for 30 days", async () => {
  const { context, time } = await openTestShop();
  const start = time.now;
  await sessionMethods.login(context, asCashier);
  context.database.patch({ pos_expenses: { upsert: ['{"id":"e-1","category":"Tea","amount":120.5}'] } });
  await expect(async () => activityMethods.activityQuery(context, page)).rejects.toThrow("cannot open Activity Log");

  // A minute apart, so that the administrator's sign-in is the newest entry and outlasts the
  // cashier's further down.
  time.now += 60_000;
  await sessionMethods.login(context, asAdmin);
  const query = (filter: object) => activityMethods.activityQuery(context, { ...page, ...filter });
  const all = await query({});
  expect(all.rows[0]).toMatchObject({ action: "login", userName: "Ayesha Khan", userRole: "admin", read: false });
  expect(all.users.map((user) => user.name)).toEqual(["Ayesha Khan", "Bilal", "System"]);
  const byCashier = await query({ userId: CASHIER.id, action: "created" });
  expect(byCashier).toMatchObject({ total: 1, rows: [{ metadata: { newValue: { amount: 120.5 } } }] });
  // The upper bound is excluded in the query: start + 1 takes in the sign-in and the expense, both
  // written at start.
  expect((await query({ role: "cashier", to: start + 1 })).total).toBe(2);
  expect((await query({ role: "unknown" })).rows.every((row) => row.userId === "system")).toBe(true);
  // The total ignores the page and counts whatever matches the filter.
  expect(await query({ offset: 1, limit: 1 })).toMatchObject({ total: all.total, rows: [{ id: all.rows[1]?.id }] });

  const unread = async () => (await activityMethods.activitySummary(context)).unread;
  // The screen's id has no prefix; activityMarkRead looks for it under both prefixes that stored
  // ids may have.
  await activityMethods.activityMarkRead(context, { ids: [all.rows[0]?.id ?? ""] });
  expect(await unread()).toBe(all.total - 1);
  await activityMethods.activityMarkRead(context, { all: true, userId: CASHIER.id });
  expect((await query({ unreadOnly: true })).rows.map((row) => row.userId)).not.toContain(CASHIER.id);

  // Entries are now shown from start + 30 seconds on, which leaves only the sign-in at start + 60
  // seconds.
  time.now = start + 30 * 24 * 60 * 60 * 1000 + 30_000;
  expect((await query({})).total).toBe(1);
  removeOldActivity(context);
  expect(JSON.parse(context.database.get("pos_activity_log") ?? "")).toHaveLength(1);
});
