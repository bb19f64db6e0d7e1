/*
 * Checks that the difference shown agrees with the two whole-rupee amounts beside it, and that the
 * drawer's lines count no rupee twice.
 */
import { expect, test } from "vitest";
import { balanceOf, drawerLines, shownDifference } from "./drawer";

// In the first row the true difference is −32.5, but 25,532.5 reads as 25,533, so 25,500 beside it
// must show −33.
test.each([
  [25_500, 25_532.5, -33, "Shortage"],
  [25_550, 25_532.5, 17, "Excess"],
  [25_533, 25_532.5, 0, "Balanced"],
  [25_500.4, 25_500.4, 0, "Balanced"],
])("%d counted and %d expected differ by what is read beside them", (counted, expected, shown, text) => {
  const difference = shownDifference(counted, counted - expected);
  expect([difference, balanceOf(difference).text]).toEqual([shown, text]);
});

test("what came into the drawer and went out of it stands by its name, and each rupee once", () => {
  // The 50 of cashOut already holds the 40 paid to suppliers, so only 10 is left as other cash
  // out.
  const sales = { cashSales: 300, cashReceived: 75 };
  expect(drawerLines({ ...sales, cashExpenses: 20, supplierPayments: 40, cashOut: 50, refunds: 5 })).toEqual({
    cashIn: [
      ["Cash sales", 300],
      ["Cash received", 75],
    ],
    cashOut: [
      ["Expenses", 20],
      ["Supplier payments", 40],
      ["Other cash out", 10],
      ["Cash refunds", 5],
    ],
  });
});
