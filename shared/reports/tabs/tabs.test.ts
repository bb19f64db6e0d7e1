/*
 * Checks the figures behind the report tabs on small shops written by hand. Each test fills only
 * the lists it needs, shopWith turns them into a shop with a fixed clock, and answerFigures is
 * asked for one tab by name. Only the grouping of the chart's days is tested directly.
 */
import { expect, test } from "vitest";
import type { ListKey, Stored, StoredLists } from "../../records/stored";
import { answerFigures } from "../answerFigures";
import { shopAtHand } from "../shopAtHand";
import { chartBuckets } from "./overview";

/**
 * This is 07:00 UTC, so the day is 5 May in both zones. The empty chart and the expiry limits
 * below depend on it.
 */
const NOW = Date.parse("2026-05-05T12:00:00+05:00");
/**
 * Empty bounds leave the period open on both sides.
 */
const ALL = { from: "", to: "" };

type Lists = { [Key in ListKey]?: readonly Partial<StoredLists[Key]>[] };
/**
 * A list that a test leaves out is read as empty. The cast lets records carry only the fields that
 * matter to the test.
 */
const shopWith = (lists: Lists) =>
  shopAtHand(<Key extends ListKey>(key: Key) => (lists[key] ?? []) as Stored<Key>, NOW);

/**
 * Two pieces at 100 make 200, which is also the default total of a sale below.
 */
const line = (cartId: string, more: object = {}) => ({
  cartId,
  productId: 1,
  sku: "1",
  quantity: 2,
  price: 100,
  ...more,
});
const sale = (id: string, day: string, items: object[], more: object = {}) =>
  ({ id, businessDate: day, time: `${day}T10:00:00Z`, items, total: 200, paymentMethod: "Cash", ...more }) as object;
const variant = (id: number, attributes: Record<string, string>, more: object = {}) => {
  const stocked = { stock: 4, lowStockLimit: 5, cost: 10, price: 15, sku: String(id) };
  return { id, productId: 1, attributes, ...stocked, ...more };
};

// Up to 12 days each have their own group; beyond that, days are joined so that no more than 12
// groups remain. 13 days make six pairs and a single day, 31 days make ten groups of three and one
// day, and 365 days make groups of 31, the last starting after 341 days on 8 December. A period
// whose ends are swapped gives one group, on the later day.
test.each([
  ["2026-05-01", "2026-05-07", 7, "2026-05-07"],
  ["2026-05-01", "2026-05-12", 12, "2026-05-12"],
  ["2026-05-01", "2026-05-13", 7, "2026-05-13"],
  ["2026-05-01", "2026-05-31", 11, "2026-05-31"],
  ["2025-01-01", "2025-12-31", 12, "2025-12-08"],
  ["2026-05-07", "2026-05-01", 1, "2026-05-07"],
])("the chart from %s to %s has %i groups of bars, the last one from %s", (from, to, count, last) => {
  const buckets = chartBuckets({ from, to });
  expect([buckets.length, buckets.at(-1)?.from]).toEqual([count, last]);
  // Sorting puts the later day second, so this holds for the swapped period as well.
  expect(buckets.at(-1)?.to).toBe([from, to].sort()[1]);
});

test("a shop without a sale has one empty group of bars, today", () => {
  const { chart, payments, summary } = answerFigures(shopWith({}), "overview", ALL);
  expect(chart).toEqual([{ from: "2026-05-05", to: "2026-05-05", day: "5 May", sales: 0, profit: 0 }]);
  // Without sales the rate and the average must come out as zero, not as the NaN of a division by
  // zero.
  expect([payments, summary.refundRate, summary.average]).toEqual([[], "0.0", 0]);
});

test("ways to pay and categories are shares of the net sales", () => {
  // Sale A keeps 100 of its 200 after the return and sale B keeps all 200, so the net sales are
  // 300. The line of B points to no known product, which puts its 200 under "Other".
  const shop = shopWith({
    pos_products: [{ id: 1, category: "Soap" }],
    pos_variants: [variant(1, {})] as never,
    pos_completed_orders: [
      sale("A", "2026-05-01", [line("1")], { subtotal: 200 }),
      sale("B", "2026-05-02", [line("1", { sku: "gone", productId: null })], { subtotal: 200, paymentMethod: "Card" }),
    ] as never,
    pos_returns: [
      {
        id: "R",
        originalOrderId: "A",
        businessDate: "2026-05-03",
        refundTotal: 100,
        cashRefund: 100,
        items: [{ cartId: "1", returnQty: 1 }],
      },
    ] as never,
  });
  const { payments, chart } = answerFigures(shop, "overview", ALL);
  // 100 of 300 is 33 percent and 200 of 300 is 67.
  expect(payments.map(({ name, amount, percent }) => [name, amount, Math.round(percent)])).toEqual([
    ["Cash", 100, 33],
    ["Card", 200, 67],
  ]);
  // The return lowers the day on which it happened, 3 May, and not the day of its sale.
  expect(chart.map(({ sales }) => sales)).toEqual([200, 200, -100]);
  expect(answerFigures(shop, "categories", ALL).map(({ name, amount }) => [name, amount])).toEqual([
    ["Other", 200],
    ["Soap", 100],
  ]);
});

