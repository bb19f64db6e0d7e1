/*
 * Checks the inventory's calculations without rendering a screen: addresses, product lines, the
 * size chart, batch expiry and serial units. Most tests make items with `item`, pass them to the
 * functions under test and compare the results with figures worked out by hand. A counter shared
 * by the tests gives the items their ids.
 */
import { expect, test } from "vitest";
import { withTimes } from "../../../shared/day/recordTime";
import { costValue } from "../../../shared/money/costValue";
import type { SaleOrder } from "../../../shared/records/sale";
import type { SaleReturn } from "../../../shared/records/saleReturn";
import type { WarrantyClaim } from "../../../shared/records/stock";
import { type CatalogueItem, productRows } from "../../catalogue";
import { batchesIn, batchReader, expiringBatches, packTitle } from "../expiry/expiryRows";
import { stockedItemText } from "./goods/stockedItems";
import { openedState, returnAddress } from "./inventoryAddress";
import { latestSales, returnedLines, serialUnits } from "./serials/serialUnits";
import { chartPlan, sizeGrid, sizeTable } from "./sizes/sizeGrid";
import { isDraftRow, rowColors, rowPlaces, rowPrices, rowSizes, rowStatus } from "./stockRow";

let lastId = 0;
/**
 * Makes an item with a fresh id and sku on each call, with `more` overriding the defaults. The
 * cast hides fields that are left out, so they are undefined unless a test sets them.
 */
const item = (more: Partial<CatalogueItem>) => {
  lastId += 1;
  const color = { name: "", hex: "" };
  const empty = {
    id: lastId,
    headerId: 1,
    name: "Kurta",
    sku: `K${lastId}`,
    category: "Men",
    brand: "",
    size: "",
    color,
  };
  return {
    ...empty,
    price: 100,
    cost: 0,
    stock: 5,
    godownStock: 0,
    lowStockLimit: 2,
    status: "Active",
    ...more,
  } as CatalogueItem;
};
const red = { name: "Red", hex: "#f00" };
const blue = { name: "Blue", hex: "#00f" };

// A stock link clears every filter but the draft and switches to variants. "stock=all" is no such
// link, so its brand stays. "view=size", "draft=Draft" and "status=low" aren't accepted from an
// address and fall back to the defaults.
test.each([
  ["stock=alerts&search=abc&category=Men", { status: "Low Stock", search: "", category: "" }, "variant"],
  ["stock=out&draft=Active&status=In+Stock", { status: "Out of Stock", draft: "Active" }, "variant"],
  ["stock=all&brand=Indus", { status: "all", brand: "Indus" }, "product"],
  ["view=size&draft=Draft&status=low", { status: "all", draft: "" }, "product"],
  ["view=expiry&status=In+Stock", { status: "In Stock" }, "expiry"],
])("/inventory?%s opens with its filters, and a purchase leads back to them", (address, filters, view) => {
  const state = openedState(new URLSearchParams(address));
  expect(state).toMatchObject({ filters, view });
  // The way back names no stock link. Its effect is already in the filters and the view, so
  // opening the address again must give an equal state.
  const [path, search] = returnAddress(state).split("?");
  expect([path, openedState(new URLSearchParams(search))]).toEqual(["/inventory", state]);
});

test("a product's line sums up its variants", () => {
  const draft = { status: "Inactive" } as const;
  // The first product has three variants, with the other product's item between them, so they must
  // be grouped by `headerId` and not by their order.
  const [row, other] = productRows(
    [
      item({ stock: 1.1, size: "S", color: red, price: 90.5, ...draft }),
      item({ stock: 2.2, size: "M", color: blue, lowStockLimit: 1, ...draft }),
      item({ headerId: 2, stock: 7, godownStock: 3, lowStockLimit: 7 }),
      item({ stock: 0, size: "S", color: red, lowStockLimit: 0.2, ...draft }),
    ],
    "product",
  );
  if (!row || !other) throw new Error("There are two products.");
  // The stocks add up to 3.3 and the limits to 3.2, so the sum is just in stock, though the first
  // variant alone, 1.1 against 2, is low. The repeated size S is listed once.
  expect([rowStatus(row), rowPrices(row), rowSizes(row), isDraftRow(row)]).toEqual([
    "In Stock",
    "Rs. 90.5 – 100",
    "S, M",
    true,
  ]);
  expect(rowColors(row)).toEqual([red, blue]);
  // A stock equal to its limit, 7 and 7, already counts as low. The shop's share is 7 - 3 = 4.
  expect([rowStatus(other), rowPrices(other), rowSizes(other), rowPlaces(other)]).toEqual([
    "Low Stock",
    "Rs. 100",
    "—",
    "Shop\u00a04 · Godown\u00a03",
  ]);
  expect(stockedItemText({ ...other.items[0], size: "M", color: blue }, "Store")).toBe(
    "Kurta — M / Blue (Shop: 4, Store: 3)",
  );
  expect(stockedItemText(other.items[0], null)).toBe("Kurta (Stock: 7)");
});

