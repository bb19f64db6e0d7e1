/*
 * Runs the reads of sales and stock moves against a test shop whose clock stands still at NOW, so
 * that every window and bound has a fixed edge. Most tests store a few records placed just inside
 * or outside such an edge and compare the ids that come back, order included. The last one records
 * the SQL that the shop prepares during typical reads and one patch, then asks SQLite for each
 * plan to make sure that no table is scanned.
 */
import { expect, test, vi } from "vitest";
import { openTestShop } from "../testShop";

const NOW = Date.parse("2025-06-01T10:00:00+05:00");
const KEY = "pos_completed_orders";

const ids = (text: string | null) => (JSON.parse(text ?? "null") as { id: unknown }[]).map(({ id }) => id);

/**
 * Ninety days before 1 June is 3 March, so "first held" at midnight and "just before" a minute
 * earlier stand on the two sides of the window's start. The order of the list matters, because the
 * tests expect results in stored order.
 */
function openShop() {
  const shop = openTestShop({ clock: () => NOW });
  const sale = (id: string, time: string | undefined, more = {}) => ({ id, time, total: 10, ...more });
  shop.setMany({
    [KEY]: JSON.stringify([
      sale("today", "2025-06-01T09:00:00+05:00", { customerId: 7 }),
      sale("first held", "2025-03-03T00:00:00+05:00", { customerId: 7, businessDate: "2025-03-02" }),
      sale("just before", "2025-03-02T23:59:00+05:00", { total: 0.5, customerId: "8" }),
      sale("undated", undefined),
      sale("instalments", "2023-06-01T09:00:00+05:00", { installment: { months: 12 } }),
      sale("old", "2023-06-01T09:00:00+05:00", { items: [{ productId: 1 }, { productId: 3 }, { productId: 3 }] }),
    ]),
    pos_stock_moves: JSON.stringify([
      { id: 1, type: "sale", productId: 1, qty: -1, date: "2025-06-01" },
      { id: 2, type: "sale", productId: 2, qty: -1, date: "2025-03-03" },
      { id: 3, type: "sale", productId: 1, qty: -1, date: "2025-03-02" },
      { id: 4, type: "sale", productId: 1, qty: -1 },
    ]),
  });
  return shop;
}

test("screens hold the last 90 days, and what must stay at hand however old", () => {
  const shop = openShop();
  // "first held" stays by its time although its business date, 2 March, lies before the window.
  // "instalments" and "old" have the same time, and only the instalments keep the first of them.
  expect(ids(shop.get(KEY, true))).toEqual(["today", "first held", "undated", "instalments"]);
  expect(ids(shop.get(KEY))).toHaveLength(6);
  expect(ids(shop.get("pos_stock_moves", true))).toEqual([1, 2, 4]);
  expect(ids(shop.get("pos_stock_moves"))).toHaveLength(4);
  // A list that a screen sends whole holds only new records.
  shop.setManyFromApp({ [KEY]: '[{"id":"new","items":[]}]' });
  // Six stored sales and the new one make seven: those that the screen's list lacks are not
  // removed.
  expect(ids(shop.get(KEY))).toHaveLength(7);
});

test("screens hold what was sold lately by its business date, while the PC's clock begins anew with each start", () => {
  const shop = openTestShop({ clock: () => NOW });
  const bill = (id: string, businessDate: string, more = {}) => {
    return { id, time: "2015-01-01T00:10:00+05:00", businessDate, total: 10, ...more };
  };
  // This sale is both recent by business date and in instalments, so two parts of the window query
  // could claim it; it must still come only once.
  const today = bill("today", "2025-06-01", { installment: { months: 12 } });
  shop.setMany({ [KEY]: JSON.stringify([today, bill("first held", "2025-03-03"), bill("old", "2025-03-02")]) });
  expect(ids(shop.get(KEY, true))).toEqual(["today", "first held"]);
});

test("an old bill that the bank still owes is asked for until it has paid", () => {
  const shop = openTestShop({ clock: () => NOW });
  const owed = () => ids(shop.querySales(KEY, { isOwedByBank: true }));
  const bill = { time: "2023-06-01T09:00:00+05:00", paymentMethod: "Kissan Card", total: 10 };
  const bills = [...["INV-1", "INV-2"].map((id) => ({ ...bill, id })), { ...bill, id: "INV-3", paymentMethod: "Cash" }];
  shop.setMany({ [KEY]: JSON.stringify(bills) });
  expect(ids(shop.get(KEY, true))).toEqual([]);
  expect(owed()).toEqual(["INV-1", "INV-2"]);
  // The settlement is matched by its invoiceId, not by its own id. The cash bill INV-3 is never
  // owed, settled or not.
  shop.setMany({ pos_kissan_settlements: JSON.stringify([{ id: "ks-INV-1", invoiceId: "INV-1", amount: 10 }]) });
  expect(owed()).toEqual(["INV-2"]);
});