test("of each size counts what customers have kept", () => {
  // Variant 5 has a pack but no size, so its line "5 Kg" must make no row. Sale B lies before the
  // period, and the stock of -1 for size 8 must show as 0.
  const shop = shopWith({
    pos_products: [{ id: 1 }],
    pos_variants: [
      variant(1, { size: "L" }),
      variant(2, { size: "10" }),
      variant(3, { size: "8" }, { stock: -1 }),
      variant(4, { size: "30ml", shade: "Plum" }),
      variant(5, { pack_size: "5 Kg" }),
    ] as never,
    pos_sizes: ["L", "S"] as never,
    pos_completed_orders: [
      sale("A", "2026-05-01", [line("1", { size: "L", quantity: 3 }), line("2", { size: "S" }), line("3")]),
      sale("C", "2026-05-02", [
        line("1", { productId: 4, size: "30ml · Plum · Batch B1" }),
        line("2", { productId: 5, size: "5 Kg" }),
      ]),
      sale("B", "2026-04-30", [line("1", { size: "L" })]),
    ] as never,
    // After the period, and all of one line.
    pos_returns: [
      {
        id: "R",
        originalOrderId: "A",
        businessDate: "2026-05-20",
        items: [
          { cartId: "1", returnQty: 1 },
          { cartId: "2", returnQty: 2 },
        ],
      },
      // Without a bill: it counts on the day on which it came back.
      ...["2026-05-03", "2026-05-20"].map((businessDate) => ({
        ...{ id: businessDate, originalOrderId: "", noReceipt: true, businessDate },
        items: [
          { productId: 4, size: "30ml / Plum", returnQty: 1, price: 100 },
          { productId: 2, size: "10", returnQty: 1, price: 100 },
        ],
      })),
    ] as never,
  });
  const { rows, sold, bestSellers } = answerFigures(shop, "sizes", { from: "2026-05-01", to: "2026-05-10" });
  // Size L sold 3 and got 1 back, although that return came after the period, because it belongs
  // to a bill within it. Of the returns without a bill only the one of 3 May counts: it takes 30ml
  // from 2 to 1 and size 10 to -1. Shares are taken of 2 + 1 = 3, leaving the negative size out. L
  // and S come first in the shop's order, then the others by number, 8 before 10.
  expect(rows.map((row) => Object.values(row))).toEqual([
    ["L", 2, 200, 67, 4],
    ["S", 0, 0, 0, 0],
    ["8", 0, 0, 0, 0],
    ["10", -1, -100, 0, 4],
    ["30ml", 1, 100, 33, 4],
  ]);
  // The total does include the negative size: 2 - 1 + 1 = 2. Only two sizes sold more than
  // nothing, so the best sellers are fewer than three.
  expect([sold, bestSellers]).toEqual([2, ["L", "30ml"]]);
});

test("the stock says what is low, what is out and what expires", () => {
  const expires = (expiry_date: string, size = "S") => ({ expiry_date, size });
  // From 5 May, 3 August is 90 days away and 4 August is 91, which sets variants 1 and 2 on either
  // side of the limit. Variant 3 has no stock, variant 4 has long expired but still counts, and
  // variant 5 is removed.
  const shop = shopWith({
    pos_products: [{ id: 1 }],
    pos_variants: [
      variant(1, expires("2026-08-03")),
      variant(2, expires("2026-08-04", "M"), { stock: 9 }),
      variant(3, expires("2026-01", "L"), { stock: 0 }),
      variant(4, expires("2025-01"), { godownStock: 1 }),
      variant(5, expires("2026-05"), { deletedAt: "2026-01-01" }),
    ] as never,
  });
  const figures = answerFigures(shop, "inventory", {});
  // The shop holds 4 + 9 + 0 + 4 = 17 pieces and the godown one more. At a cost of 10 each, 170 of
  // 180 is 94 percent.
  expect(figures).toMatchObject({
    lowStock: 1,
    outOfStock: 1,
    expiring: 2,
    shopShare: 94,
    value: { items: 4, units: 17 },
  });
  expect(answerFigures(shopWith({}), "inventory", {})).not.toHaveProperty("expiring");
});