test("the size chart has a line for each colour and counts what its cells hide", () => {
  const items = [
    item({ name: "Shirt", headerId: 2, size: "10", stock: -2 }),
    item({ name: "Shirt", headerId: 2, size: "9", stock: 4 }),
    item({ size: "M", color: red, stock: 3 }),
    item({ size: "M", color: red, stock: 4 }),
    item({ size: "S", color: blue, stock: 1 }),
    item({ stock: 50 }),
  ];
  // Listed sizes come first in their given order, then the unlisted ones by number, as text order
  // would put 10 before 9. No item has size L, so it gets no column.
  const plan = chartPlan(items, ["S", "M", "L"]);
  const grid = sizeGrid(items, plan);
  // The shirt at -2 is the one out of stock and takes nothing off the totals: its line gives 4 and
  // size 10 gives 0. The item with 50 has no size and stays out of the grid.
  expect(grid).toMatchObject({ outOfStock: 1, total: 9 });
  expect(sizeTable(grid)).toEqual([
    ["Article", "Color", "Category", "S", "M", "9", "10", "Total"],
    ["Kurta", "Blue", "Men", 1, undefined, undefined, undefined, 1],
    ["Kurta", "Red", "Men", undefined, 4, undefined, undefined, 7],
    ["Shirt", "", "Men", undefined, undefined, 4, -2, 4],
    ["Total per size", "", "", 1, 4, 4, 0, 9],
  ]);
  // The plan was made from all items, but the columns follow the items shown: just the blue S has
  // a size here.
  expect(sizeTable(sizeGrid(items.slice(4), plan))[0]).toEqual(["Article", "Color", "Category", "S", "Total"]);
});

test("batches expire at the end of their last day, and an unreadable date counts as today", () => {
  const batch = (expiry: string, stock = 1) => item({ expiry, stock, cost: 10.4 });
  const items = ["2026-06-30", "soon", "2026-03", "2026-03-30", "2026-04-30"].map((expiry) => batch(expiry));
  const batches = expiringBatches([...items, batch("2020-01-01", 0)], batchReader("2026-03-31"));
  // Soonest first, counted from 31 March. A date without a day lasts to the end of its month, so
  // "2026-03" gives 0, as does "soon". 30 June is 30 + 31 + 30 = 91 days away. The batch without
  // stock is left out.
  expect(batches.map(({ days }) => days)).toEqual([-1, 0, 0, 30, 91]);
  const counts = (["expired", "near", "report", "all"] as const).map((window) => batchesIn(batches, window).length);
  expect(counts).toEqual([1, 4, 4, 5]);
  // Rounding comes after the sum: three at 10.4 are 31.2 and give 31, where rounding each one
  // first would give 30.
  expect([costValue(items.slice(0, 1)), costValue(items.slice(0, 3))]).toEqual([10, 31]);

  const syrup = { name: "Syrup", baseLabel: "120 ML", variantLabel: "120 ML · Batch B7", batch: "B7" };
  expect(packTitle(item(syrup))).toBe("Syrup (120 ML)");
});

test("a unit is where its stock and its newest bill say", () => {
  const unit = (serial: string, stock: number) => item({ serial, stock });
  // Bills refer to these by position. Serial C appears twice as two different products, and the
  // last item has no serial, so six items give five units.
  const units = [unit("A", 1), unit("B", 1), unit("C", 0), unit("D", 0), unit("C", 1), item({})];
  // The bill's own id also goes into the line's cart id, so "old-1" is unit B on the old bill.
  const bill = (id: string, ...sold: number[]) => ({
    id,
    time: "2026-01-05T10:00:00Z",
    items: sold.map((place) => ({ cartId: `${id}-${place}`, productId: units[place]?.id, warrantyUntil: id })),
  });
  // Both bills have the same time, and the one listed first counts as the newest: unit C is on
  // both and shows "new".
  const orders = withTimes([bill("new", 2), bill("old", 1, 2)] as unknown as SaleOrder[]);
  // The return covers both lines of the old bill. B becomes returned, but C stays sold, because
  // its newest bill is another one.
  const back = { originalOrderId: "old", items: [{ cartId: "old-1" }, { cartId: "old-2" }] } as SaleReturn;
  const claims = [{ id: "WC-1", serial: "C" } as WarrantyClaim];
  const history = { sales: latestSales(orders), returned: returnedLines(withTimes([back])), claims };
  // Sales follow the product's id, so the second C shows none. Claims follow the serial, so both
  // show the one claim. D has neither stock nor a bill and is simply out.
  const shown = serialUnits(units, history).map(({ status, sale, claims }) => [status, sale?.order.id, claims.length]);
  expect(shown).toEqual([
    ["In stock", undefined, 0],
    ["Returned", "old", 0],
    ["Sold", "new", 1],
    ["Out", undefined, 0],
    ["In stock", undefined, 1],
  ]);
});
