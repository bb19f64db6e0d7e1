/*
 * Checks which returns count as cancellations and which bills a business day may still cancel, on
 * small literal records.
 */
import { expect, test } from "vitest";
import { canCancelOrderToday, isOrderCancellation } from "./cancellations";

test("a cancellation is known by its marks or its batch", () => {
  expect(isOrderCancellation({ orderCancellation: true })).toBe(true);
  expect(isOrderCancellation({ reason: "Wrong customer [Batch-1f2e]" })).toBe(true);
  // The batch pattern needs at least one character after the hyphen.
  expect(isOrderCancellation({ reason: "Wrong customer [Batch-]" })).toBe(false);
});

test("only this counter's whole bills of the day can be cancelled", () => {
  // Three or more hours ahead of UTC this time is already 11 March, yet the business date decides.
  const bill = { status: "completed", businessDate: "2024-03-10", time: "2024-03-10T21:00:00Z" } as const;
  expect(canCancelOrderToday(bill, "2024-03-10")).toBe(true);
  expect(canCancelOrderToday(bill, "2024-03-11")).toBe(false);
  expect(canCancelOrderToday({ ...bill, mirrored: true }, "2024-03-10")).toBe(false);
  expect(canCancelOrderToday({ ...bill, status: "partially_returned" }, "2024-03-10")).toBe(false);
});
