// @vitest-environment jsdom
import { expect, test } from "vitest";
import { clockQuestion } from "../../core/clock";
import { openScreen } from "../../core/testing/openScreen";
import { ClockWarning } from "./ClockWarning";

const DAY = 86_400_000;
/**
 * A completed bill dated so many days from now: -1 is yesterday, 365 is about a year ahead.
 * Counting from now keeps the tests independent of the day they run on.
 */
const sold = (id: string, days: number) => {
  const time = new Date(Date.now() + days * DAY).toISOString();
  return { id, items: [], subtotal: 10, total: 10, paymentMethod: "Cash", status: "completed", time };
};

test("once the administrator says so, a bill from when the clock was ahead blames the right clock no more", async () => {
  const bills = [sold("INV-1", -1), sold("INV-2", 365)];
  const { shop, page, press, until } = await openScreen(<ClockWarning />, { stored: { pos_completed_orders: bills } });
  await until(() => expect(page.textContent).toContain("This PC's date is wrong."));
  expect(clockQuestion()).toBeDefined();
  await press("No, it is");
  // The answer stores the span from now up to INV-2, which then no longer counts. INV-1 is from
  // yesterday, so nothing is left to warn of.
  await until(() => expect(page.textContent).toBe(""));
  expect(clockQuestion()).toBeUndefined();

  // Another one is news again.
  shop.changeOutside({ pos_completed_orders: [...bills, sold("INV-3", 700)] });
  // At 700 days INV-3 lies beyond the stored span, which ends at 365.
  await until(() => expect(page.textContent).toContain("This PC's date is wrong."));
});

test("a cashier reads the warning alone", async () => {
  const stored = { pos_completed_orders: [sold("INV-1", 365)] };
  const { page, until } = await openScreen(<ClockWarning />, { stored, user: { role: "cashier" } });
  await until(() => expect(page.textContent).toContain("This PC's date is wrong."));
  // The answer is the warning's one button, and it is drawn for administrators only.
  expect(page.querySelector("button")).toBeNull();
});
