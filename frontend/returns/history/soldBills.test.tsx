// @vitest-environment jsdom
import { act } from "react";
import { expect, test } from "vitest";
import { localDay } from "../../../shared/day/businessDay";
import { openScreen } from "../../core/testing/openScreen";
import { SalesHistory } from "./SalesHistory";

/**
 * Today's date, since the history opens on the range "today" and would not list a bill of a fixed
 * day.
 */
const day = localDay(Date.now());
const time = new Date().toISOString();
const line = { cartId: "a", productId: null, name: "Soap", sku: "S", price: 100, quantity: 10 };
/**
 * The sums fit together: 1,000 - 100 discount + 45 tax = 945.
 */
const bill = {
  ...{ id: "INV-1", cashier: "Sana", items: [line], subtotal: 1_000, discount: 100, tax: 45, total: 945 },
  ...{ paymentMethod: "Cash", status: "partially_returned", time, businessDate: day },
};
/**
 * Two of the ten pieces come back, a fifth of the bill: 945 / 5 = 189.
 */
const back = {
  ...{ id: "RTN-1", originalOrderId: "INV-1", type: "partial", items: [{ ...line, returnQty: 2 }], refundTotal: 189 },
  ...{ cashRefund: 189, reason: "Torn", time, businessDate: day },
};

test("tax, discounts and what came back stand apart from the sales, and on the bill itself", async () => {
  const { page, texts, until } = await openScreen(<SalesHistory />, {
    stored: { pos_business_day: day, pos_completed_orders: [bill], pos_returns: [back] },
  });
  // The sales are 945 - 189 = 756. Tax stays at 45 because the return names no returned tax, and
  // the discount counts in full whatever came back.
  const sums = ["Rs. 756Total Sales", "Rs. 45Tax Collected", "Rs. 100Discounts", "1Returns"];
  await until(() => expect(texts("[aria-label=Totals] .stat-card")).toEqual(sums));
  // The click opens the bill, whose dialog must show the same three sums.
  await act(async () => page.querySelector<HTMLElement>("tbody tr")?.click());
  const totals = ["Original TotalRs. 945", "Returns-Rs. 189", "Net TotalRs. 756"];
  await until(() => expect(texts("[role=dialog] div")).toEqual(expect.arrayContaining(totals)));
});
