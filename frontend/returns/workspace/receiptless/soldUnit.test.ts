/*
 * Checks `unitStillSold` against short histories of one phone, where the name of a case says what
 * happened to it. The helpers build partial records and cast them, with days of one month as plain
 * numbers.
 */
import { expect, test } from "vitest";
import type { CartLine, SaleOrder } from "../../../../shared/records/sale";
import type { SaleReturn } from "../../../../shared/records/saleReturn";
import type { StockMove, StockMoveType } from "../../../../shared/records/stock";
import { unitStillSold } from "./soldUnit";

/**
 * Two digits keep the days in order as text: without them, day 10 would sort before day 2.
 */
const date = (day: number) => `2026-03-${String(day).padStart(2, "0")}`;
const at = (day: number) => `${date(day)}T12:00:00.000Z`;
/**
 * More than one on a line means that the row stands for several, which the last case needs.
 */
const line = (productId: number, quantity = 1) => ({ cartId: `${productId}-`, productId, quantity }) as CartLine;
/**
 * The day is in the id, so `INV-6` is the bill of day 6.
 */
const sold = (day: number, ...items: CartLine[]) =>
  ({ id: `INV-${day}`, time: at(day), businessDate: date(day), items }) as SaleOrder;
/**
 * May name the other row than the sale did: both are in `ROWS` and count as the same phone.
 */
const back = (day: number, productId: number) => ({ time: at(day), items: [line(productId)] }) as SaleReturn;
/** On the date that it has, or entered later. */
const moved = (day: number, qty: number, type: StockMoveType, entered = at(day)) =>
  ({ createdAt: entered, date: date(day), qty, type }) as StockMove;
/**
 * Four hours after the noon at which `sold(2)` is dated, but on the same date.
 */
const EVENING = `${date(2)}T16:00:00.000Z`;
/**
 * Years before the business date of its bill. Sorted by the clock, that bill would come first; the
 * case expects it as the last sale, so the day has to count before the time.
 */
const WITHOUT_CLOCK = "2015-01-01T00:10:00.000Z";

/** Both rows have the number of one phone: the first was deleted. */
const ROWS = new Set([1, 2]);
// After the name come the sales, the returns, the stock moves and the id of the expected bill. In
// "came back and was sold again" the bills are listed in the wrong order on purpose of sorting:
// day 2 comes first, the return of day 4 lies before day 6, and nothing follows, so `INV-6`
// remains. Two sales with nothing in between give undefined.
test.each<[string, SaleOrder[], SaleReturn[], StockMove[], string | undefined]>([
  ["nobody has sold", [sold(2, line(3))], [], [], undefined],
  ["was sold, beside other goods", [sold(2, line(3), line(1))], [], [moved(2, -1, "sale")], "INV-2"],
  ["came back with its bill or without", [sold(2, line(1))], [back(3, 2)], [], undefined],
  ["came back in an old program", [{ ...sold(2, line(1)), status: "returned" }], [], [], undefined],
  ["was entered again as it came back", [sold(2, line(1))], [], [moved(3, 1, "opening")], undefined],
  ["is on a corrected purchase", [sold(2, line(1))], [], [moved(3, -1, "purchase"), moved(3, 1, "purchase")], "INV-2"],
  ["came back and was sold again", [sold(6, line(2)), sold(2, line(1))], [back(4, 1)], [], "INV-6"],
  ["was bought back and sold again", [sold(2, line(1)), sold(6, line(2))], [], [moved(4, 1, "purchase")], "INV-6"],
  ["came on a bill of the evening", [sold(2, line(1))], [], [moved(2, 1, "purchase", EVENING)], "INV-2"],
  ["came on a bill that was entered late", [sold(2, line(1))], [], [moved(1, 1, "purchase", at(5))], "INV-2"],
  [
    "was bought back on a bill that was entered late",
    [sold(2, line(1)), sold(6, line(2))],
    [],
    [moved(4, 1, "purchase", at(7))],
    "INV-6",
  ],
  [
    "was bought back and sold by a PC without a clock",
    [sold(2, line(1)), { ...sold(6, line(2)), time: WITHOUT_CLOCK }],
    [],
    [moved(1, 1, "purchase"), moved(4, 1, "purchase")],
    "INV-6",
  ],
  ["stands for several, sold one by one", [sold(2, line(1)), sold(6, line(1))], [], [], undefined],
  ["stands for several, sold at once", [sold(2, line(1, 2))], [], [], undefined],
])("the bill of a phone that %s", (_what, sales, returns, moves, bill) => {
  // Without a bill the chain gives undefined, which is what those cases expect.
  expect(unitStillSold(ROWS, { sales, returns, moves })?.bill.id).toBe(bill);
});
