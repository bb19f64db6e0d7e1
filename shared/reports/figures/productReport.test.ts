/*
 * Checks the product rankings, their figures and the valuation of stock on a handful of articles.
 * One sale and one return go through recordsAtHand and, joined with the articles, make the data
 * that buildReport turns into tables. The report tests share these fixtures, so a changed quantity
 * or cost shifts several expected rankings at once.
 */
import { expect, test } from "vitest";
import type { CatalogueItem } from "../../catalogue/catalogueItem";
import type { SaleOrder } from "../../records/sale";
import type { SaleReturn } from "../../records/saleReturn";
import { buildReport } from "../buildReport";
import type { ReportData } from "../reportData";
import type { ProductReport } from "../reportOptions";
import { recordsAtHand } from "./recordsAtHand";
import { stockValuation } from "./stockValuation";

const item = (id: number, name: string, more: Partial<CatalogueItem> = {}) =>
  ({
    id,
    sku: `S${id}`,
    name,
    category: "Soap",
    unit: "pcs",
    stock: 4,
    godownStock: 0,
    cost: 10,
    price: 15,
    ...more,
  }) as CatalogueItem;
/**
 * The cartId is the product id as text, which is how the return's cartId "1" finds the sale line
 * of Zeera. A null cost stays null, since the default stands in for undefined alone, and so counts
 * as unknown.
 */
const line = (id: number, quantity: number, cost: number | null = 10) =>
  ({ cartId: `${id}`, productId: id, sku: `S${id}`, name: "", quantity, price: 20, cost }) as const;

const products = [item(1, "Zeera"), item(2, "Atta"), item(3, "Chai"), item(4, "Old", { deletedAt: "2026-03-01" })];
const records = {
  orders: [
    {
      id: "A",
      businessDate: "2026-03-02",
      items: [line(1, 3), line(2, 5, null), line(4, 3)],
      subtotal: 220,
      discount: 0,
    },
  ],
  returns: [
    {
      id: "R",
      originalOrderId: "A",
      businessDate: "2026-03-03",
      items: [{ cartId: "1", returnQty: 1 }],
      refundTotal: 20,
    },
  ],
};
const data = {
  ...recordsAtHand({
    orders: records.orders as unknown as SaleOrder[],
    returns: records.returns as unknown as SaleReturn[],
    expenses: [],
    from: "",
    to: "",
  }),
  articles: products,
} as unknown as ReportData;

// Net quantities are 5 for Atta, 3 for Old and 3 - 1 = 2 for Zeera. By profit Old has 60 - 30 = 30
// and Zeera 40 - 20 = 20, while Atta goes last for want of a cost.
test.each<[ProductReport, string[]]>([
  ["Product Performance", ["Atta", "Old", "Zeera"]],
  ["Least Selling Products", ["Zeera", "Old", "Atta"]],
  ["Unsold Products", ["Chai"]],
  ["Product Profitability", ["Old", "Zeera", "Atta"]],
  ["Product Returns", ["Zeera"]],
])("%s ranks %j", (name, products) => {
  const { filename, rows } = buildReport(name, data);
  expect(rows.slice(1).map(([rank, , product]) => [rank, product])).toEqual(
    products.map((product, at) => [at + 1, product]),
  );
  expect(filename).toBe(`${name.toLowerCase().replaceAll(" ", "-")}.csv`);
});

test("a row says where figures are missing", () => {
  const [, atta, old, zeera] = buildReport("Best Selling Products", data).rows;
  expect(atta?.slice(5)).toEqual([
    5,
    0,
    5,
    100,
    "Incomplete",
    "Incomplete",
    "N/A",
    4,
    "2026-03-02",
    "Historical cost missing",
  ]);
  expect(old?.slice(12)).toEqual(["N/A", "2026-03-02", "Complete"]);
  expect(zeera?.slice(5)).toEqual([3, 1, 2, 40, 20, 20, 50, 4, "2026-03-02", "Complete"]);
});

test("the stock is worth what lies there, and the godown holds no more than that", () => {
  // A has min(2.5, 9) = 2.5 in the godown, so its whole cost of 2.5 × 10 = 25 lies there and 0 is
  // left for the shop. B counts as an item without units, and the deleted C is passed over.
  const stock = [
    item(1, "A", { stock: 2.5, godownStock: 9 }),
    item(2, "B", { stock: -3 }),
    item(3, "C", { deletedAt: "2026" }),
  ];
  expect(stockValuation(stock)).toEqual({
    items: 2,
    units: 2.5,
    cost: 25,
    sale: 37.5,
    profit: 12.5,
    withGodown: true,
    godownCost: 25,
    shopCost: 0,
  });
});
