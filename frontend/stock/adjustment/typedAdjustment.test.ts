/*
 * Checks how the typed text of the form becomes a stock adjustment, when it is complete enough to
 * be saved, and how the number of labels is stepped and limited. Each case lays its own changes
 * over an addition of 2.5 to an item with 5 in stock, so it names only what it varies. The
 * functions are called directly, without a screen.
 */
import { expect, test } from "vitest";
import type { CatalogueItem } from "../../catalogue";
import { canPrintLabels, steppedCount } from "./labelCount";
import { adjustmentOf, isComplete, NOTHING_TYPED, removalReasons, type TypedAdjustment } from "./typedAdjustment";

const item = { id: 17, stock: 5 } as CatalogueItem;
const typed = (changes: Partial<TypedAdjustment>) => ({ ...NOTHING_TYPED, quantity: "2.5", ...changes });

test("an adjustment says why, and from whom the goods came", () => {
  const added = { productId: 17, expectedStock: 5, delta: 2.5, reason: "Stock added" };
  expect(adjustmentOf(typed({ supplier: " ABC ", cost: "120.5" }), item)).toEqual({
    ...added,
    newCost: 120.5,
    note: "Supplier: ABC",
  });
  expect(adjustmentOf(typed({ supplier: "ABC", note: " Bill 5 " }), item).note).toBe("Bill 5 · Supplier: ABC");
  // Supplier and cost are typed here too, but a removal passes on neither of them.
  const removed = typed({ kind: "remove", reason: "Theft / Loss", supplier: "ABC", cost: "9", note: "Two boys" });
  expect(adjustmentOf(removed, item)).toEqual({ ...added, delta: -2.5, reason: "Theft / Loss", note: "Two boys" });
});

// 0.0001 is rounded to nothing, and the typographic minus in −3 and −30 makes them no numbers at
// all. Removing 5 of 5 is allowed, removing 6 is not.
test.each<[boolean, Partial<TypedAdjustment>]>([
  [true, {}],
  [false, { quantity: "0.0001" }],
  [false, { quantity: "−3" }],
  [false, { cost: "−30" }],
  [false, { kind: "remove" }],
  [true, { kind: "remove", quantity: "5", reason: "Other" }],
  [false, { kind: "remove", quantity: "6", reason: "Other" }],
  [false, { kind: "remove", reason: "Inspector sample", note: "  " }],
  [true, { kind: "remove", reason: "Inspector sample", note: "Slip 12, Mr Khan" }],
])("can be saved: %j, with %j", (expected, changes) => {
  expect(isComplete(typed(changes), item)).toBe(expected);
  expect(isComplete(typed(changes), undefined)).toBe(false);
});

test("a dealer in farm supplies has reasons of his own", () => {
  // Both counts include "Other", so the farm dealer has three reasons more.
  expect([removalReasons("agri").length, removalReasons("grocery").length]).toEqual([11, 8]);
  expect(removalReasons("agri").at(-1)).toBe("Other");
});

test("1 to 100 labels are printed, and only whole ones", () => {
  // An empty field counts as 1, so one step up gives 2.
  expect([steppedCount("1", -1), steppedCount("100", 1), steppedCount("", 1), steppedCount("7", -1)]).toEqual([
    ...["1", "100", "2", "6"],
  ]);
  expect(steppedCount("10+1", 1)).toBe("10+1");
  expect(["", "0", "2.5", "101", "10+1"].some(canPrintLabels)).toBe(false);
  expect(["1", "100"].every(canPrintLabels)).toBe(true);
});