test("called-off purchases are listed and count nowhere", () => {
  const bought = (id: string, date: string, status: string, totalCost: number | undefined, supplierId = 1) =>
    ({ id, date, status, totalCost, supplierId, supplier: `S${supplierId}`, items: [{ qty: 1.5 }] }) as never;
  const pos_purchases = [
    bought("1", "2026-05-01T10:00", "Received", 100),
    bought("2", "2026-05-03", "Received", 300, 2),
    bought("3", "2026-05-02", "Pending", 50, 3),
    bought("4", "2026-05-02", "Cancelled", 70, 4),
    bought("5", "2026-05-02", "Received", undefined),
    bought("6", "", "Received", 1_000),
  ];
  const { purchases, receivedBySupplier, ...sums } = answerFigures(shopWith({ pos_purchases }), "purchases", ALL);
  // Received are purchases 1, 2 and 5; the fifth has no cost, so it adds to the count but not to
  // the value. The sixth has no date and falls out even of an open period.
  expect(sums).toEqual({ receivedCount: 3, receivedValue: 400, pendingCount: 1, pendingValue: 50, supplierCount: 3 });
  expect(receivedBySupplier.map(({ name, count, total }) => [name, count, total])).toEqual([
    ["S2", 1, 300],
    ["S1", 2, 100],
  ]);
  // Purchases 3, 4 and 5 share a day and keep the order in which they were given.
  expect(purchases.map(({ id }) => id)).toEqual(["2", "3", "4", "5", "1"]);
});

test("a prescription is listed when it was shown and such a medicine was sold, with what came back of it", () => {
  const rxInfo = { patient: "Ali", doctor: "Noor", ref: "" };
  const shown = [line("1", { name: "Syrup", size: "60 ml", rx: true, rxInfo }), line("2", { name: "Soap" })];
  // Sale C has a medicine marked rx but no details, so only A and B are listed.
  const pos_completed_orders = [
    sale("A", "2026-05-01", shown),
    sale("B", "2026-05-02", [line("1", { name: "Pill", rx: true, rxInfo })]),
    sale("C", "2026-05-02", [line("1", { name: "Pill", rx: true })]),
  ] as never;
  // With one row a page and the latest first, B fills page 1 and A is page 2.
  const asked = { ...ALL, page: 2, pageSize: 1 };
  const pos_returns = [
    {
      id: "R",
      originalOrderId: "A",
      refundTotal: 1,
      businessDate: "2026-06-02",
      items: [{ cartId: "1", returnQty: 1 }],
    },
  ] as never;
  const { rows, count } = answerFigures(shopWith({ pos_completed_orders, pos_returns }), "prescriptions", asked);
  // The count covers all pages, not just the one asked for.
  expect(count).toBe(2);
  expect(rows).toMatchObject([
    { invoice: "A", patient: "Ali", doctor: "Noor", medicines: "Syrup (60 ml) × 2 (1 returned)" },
  ]);
  // 10:00 UTC is 15:00 at +05:00. The dots and the optional zero leave room for different
  // separators and hour styles.
  expect(rows[0]?.date).toMatch(/^01.May.2026.*0?3:00/);
});

test("the supplier payments name what was entered by hand, as money by bank is, but no claim for a scheme", () => {
  const row = (id: string, type: string, debit: number, more: object = {}) => ({
    ...{ id, type, debit, credit: 0, refNo: id, party: "supplier", partyId: "1", date: "2026-05-01", ...more },
  });
  // Only a and b are payments to a supplier. Row c has no debit, d is a return and f belongs to a
  // customer. The two scheme claims are recognised once by their id and once by their refNo.
  const shop = shopWith({
    pos_suppliers: [{ id: 1, name: "Engro" }],
    pos_ledger_txns: [
      row("a", "payment", 100),
      row("b", "adjustment", 5_000, { refNo: "IBFT 7" }),
      row("c", "adjustment", 0, { credit: 70 }),
      row("d", "return", 40),
      row("SCHEME-1-20260501", "adjustment", 900),
      row("e", "adjustment", 900, { refNo: "SCHEME-2-20260501" }),
      row("f", "adjustment", 60, { party: "customer" }),
    ] as never,
  });
  const asked = { name: "Purchase Payment Report", page: 1, pageSize: 10, ...ALL } as const;
  expect(answerFigures(shop, "report", asked).rows).toEqual([
    ["2026-05-01", "a", "Engro", "unspecified", 100, 0],
    ["2026-05-01", "IBFT 7", "Engro", "entered by hand", 5_000, 0],
  ]);
});
