/*
 * Checks the list of stock movements: how bills, returns and single movements are merged and
 * ordered, what they sum to, and which rows a filter or search leaves. Each case builds a new list
 * through movementsAtHand and reads one page of it with pageOf. The tests share the fixtures,
 * whose times and quantities are chosen to meet at the edges of days and moments.
 */
import { expect, test } from "vitest";
import type { MovementsAsked } from "../../bridge/figureMethods";
import type { SaleOrder } from "../../records/sale";
import type { SaleReturn } from "../../records/saleReturn";
import type { StockMove } from "../../records/stock";
import { movementsAtHand } from "./stockMovement";

/**
 * The offset is written out, so that the moment is the same in whatever zone the tests run:
 * "11T14:05" is 09:05 UTC.
 */
const at = (time: string) => new Date(`2026-03-${time}:00+05:00`).toISOString();
const RICE = 'Rice, "Super"';
const line = (quantity: number, more = {}) => ({ cartId: "1", name: RICE, sku: "R-1", quantity, ...more });
const orders = [
  { id: "INV-2", time: at("11T14:05"), items: [line(2, { size: "5 kg" })], customerName: "Bilal" },
  { id: "INV-1", time: at("10T23:59"), items: [line(0.2), line(1, { name: "Soap", sku: "S-1" })] },
] as unknown as SaleOrder[];
const returns = [
  { id: "RTN-1", time: at("11T14:05"), items: [line(2, { returnQty: 1 })], returnedBy: "Ali" },
] as unknown as SaleReturn[];
const move = (id: string, type: string, more = {}) =>
  ({ id, type, productId: 1, qty: 0.1, date: "2026-03-11", ...more }) as unknown as StockMove;
/**
 * Movement 1 was written by a sale and must not show up, or the goods of the bill would count
 * twice. Movement 3 has no date and is listed as the oldest, and movement 4 names an article that
 * does not exist.
 */
const moves = [
  move("1", "sale"),
  move("2", "adjustment", { reason: "Counted", user: "Nadia" }),
  move("3", "opening", { date: undefined }),
  move("4", "purchase_return", { productId: 9, qty: -5 }),
];
const articles = [{ id: 1, name: RICE, sku: "R-1" }];

/**
 * Empty texts switch their filters off; a case overrides just what it asks for.
 */
const EVERYTHING = { product: "", type: "", from: "", to: "", search: "", page: 1, pageSize: 50 };
const pageOf = (records: Partial<Parameters<typeof movementsAtHand>[0]>, asked: Partial<MovementsAsked> = {}) => {
  const { list } = movementsAtHand({ orders, returns, moves, articles, ...records });
  return list.page({ ...EVERYTHING, ...asked }, (name) => name === RICE);
};
/**
 * Cuts the row number off the end of an id, so that "sale-INV-2-0" becomes "sale-INV-2" and
 * "move-2-5" becomes "move-2". Two lines of one bill then look alike.
 */
const NAMES = /^(\w+-\w+-\w+|\w+-\w+)-\d+$/;
const idsOf = ({ rows }: ReturnType<typeof pageOf>) => rows.map(({ id }) => id.replace(NAMES, "$1"));

test("bills, returns and movements make one list, the newest first", () => {
  const { rows, totals, otherNames, count } = pageOf({});
  expect(
    rows.map(({ type, ref, productName, variant, qty, party }) => [type, ref, productName, variant, qty, party]),
  ).toEqual([
    ["Sale", "INV-2", RICE, "5 kg", -2, "Bilal"],
    ["Return", "RTN-1", RICE, "", 1, "Ali"],
    ["Adjustment", "Counted", RICE, "", 0.1, "Nadia"],
    ["Purchase_return", "—", "(Unknown)", "", -5, "—"],
    ["Sale", "INV-1", RICE, "", -0.2, "—"],
    ["Sale", "INV-1", "Soap", "", -1, "—"],
    ["Opening", "—", RICE, "", 0.1, "—"],
  ]);
  // In come 1 + 0.1 + 0.1 = 1.2, out go 2 + 5 + 0.2 + 1 = 8.2.
  expect({ totals, count }).toEqual({ totals: { stockIn: 1.2, stockOut: 8.2, net: -7 }, count: 7 });
  expect(otherNames).toEqual(["Soap", "(Unknown)"]);
  // Read from the end, as the sum runs from the oldest row: 0.1, then - 0.2 = -0.1, + 0.1 = 0, + 1
  // = 1 and - 2 = -1. Rounding at each step keeps the 0 exact.
  expect(pageOf({}, { product: RICE }).rows.map(({ running }) => running)).toEqual([-1, 1, 0, -0.1, 0.1]);
  // Seven rows at five a page make two pages, so page 9 falls back to the second.
  expect(pageOf({}, { page: 9, pageSize: 5 }).rows).toEqual(rows.slice(5));
});

test("within a day the quantity runs in the order in which things happened", () => {
  const on = (id: string, time: string, qty: number, date = "2026-03-11") =>
    move(id, "adjustment", { qty, date, createdAt: at(time) });
  // The movements b and a share a moment, so their places in this list decide: b comes first and
  // counts as the later one. The last was entered on the 12th for the 11th, and stands before
  // everything else of that day instead of taking its hour from the next.
  const ofDay = [on("c", "11T18:00", 5), on("b", "11T09:00", -3), on("a", "11T09:00", 10), on("late", "12T10:00", 1)];
  const day = pageOf({ orders: orders.slice(0, 1), returns: [], moves: ofDay }, { product: RICE });
  expect(day.rows.map(({ id, running }) => [id.replace(NAMES, "$1"), running])).toEqual([
    ["move-c", 11],
    ["sale-INV-2", 6],
    ["move-b", 8],
    ["move-a", 11],
    ["move-late", 1],
  ]);
});

// INV-1 was made a minute before midnight, which tests both edges of a day. In "rice inv-1" one
// word fits the name and the other the reference, so the Soap line of the same bill is not found.
test.each<[Partial<MovementsAsked>, string[]]>([
  [{ from: "2026-03-11", to: "2026-03-11" }, ["sale-INV-2", "ret-RTN-1", "move-2", "move-4"]],
  [{ to: "2026-03-10", product: "Soap" }, ["sale-INV-1"]],
  [{ type: "Return" }, ["ret-RTN-1"]],
  [{ until: Date.parse(at("11T14:00")), type: "Sale" }, ["sale-INV-1", "sale-INV-1"]],
  [{ search: "NADIA" }, ["move-2"]],
  [{ search: "rice inv-1" }, ["sale-INV-1"]],
  [{ search: "rice bil" }, ["sale-INV-2"]],
  [{ search: "=soap" }, ["sale-INV-1"]],
  // What no word begins with is looked for within them.
  [{ search: "uper" }, ["sale-INV-2", "ret-RTN-1", "move-2", "sale-INV-1", "move-3"]],
  [{ search: "nothing" }, []],
])("%j", (filter, ids) => {
  expect(idsOf(pageOf({}, filter))).toEqual(ids);
});
