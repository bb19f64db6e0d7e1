/*
 * Pins the exact texts people read for money, unit prices, dates, codes and ids, including what
 * appears when the input is missing or unreadable.
 */
import { expect, test } from "vitest";
import { paymentLabel } from "../../../shared/sale/paymentLabel";
import { statusLabel } from "../../../shared/sale/statusLabel";
import { formatDate, formatDateTime, readableId } from "./format";
import { formatMoney, formatUnitPrice } from "./rupees";

// Halves round upwards, not away from zero: 2.5 becomes 3 but -2.5 becomes -2. An amount that
// rounds to zero, such as -0.4, must lose its minus sign too.
test.each([
  [1250, "Rs. 1,250"],
  [-40, "-Rs. 40"],
  [2.5, "Rs. 3"],
  [-2.5, "-Rs. 2"],
  [-0.4, "Rs. 0"],
  ["1234567.5", "Rs. 1,234,568"],
  ["much", "Rs. 0"],
  [undefined, "Rs. 0"],
])("money: %j", (amount, expected) => {
  expect(formatMoney(amount)).toBe(expected);
});

test("unit prices show paisa only where there are some, and the unit of loose goods", () => {
  expect(formatUnitPrice(12.5, { unit: "Kg" })).toBe("Rs. 12.50/kg");
  expect(formatUnitPrice(1250, { unit: "Kg", loose: false })).toBe("Rs. 1,250");
  // 12.001 is no whole number, so it gets two decimals even though they come out as zeros.
  expect(formatUnitPrice(12.001)).toBe("Rs. 12.00");
});

test("dates and times look alike on every PC", () => {
  expect(formatDate("2025-03-09")).toBe("9 Mar 2025");
  // 20:00 UTC on 8 March is already 01:00 on 9 March at UTC+5, so the later day is expected.
  expect(formatDate("2025-03-08T20:00:00Z")).toBe("9 Mar 2025");
  expect([null, "", "soon", "2025-13-01"].map(formatDate)).toEqual(["—", "—", "—", "—"]);
  expect(formatDateTime(new Date(2025, 0, 5, 21, 7))).toBe("5 Jan 2025, 9:07 PM");
  expect(formatDateTime(new Date(2025, 0, 5, 12, 5))).toBe("5 Jan 2025, 12:05 PM");
  // The second argument supplies the day and the first only the time: half past midnight on 6
  // January still appears under 5 January.
  expect(formatDateTime(new Date(2025, 0, 6, 0, 30), "2025-01-05")).toBe("5 Jan 2025, 12:30 AM");
  expect(formatDateTime("soon", "2025-01-05")).toBe("—");
});

test("codes become words", () => {
  expect([" KISSAN ", "voucher", "", undefined].map(paymentLabel)).toEqual(["Kissan Card", "Voucher", "Cash", "Cash"]);
  expect(statusLabel("FULLY_RETURNED")).toBe("Fully Returned");
  expect(readableId("RCV-1b4e28ba-2fa1-11d2-883f-0016d3cca427")).toBe("RCV-1b4e28ba");
  // The digits between the prefix and the last part are dropped, and the text around the id stays
  // as it was.
  expect(readableId("Return RTN-1735632000000-k3f9a2 (order INV-9)")).toBe("Return RTN-K3F9A2 (order INV-9)");
});
