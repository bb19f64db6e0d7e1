/*
 * Checks the stock timeline from the merging of its sources to the text of the spreadsheet. Most
 * tests read one shared list, which movementRows builds from two sales, a return and four stored
 * movements. The test of a single day builds its own, as it needs movements with a time of entry.
 */
import { expect, test } from "vitest";
import type { StockMove } from "../../../shared/records/stock";
import type { CatalogueItem } from "../../catalogue";
import type { TimedReturn, TimedSale } from "../../core/providers/orders";
import { movementCsv } from "./movementCsv";
import { filteredMovements, movementRows, movementTotals, runningQuantities } from "./movements";

/**
 * The offset is written out, so that a time means the same instant on whichever machine the tests
 * run.
 */
const at = (time: string) => new Date(`2026-03-${time}:00+05:00`);
/**
 * The comma and the quotes in the name are there for the CSV test, which expects them escaped.
 */
const line = (quantity: number, more = {}) => ({ cartId: "1", name: 'Rice, "Super"', sku: "R-1", quantity, ...more });
const sales = [
  { id: "INV-2", time: at("11T14:05"), items: [line(2)], customerName: "Bilal" },
  { id: "INV-1", time: at("10T23:59"), items: [line(0.2), line(1, { cartId: "2", name: "Soap", sku: "S-1" })] },
] as TimedSale[];
const returns = [
  { id: "RTN-1", time: at("11T14:05"), items: [line(2, { returnQty: 1 })], returnedBy: "Ali" },
] as TimedReturn[];
/**
 * Without createdAt a movement counts from the beginning of its day: below that day's bills, but
 * above a bill of 23:59 the evening before.
 */
const move = (id: string, type: string, more = {}) => ({
  id,
  type,
  productId: 1,
  qty: 0.1,
  date: "2026-03-11",
  ...more,
});
/**
 * The first is left out of the list, as sales are shown by their bills. The third has no day and
 * falls back to time 0, so it comes last. The fourth is of a product that the catalogue doesn't
 * have.
 */
const moves = [
  move("1", "sale"),
  move("2", "adjustment", { reason: "Counted", user: "Nadia" }),
  move("3", "opening", { date: undefined }),
  move("4", "purchase_return", { productId: 9, qty: -5 }),
] as unknown as StockMove[];
const products = [{ id: 1, name: 'Rice, "Super"', sku: "R-1" }] as CatalogueItem[];
const rows = movementRows(sales, returns, moves, products);

test("bills, returns and movements make one list, the newest first", () => {
  expect(rows.map(({ id, type, qty, party }) => [id, type, qty, party])).toEqual([
    ["sale-INV-2-1", "Sale", -2, "Bilal"],
    ["ret-RTN-1-1", "Return", 1, "Ali"],
    ["move-2", "Adjustment", 0.1, "Nadia"],
    ["move-4", "Purchase_return", -5, "—"],
    ["sale-INV-1-1", "Sale", -0.2, "—"],
    ["sale-INV-1-2", "Sale", -1, "—"],
    ["move-3", "Opening", 0.1, "—"],
  ]);
  expect(rows[3]).toMatchObject({ productName: "(Unknown)", sku: "—" });
  // In: 1 + 0.1 + 0.1 = 1.2. Out: 2 + 5 + 0.2 + 1 = 8.2.
  expect(movementTotals(rows)).toEqual({ stockIn: 1.2, stockOut: 8.2, net: -7 });
  // Counted from the oldest up, passing over other products: 0.1, less 0.2, plus 0.1, plus 1, less
  // 2. The quantity may fall below zero on the way.
  const running = runningQuantities(rows, 'Rice, "Super"');
  expect([...running].map(([{ id }, quantity]) => [id, quantity])).toEqual([
    ["move-3", 0.1],
    ["sale-INV-1-1", -0.1],
    ["move-2", 0],
    ["ret-RTN-1-1", 1],
    ["sale-INV-2-1", -1],
  ]);
});

test("within a day the quantity runs in the order in which things happened", () => {
  const on = (id: string, time: string, qty: number, date = "2026-03-11") =>
    move(id, "adjustment", { qty, date, createdAt: at(time).toISOString() }) as unknown as StockMove;
  // "b" and "a" have the same time and keep the order they came in, so "a" counts as the earlier.
  // "late" was entered the day after its date and therefore opens the 11th: 1, then 11, 8, 6 after
  // the sale, and 11.
  const ofDay = [on("c", "11T18:00", 5), on("b", "11T09:00", -3), on("a", "11T09:00", 10), on("late", "12T10:00", 1)];
  const day = movementRows(sales.slice(0, 1), [], ofDay, products);
  const running = runningQuantities(day, 'Rice, "Super"');
  expect(day.map((row) => [row.id, running.get(row)])).toEqual([
    ["move-c", 11],
    ["sale-INV-2-1", 6],
    ["move-b", 8],
    ["move-a", 11],
    ["move-late", 1],
  ]);
});

// The last day counts to its end, so a bill of 23:59 on the 10th is found. The words of a search
// may stand in different fields, here the product's name and the bill's number.
test.each([
  [{ from: "2026-03-11", to: "2026-03-11" }, ["sale-INV-2-1", "ret-RTN-1-1", "move-2", "move-4"]],
  [{ to: "2026-03-10", product: "Soap" }, ["sale-INV-1-2"]],
  [{ type: "Return" }, ["ret-RTN-1-1"]],
  [{ search: "NADIA" }, ["move-2"]],
  [{ search: "rice inv-1" }, ["sale-INV-1-1"]],
])("%j", (filter, ids) => {
  const everything = { product: "", type: "", from: "", to: "", search: "" };
  expect(filteredMovements(rows, { ...everything, ...filter }).map(({ id }) => id)).toEqual(ids);
});

test("a spreadsheet gets every cell in quotes", () => {
  const [header, sale] = movementCsv(rows.slice(0, 1)).split("\n");
  expect(header).toBe('"Date","Time","Product","Barcode","Type","Ref","Party","In","Out"');
  expect(sale).toContain(',"Rice, ""Super""","R-1","Sale","INV-2","Bilal","","2"');
});