test("older sales and moves are asked for", () => {
  const shop = openShop();
  const sales = (criteria: Parameters<typeof shop.querySales>[1]) => ids(shop.querySales(KEY, criteria));
  expect(sales({})).toHaveLength(6);
  expect(sales({ ids: [] })).toEqual([]);
  // Results follow the stored order, not the order of the ids asked for, and an id that isn't
  // stored is passed over.
  expect(sales({ ids: ["old", "never there", "today"] })).toEqual(["today", "old"]);
  // Two lines of "old" hold product 3, yet the sale comes once.
  expect(sales({ productIds: [3, "9"] })).toEqual(["old"]);
  expect(sales({ productIds: [1], from: NOW })).toEqual([]);
  // Both business days are included. "just before" was written without a business date and is
  // found by the day of its time.
  expect(sales({ businessFrom: "2025-03-02", businessTo: "2025-03-02" })).toEqual(["first held", "just before"]);
  // The upper bound is exclusive: "just before" has exactly this time and is left out, as is the
  // undated sale.
  expect(sales({ from: 0, to: Date.parse("2025-03-02T23:59:00+05:00") })).toEqual(["instalments", "old"]);
  expect(JSON.parse(shop.querySales(KEY, { from: NOW - 7_200_000, idsOnly: true }))).toEqual(["today"]);
  expect(shop.querySales("pos_returns", {})).toBe("[]");

  const moves = (criteria: Parameters<typeof shop.queryMoves>[1]) => ids(shop.queryMoves("pos_stock_moves", criteria));
  expect(moves({ productIds: [] })).toEqual([]);
  // Product 1 has moves 1, 3 and 4. Move 1 falls on the excluded end day and move 4 has no date,
  // which leaves 3.
  expect(moves({ productIds: ["1"], to: "2025-06-01" })).toEqual([3]);
  expect(moves({ from: "2025-03-03" })).toEqual([1, 2]);

  // Customer 7 has two sales of 10. The three sales without a customer count towards the 6 but
  // appear under nobody.
  expect(shop.salesStats(KEY)).toEqual({ count: 6, byCustomer: { 7: 20, 8: 0.5 } });
  expect(shop.salesStats("pos_returns")).toEqual({ count: 0, byCustomer: {} });
  expect(shop.rows(KEY, ["old", "old", 9])).toHaveLength(1);
});

test("the recent part, older records and a sale's own rows are found through indexes", () => {
  const shop = openShop();
  const [old] = shop.rows(KEY, ["old"]);
  // The spy still calls the real prepare, so the reads and the patch below work as usual while
  // their SQL is collected.
  const prepare = vi.spyOn(shop.importConnection, "prepare");
  shop.get(KEY, true);
  shop.get("pos_stock_moves", true);
  shop.querySales(KEY, { ids: ["old"] });
  shop.querySales(KEY, { from: 0, to: NOW });
  shop.querySales(KEY, { productIds: [1], to: NOW });
  shop.querySales(KEY, { isOwedByBank: true });
  shop.querySales(KEY, { businessFrom: "2025-03-02", businessTo: "2025-03-02", from: 0 });
  shop.queryMoves("pos_stock_moves", { from: "2025-03-02", to: "2025-03-03" });
  shop.queryMoves("pos_stock_moves", { productIds: [1] });
  shop.salesStats(KEY);
  shop.lastBillDay(KEY);
  shop.get("pos_customers");
  // For each close that any of the shop's PCs has ever made.
  shop.queries.reportLetters.toldSums("DC-1");
  shop.patch({
    [KEY]: {
      upsert: ['{"id":"next","items":[{"productId":1}]}', JSON.stringify({ ...old, status: "returned" })],
      front: true,
    },
    pos_variants: { upsert: ['{"id":1,"productId":1}'] },
    pos_ledger_txns: { upsert: ['{"id":1,"type":"sale"}'], remove: ["2"] },
  });
  const texts = prepare.mock.calls.map(([sql]) => sql);
  prepare.mockRestore();

  const plans = texts.map((sql) => {
    const plan = shop.importConnection.prepare(`EXPLAIN QUERY PLAN ${sql}`);
    // The plan needs a value for each parameter before it can run. Splitting at question marks
    // gives one piece more than there are marks, hence the minus one; texts with named parameters
    // take the object instead.
    const values = Array.from({ length: sql.split("?").length - 1 }, () => 0);
    const named = { key: KEY, start: 0, day: "" };
    return (plan.all(...(sql.includes("@") ? [named] : values)) as { detail: string }[]).map(({ detail }) => detail);
  });
  // Walking through a JSON list, `wanted` or a subquery's result is allowed; a SCAN step over
  // anything else marks the statement as a failure.
  const scans = texts.filter((_, index) => plans[index]?.some((step) => /^SCAN (?!json_each|wanted|\()/.test(step)));
  // Without this, an empty collection of statements would let the next check pass.
  expect(texts.length).toBeGreaterThan(30);
  expect(scans).toEqual([]);
  // The position index would lead through the whole history.
  const byPosition = texts.filter((_, index) =>
    plans[index]?.some((step) => /(sales|moves)_source_pos_idx/.test(step)),
  );
  // Reading the lowest or highest position takes one end of that index, so only those statements
  // may use it.
  expect(byPosition.every((sql) => /^SELECT (min|max)\(position\)/.test(sql))).toBe(true);
});
