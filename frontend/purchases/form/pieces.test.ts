/*
 * Checks how typed quantities with free goods become pieces and texts again, and that their total
 * survives storing. A plus sign parts what is paid for from what is free, and `qty` includes both.
 */
import { expect, test } from "vitest";
import { lineCost, withStoredCost } from "../../../shared/events/purchaseCost";
import { piecesOf, piecesText } from "./pieces";
import { atShare, emptyLine } from "./purchaseEntry";

test.each([
  ["10", 1, 10, "10"],
  ["10+1", 1, 11, "10+1"],
  ["10+", 1, 10, "10"],
  ["2.5+0.5", 1, 3, "2.5+0.5"],
  ["", 1, 0, "0"],
  // Of a kilo, and whatever the word stands behind.
  ["250+50gram", 1, 0.3, "0.25+0.05"],
  ["250gram+50", 1, 0.3, "0.25+0.05"],
  // In cartons.
  ["10+1", 10, 110, "100+10"],
  ["10+1+1", 1, undefined, undefined],
  ["−3", 1, undefined, undefined],
])("%j in packs of %i is %j pieces, which stand there as %j", (typed, size, qty, text) => {
  const pieces = piecesOf(typed, { unit: "Kg" }, size);
  expect([pieces?.qty, pieces && piecesText(pieces)]).toEqual([qty, text]);
});

test("cartons are shown where all of them are whole, the free ones too", () => {
  // In packs of ten, 110 with 10 free are 10 paid and 1 free. Of 115 with 5 free, the paid 110
  // fill 11 packs but the free ones only half a pack, so nothing is shown.
  const shown = (qty: number, free?: number) => piecesText({ qty, free }, 10);
  expect([shown(110, 10), shown(30), shown(115, 5), shown(35), shown(0)]).toEqual(["10+1", "3", "", "", ""]);
});

test.each([
  [11, 1, 41.67, 416.7],
  // With four decimals, these would cost two paisa more.
  [1_100, 100, 9.37, 9_370],
  [11_000, 1_000, 3.33, 33_300],
])("%i pieces of which %i are free at Rs. %d cost Rs. %d, also once they are stored", (qty, free, cost, total) => {
  // The free pieces are spread over the price: 10 × 41.67 = 416.70 is shared by 11 pieces, and
  // storing that share must not change the total.
  const { key, ...line } = atShare({ ...emptyLine(), qty, free, cost });
  expect(line).not.toHaveProperty("free");
  const stored = withStoredCost(line);
  expect([lineCost(line), lineCost(stored), withStoredCost(stored)]).toEqual([total, total, stored]);
});
