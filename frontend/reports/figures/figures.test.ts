// @vitest-environment jsdom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { localDay } from "../../../shared/day/businessDay";
import { openRealShop } from "../../core/testing/realShop";
import { renderHook } from "../../core/testing/renderHook";
import { until } from "../../core/testing/until";
import { exportReport, unlikeFormula } from "./exportReport";
import { followFigures } from "./followFigures";
import { useFigures } from "./useFigures";
// Fetched only by the first question, they make it a slow one on a busy PC.
import "../../../shared/reports/answerFigures";
import "../../../shared/reports/shopAtHand";

/**
 * Taken once, so that the sales and the period asked for name the same day.
 */
const today = localDay(Date.now());
/**
 * `more` is spread last, so a test can replace any of the defaults.
 */
const sale = (id: string, more = {}) => ({
  id,
  businessDate: today,
  time: new Date().toISOString(),
  total: 100,
  subtotal: 100,
  discount: 0,
  tax: 0,
  paymentMethod: "Cash",
  status: "completed",
  items: [],
  ...more,
});

test("figures follow the shop, and the last ones stay while others are asked for", async () => {
  const shop = await openRealShop({ pos_completed_orders: [sale("1")] });
  // The hook's callback reads this variable at each render, so assigning it changes the question
  // only at the next one.
  let asked = { from: today, to: today };
  const figures = await renderHook(() => useFigures("overview", asked));
  await until(() => expect(figures.current.value?.summary.gross).toBe(100));

  // Two sales of 100 make 200; the question is unchanged, so only the change in the shop can bring
  // the new answer.
  await act(async () => shop.changeOutside({ pos_completed_orders: [sale("1"), sale("2")] }));
  await until(() => expect(figures.current.value?.summary.gross).toBe(200));

  // Expenses are among the followed keys, so this change causes the render that picks up the new
  // period. `isCurrent` is checked as well because the old value stays until the new answer is
  // there.
  asked = { from: "2020-01-01", to: "2020-01-01" };
  await act(async () => shop.changeOutside({ pos_expenses: [] }));
  await until(() => expect(figures.current).toMatchObject({ isCurrent: true, value: { summary: { gross: 0 } } }));
});

test("figures that take long are not asked for again at once", async () => {
  vi.useFakeTimers();
  // Two seconds is more than the one second that counts as quick, so a rest follows.
  const ask = vi.fn(() => new Promise<void>((done) => setTimeout(done, 2_000)));
  const followed = followFigures(ask, () => undefined);
  followed.renew();
  followed.renew();
  // The answer comes at 2,000 ms. Ten times that would be 20,000, so the limit of 15,000 applies
  // and the next question is due at 17,000: not yet at 16,900, but by 17,100. The two renewals
  // made meanwhile bring only one more question.
  await vi.advanceTimersByTimeAsync(16_900);
  expect(ask).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(200);
  expect(ask).toHaveBeenCalledTimes(2);
  followed.end();
  vi.useRealTimers();
});

test("an exported report is safe to open in a spreadsheet, and reads as its file always did", async () => {
  await openRealShop({
    pos_completed_orders: [sale("1", { customerName: "=HYPERLINK(1)", cashier: "Ali" })],
    pos_products: [{ id: 1, name: "Shirt", attributes: {} }],
    pos_variants: [{ id: 11, productId: 1, sku: "S", stock: 3, attributes: { size: "XL" } }],
  });
  // Catches each file where the page would make a link to it; the click is silenced below so that
  // nothing is downloaded.
  const saved: Blob[] = [];
  vi.stubGlobal("URL", { createObjectURL: (blob: Blob) => saved.push(blob), revokeObjectURL: () => undefined });
  vi.spyOn(HTMLAnchorElement.prototype, "click").mockReturnValue();
  await exportReport({ name: "Sales Register", from: "", to: "" }, "csv");
  const text = await saved[0]?.text();
  expect(text?.split("\r\n")[1]).toContain(`"'=HYPERLINK(1)","Ali","Cash"`);
  await exportReport({ name: "Sales by Size", from: "", to: "" }, "csv");
  // This report is one of the plain ones, with bare line feeds between its rows.
  expect(await saved[1]?.text()).toBe(`"Size","Sold","Revenue","Share %","In stock"\n"XL","0","0","0","3"`);
  // After the sign, digits, spaces and hyphens alone mark a phone number or an amount, which stays
  // as it is. The number -5 is no text and passes through.
  expect(["+92 300-1234567", "-5", "@home", -5].map(unlikeFormula)).toEqual(["+92 300-1234567", "-5", "'@home", -5]);
});
