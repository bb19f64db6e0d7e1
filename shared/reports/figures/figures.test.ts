/*
 * Checks the period summary and the performance of articles against small made-up sales and
 * returns. The helpers at the top build records with defaults that a test overrides, and
 * recordsAtHand wraps them as the records of a period, March 2026 unless told otherwise. The
 * expected numbers rest on those defaults, so changing one of them shifts results in several
 * tests.
 */
import { describe, expect, test } from "vitest";
import type { CartLine, SaleOrder } from "../../records/sale";
import type { ReturnLine, SaleReturn } from "../../records/saleReturn";
import { productPerformance, type ReportedItem } from "./productPerformance";
import { recordsAtHand } from "./recordsAtHand";
import type { FigureRecords } from "./reportRecords";
import { summarizeSales } from "./summarizeSales";

const item = (id: number, sku: string, more: Partial<ReportedItem> = {}): ReportedItem => {
  return { id, sku, name: `Item ${id}`, category: "Soap", unit: "pcs", stock: 5, ...more };
};
/**
 * Worth 200 at a cost of 120 unless overridden. The cartId comes from the product's id, and the
 * returns below name their lines by it.
 */
const line = (productId: number | null, sku: string, more: Partial<CartLine> = {}): CartLine => {
  return {
    cartId: `${productId}`,
    productId,
    sku,
    name: `Sold ${productId}`,
    quantity: 2,
    price: 100,
    cost: 60,
    ...more,
  };
};
/**
 * The total is the sum of the lines and doesn't follow a discount or tax in `more`; a test that
 * needs them to agree passes its own total.
 */
const sale = (id: string, businessDate: string, items: CartLine[], more: Partial<SaleOrder> = {}): SaleOrder => {
  const subtotal = items.reduce((total, { price, quantity }) => total + price * quantity, 0);
  const amounts = { subtotal, discount: 0, tax: 0, total: subtotal };
  const rest = {
    cashier: "Bilal",
    paymentMethod: "Cash",
    time: `${businessDate}T12:00:00Z`,
    status: "completed",
  } as const;
  return { id, businessDate, items, ...amounts, ...rest, ...more };
};
/**
 * The cast lets a test name just the line and the quantity, leaving price and cost to be found on
 * the sale. Two returns of one bill get the same id.
 */
const back = (
  originalOrderId: string,
  businessDate: string,
  items: Partial<ReturnLine>[],
  refundTotal: number,
  more = {},
) => {
  const time = `${businessDate}T15:00:00Z`;
  return {
    id: `R-${originalOrderId}`,
    originalOrderId,
    type: "partial" as const,
    businessDate,
    time,
    items: items as ReturnLine[],
    refundTotal,
    ...more,
  };
};

const MARCH = { from: "2026-03-01", to: "2026-03-31" };
const records = (orders: SaleOrder[], returns: SaleReturn[] = [], period = MARCH): FigureRecords =>
  recordsAtHand({ orders, returns, expenses: [], ...period });

