/*
 * Checks the notification functions without rendering a component: which alerts come out, in what
 * order and wording, and how read marks pass from one list to the next. Days are handed in as
 * fixed texts, so the results do not depend on when the tests run.
 */
import { expect, test } from "vitest";
import type { LostRecord } from "../../../shared/shopServer/restoredShop";
import { buildNotifications, lostRecordsAlert } from "./buildNotifications";
import { licenceAlerts } from "./licenceAlerts";
import { withReadMarks } from "./useNotifications";

const item = (id: number, stock: number, lowStockLimit = 5) => ({ id, name: `Item ${id}`, stock, lowStockLimit });

test("stock that is gone comes before stock that runs low; oversold items say nothing", () => {
  // Item 1 stands exactly at its limit of 5 and item 2 just above it. Item 5 has 3 left but a
  // limit of 0, so it counts as neither low nor gone.
  const products = [item(1, 5), item(2, 6), item(3, 0), item(4, -1), item(5, 3, 0)];
  expect(buildNotifications(products).map(({ id, message }) => [id, message])).toEqual([
    ["oos-3", "Item 3 has 0 units remaining."],
    ["ls-1", "Item 1 has only 5 units left."],
  ]);
});

test("money and goods that wait are counted in plain words", () => {
  const messages = (count: number, amount: number) =>
    buildNotifications([], [], { count, days: 90 }, { count, amount, days: 7 }).map(({ id, message }) => [id, message]);
  expect(messages(1, 1500.4)).toEqual([
    [
      "kissan-late-1-1500",
      "1 Kissan Card bill (Rs. 1,500) not paid by the bank for 7+ days. Mark them received when the money comes.",
    ],
    ["return-window-1-90", "1 batch in stock expire within 90 days. Return or replace them with the company in time."],
  ]);
  // The first 21 characters are enough to show the number and the plural.
  expect(messages(2, 10).map(([, message]) => message?.slice(0, 21))).toEqual([
    "2 Kissan Card bills (",
    "2 batches in stock ex",
  ]);
});

test("licences remind from a month before they end, the most urgent first", () => {
  const licence = (label: string, expiry: string, number = "") => ({ label, number, expiry });
  // The list is out of order on purpose of the sorting check. "Far" ends 31 days after 2026-03-14,
  // one more than the default of 30, and "None" has no date, so both drop out.
  const licences = [
    licence("Far", "2026-04-14"),
    licence("None", ""),
    licence("Tomorrow", "2026-03-15", "PL-9"),
    licence("Today", "2026-03-14"),
    licence("Past", "2026-03-11"),
  ];
  const alerts = buildNotifications([], licenceAlerts(licences, "2026-03-14"));
  expect(alerts.map(({ type, title, message }) => [type, title, message.split(". ")[0]])).toEqual([
    ["error", "Licence expired", "Past expired on 2026-03-11"],
    ["warn", "Licence renewal due", "Today expires today"],
    ["warn", "Licence renewal due", "Tomorrow PL-9 expires on 2026-03-15 (1 day)"],
  ]);
});

test("what a restored copy lacks is an alert of its own, and another one once something else is missing", () => {
  const lost = (list: LostRecord["list"], totalPaisa: number) => ({ list, totalPaisa }) as LostRecord;
  // 90,000 and 14,000 paisa make 104,000, which is the Rs. 1,040 expected below for 2 bills.
  const bills = [lost("pos_completed_orders", 90_000), lost("pos_completed_orders", 14_000)];
  const [alert] = lostRecordsAlert([...bills, lost("pos_ledger_txns", 50_000)]);
  expect(alert?.message).toContain("lacks 2 bills for Rs. 1,040, 1 payment for Rs. 500.");
  // Without the payment the sums read differently, and the id with them.
  expect(lostRecordsAlert(bills)[0]?.id).not.toBe(alert?.id);
  expect(lostRecordsAlert([])).toEqual([]);
});

test("what was read stays read, what is new does not", () => {
  // Item 1 is in both lists under the same id and keeps its mark; item 2 is new and starts unread.
  const before = buildNotifications([item(1, 0)]).map((alert) => ({ ...alert, read: true }));
  const after = withReadMarks(buildNotifications([item(1, 0), item(2, 0)]), before);
  expect(after.map(({ read }) => read)).toEqual([true, false]);
});
