/*
 * Puts made-up March histories of one phone, sold on the 5th, to `refuseBoughtBack` and checks
 * whether its return is refused. A case names the purchase that the refusal must quote, or
 * undefined where the return must go through. The first table varies what happened to the stock,
 * the second varies when a move was entered against the day it is dated.
 */
import { expect, test } from "vitest";
import type { Variant } from "../records/product";
import type { CartLine, SaleOrder } from "../records/sale";
import type { StockMove, StockMoveType } from "../records/stock";
import { refuseBoughtBack } from "./boughtBack";

/**
 * The rows share one serial number, so moves of row 1 and row 2 count as the same phone's history.
 */
const row = (id: number, stock: number) =>
  ({ id, stock, attributes: { serial_imei: "356938035643809" } }) as unknown as Variant;
/**
 * It carries no serial of its own, so the number has to be found through row 1.
 */
const line = (quantity: number) => ({ cartId: "1", productId: 1, quantity }) as CartLine;
const date = (day: number) => `2026-03-${String(day).padStart(2, "0")}`;
const bill = { id: "INV-1", time: `${date(5)}T12:00:00.000Z`, items: [] } as unknown as SaleOrder;
/** On a day of March: sales, purchases and their corrections of the row 1, or of the same phone entered again. */
const move = (day: number, type: StockMoveType, qty: number, productId = 1) =>
  ({
    ...{ createdAt: `${date(day)}T12:00:00.000Z`, date: date(day), type, qty, productId },
    reason: `Receive purchase PUR-${day}`,
  }) as StockMove;
const came = move(1, "purchase", 1);
/**
 * It has the very time of the bill, and only a later time counts as after it.
 */
const sold = move(5, "sale", -1);

// Refusing takes a positive sum since the sale: -1 on the 7th and 1 on the 8th come to 0. A row
// with 4 in stock or a line of 2 is passed over, and a history without a sale proves nothing.
test.each<[string, StockMove[], string | undefined, Variant[]?, number?]>([
  ["that the customer still has", [came, sold], undefined],
  ["that was bought back", [came, sold, move(8, "purchase", 1)], "PUR-8"],
  [
    "that was bought back as a new one, and sold again",
    [sold, move(8, "purchase", 1, 2), move(9, "sale", -1)],
    "PUR-8",
  ],
  ["whose purchase was corrected", [came, sold, move(7, "purchase", -1), move(8, "purchase", 1)], undefined],
  ["that came by mistake", [came, sold, move(7, "purchase", 1), move(8, "purchase", -1)], undefined],
  ["whose row has several in stock", [came, sold, move(8, "purchase", 1)], undefined, [row(1, 4)]],
  ["whose row was sold twice in a row", [move(3, "sale", -1), sold, move(8, "purchase", 1)], undefined],
  ["that came by mistake, and was counted", [came, sold, move(8, "purchase", 1), move(9, "audit", -1)], undefined],
  ["of a line with two", [came, sold, move(8, "purchase", 1)], undefined, undefined, 2],
  ["from an old program", [move(8, "purchase", 1)], undefined],
])("a phone %s", (_what, moves, purchase, variants = [row(1, 0), row(2, 1)], quantity = 1) => {
  const giveBack = () => refuseBoughtBack(bill, [line(quantity)], { variants, moves });
  if (purchase) expect(giveBack).toThrow(`IMEI 356938035643809 can't come back on this bill: the shop has bought it`);
  if (purchase) expect(giveBack).toThrow(purchase);
  else expect(giveBack).not.toThrow();
});

/** Entered at another time than its date. */
const entered = (time: string, change: StockMove) => ({ ...change, createdAt: `2026-03-${time}:00.000Z` });
/**
 * Taken as it stands, this time would put all moves after the bill; only the business date still
 * tells the 1st from the 8th.
 */
const WITHOUT_CLOCK = "2015-01-01T00:10:00.000Z";

// A later time alone isn't enough: a purchase entered on the 8th but dated the 4th doesn't count.
// Where the date was moved, -1 and 1 entered on the 9th cancel out by time, though by date 1 is
// left.
test.each<[string, StockMove[], string | undefined, Partial<SaleOrder>?]>([
  ["was entered in the evening", [sold, entered("05T16:00", move(5, "purchase", 1))], undefined],
  ["was entered days later", [sold, entered("08T09:00", move(4, "purchase", 1))], undefined],
  [
    "was entered a moment before, at a PC whose clock is ahead",
    [entered("05T12:08", move(5, "purchase", 1)), sold],
    undefined,
  ],
  [
    "got a later date afterwards",
    [came, sold, entered("09T09:00", move(1, "purchase", -1)), entered("09T09:00", move(8, "purchase", 1))],
    undefined,
  ],
  [
    "was corrected after the phone was bought back",
    [came, sold, move(8, "purchase", 1), ...[-1, 1].map((qty) => entered("09T09:00", move(1, "purchase", qty)))],
    "PUR-8",
  ],
  ["is older than a sale without a clock", [came, sold], undefined, { time: WITHOUT_CLOCK }],
  ["came after a sale without a clock", [came, sold, move(8, "purchase", 1)], "PUR-8", { time: WITHOUT_CLOCK }],
])("a phone comes back or not, where the supplier's bill %s", (_what, moves, purchase, change) => {
  const sale = { ...bill, businessDate: date(5), ...change };
  const giveBack = () => refuseBoughtBack(sale, [line(1)], { variants: [row(1, 0)], moves });
  if (purchase) expect(giveBack).toThrow(purchase);
  else expect(giveBack).not.toThrow();
});