describe("the totals of a period", () => {
  const february = sale("A", "2026-02-27", [line(1, "1")]);
  const march = sale("B", "2026-03-02", [line(1, "1"), line(2, "2", { quantity: 1 })], { tax: 15, total: 315 });

  test("a return lowers the period in which the goods came back, at the cost of their sale", () => {
    const given = records([february, march], [back("A", "2026-03-05", [{ cartId: "1", returnQty: 1 }], 100)]);
    const expenses = [
      { id: "e", date: "2026-03-31", category: "", description: "", amount: 20, paymentMethod: "cash" },
    ];
    // Cost is 3 × 60 for the March sale less 60 for the piece from February, so 120. Profit is 215
    // − 15 tax − 120 − 20 expenses = 60. The rate stays at 0.0 because the bill that was returned
    // isn't one of March.
    expect(summarizeSales({ ...given, expenses })).toEqual({
      gross: 315,
      refunds: 100,
      revenue: 215,
      tax: 15,
      expenses: 20,
      cost: 120,
      markup: 0,
      missingCost: false,
      profit: 60,
      transactions: 1,
      returnCount: 1,
      average: 315,
      refundRate: "0.0",
    });
    // With an open start and an end in February, the same return falls outside the period and the
    // February sale keeps its full 200.
    const earlier = records([february, march], [...given.returns], { from: "", to: "2026-02-28" });
    expect(summarizeSales(earlier)).toMatchObject({ gross: 200, refunds: 0 });
  });

  test("two returns of one sale are one sale with a return", () => {
    const returns = [back("B", "2026-03-03", [], 10), back("B", "2026-03-04", [], 10)];
    const other = sale("C", "2026-03-09", [line(1, "1", { cost: null })]);
    // One of the two bills has returns, which makes 50.0 and not 100.0, while returnCount still
    // counts both records. The missing cost comes from the second sale.
    const summary = summarizeSales(records([march, other], returns));
    expect(summary).toMatchObject({ refundRate: "50.0", missingCost: true, returnCount: 2 });
    expect(summarizeSales(records([]))).toMatchObject({ average: 0, refundRate: "0.0" });
  });

  // Without a business date the day comes from the time, or else from the date. Pakistan is five
  // hours ahead of UTC, so 18:59Z is still 23:59 on 31 March.
  test.each([
    [{ businessDate: "", time: "2026-03-31T18:59:00Z" }, 1],
    // Midnight in Pakistan.
    [{ businessDate: "", time: "2026-03-31T19:00:00Z" }, 0],
    [{ businessDate: undefined, time: "", date: "2026-03-01" }, 1],
    [{ businessDate: undefined, time: "unknown" }, 0],
  ])("a sale with %j counts %i times in March", (dated, transactions) => {
    // An undefined in the row overwrites the businessDate of the sale as well, which is what makes
    // the other fields decide.
    expect(summarizeSales(records([{ ...march, ...dated }]))).toMatchObject({ transactions });
  });
});

describe("how articles sell", () => {
  const rowsOf = (given: FigureRecords, products: ReportedItem[], filters = {}) =>
    new Map(productPerformance(given, products, filters).map((row) => [row.key, row]));

  test("the discount on the bill and the refund are shared out by value", () => {
    // The lines are worth 200 and 600, so the discount of 80 leaves 180 and 540. The refund
    // without its tax is 360, shared 100 to 300 as 90 and 270, which leaves revenues of 90 and
    // 270.
    const sold = sale("A", "2026-03-02", [line(1, "1"), line(2, "2", { price: 300 })], { discount: 80 });
    const returned = [
      { cartId: "1", returnQty: 1 },
      { cartId: "2", returnQty: 1 },
    ];
    const given = records([sold], [back("A", "2026-03-03", returned, 380, { returnedTax: 20 })]);
    const rows = rowsOf(given, [item(1, "1"), item(2, "2")]);
    expect(rows.get("product:1")).toMatchObject({
      sold: 2,
      returned: 1,
      revenue: 90,
      cost: 60,
      lastSale: "2026-03-02",
    });
    expect(rows.get("product:2")).toMatchObject({ revenue: 270, missingCost: false });
  });

  test("a code that was given to a new article doesn't take the old one's sales along", () => {
    const soap = item(1, "1001", { deletedAt: "2026-03-10" });
    const given = records([sale("A", "2026-03-02", [line(1, "1001"), line(null, "", { name: "Bag" })])]);
    // Both articles carry the code 1001; the productId on the line decides. The removed one has a
    // row only because it was sold.
    const rows = rowsOf(given, [soap, item(2, "1001")]);
    expect(rows.get("product:1")).toMatchObject({ sold: 2, current: false });
    expect(rows.get("product:2")).toMatchObject({ sold: 0, current: true });
    // With neither a code nor a product id, the name becomes the key of the row.
    expect(rows.get("sku:Bag")).toMatchObject({ name: "Bag", category: "Other", unit: "pcs" });
  });

  test("a filter leaves out whatever isn't asked for", () => {
    const given = records([
      sale("A", "2026-03-02", [line(1, "1")]),
      sale("B", "2026-03-02", [line(2, "2")], { cashier: " " }),
    ]);
    const products = [item(1, "1"), item(2, "2", { category: "" })];
    const soldWith = (filters: object) => [...rowsOf(given, products, filters).values()].map(({ sold }) => sold);
    // A blank cashier counts as Unassigned. The first article keeps its row with 0 sold, since
    // this filter narrows the sales and not the catalogue; the two filters below drop rows.
    expect(soldWith({ cashier: "Unassigned" })).toEqual([0, 2]);
    expect(soldWith({ category: "Other" })).toEqual([2]);
    expect(soldWith({ productId: "1" })).toEqual([2]);
  });
});
