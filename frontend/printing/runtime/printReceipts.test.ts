// @vitest-environment jsdom
import { expect, onTestFinished, test, vi } from "vitest";
import type { PageSize } from "../../../shared/bridge/printMethods";
import type { SaleReturn } from "../../../shared/records/saleReturn";
import { showToast } from "../../core/showToast";
import { openRealShop, type StoredForTest } from "../../core/testing/realShop";
import type { PrintableOrder } from "../receipt/receiptData";
import { openCashDrawerAfterSale } from "./cashDrawer";
import { PRINTER_PROBLEM_EVENT, type PrinterRequest, registerPrinterProblemHost } from "./printerQuestions";
import { printOrderReceipt, printOriginalOrderReceipt, printReturnReceipt } from "./printReceipts";
import { orderReceiptHtml, sampleReceiptHtml } from "./receiptPages";

const TIME = "2026-03-05T10:00:00+05:00";
/**
 * Three shirts at 1000 make the 3000 of the sale below.
 */
const SHIRTS = { cartId: "a", productId: 1, name: "Shirt", sku: "1001", quantity: 3, price: 1000 };
const SALE: PrintableOrder = {
  id: "INV-7",
  cashier: "Ali",
  items: [SHIRTS],
  subtotal: 3000,
  discount: 0,
  tax: 0,
  total: 3000,
  paymentMethod: "Cash",
  time: TIME,
  status: "completed",
};
/**
 * One of the three shirts came back for 1000. The link to the sale is `originalOrderId`.
 */
const RETURN: SaleReturn = {
  id: "RTN-1735632000000-k3x9qz",
  originalOrderId: SALE.id,
  type: "partial",
  items: [{ ...SHIRTS, returnQty: 1 }],
  refundTotal: 1000,
  time: TIME,
};

/** A shop with a printer that keeps what it printed, as the text that a customer reads. */
async function openShop(stored: StoredForTest = {}) {
  // One entry for each page sent to the printer, in the order of printing, so the tests can tell
  // the receipts apart by position.
  const printed: { text: string; size?: PageSize }[] = [];
  const drawers: string[] = [];
  // With `printHtml` on the bridge, `printPage` takes the silent way to a printer and not the
  // system dialog.
  window.posDesktop = {
    listPrinters: async () => [{ name: "XP-80C" }],
    printHtml: async (html, _printer, size) => {
      printed.push({ text: textOf(html), size });
      return { ok: true };
    },
    openCashDrawer: async (printer) => {
      drawers.push(printer);
      return { ok: true };
    },
  };
  // Registered before the shop opens, so the bridge is removed from the window even if opening
  // fails.
  onTestFinished(() => {
    delete window.posDesktop;
  });
  await openRealShop({ biz_name: "Corner Store", ...stored });
  return { printed, drawers };
}

/**
 * Scripts go first, because their source would count as text of the body. Runs of white space
 * become one space, which also lets `.*` in the patterns reach across what were line breaks.
 */
function textOf(html: string): string {
  const { body } = new DOMParser().parseFromString(html, "text/html");
  for (const script of body.querySelectorAll("script")) script.remove();
  return (body.textContent ?? "").replace(/\s+/g, " ");
}

test("a bill prints as it stands now, or as it was billed", async () => {
  const { printed } = await openShop({ pos_returns: [RETURN] });
  expect(await printOrderReceipt(SALE)).toBe("printed");
  await printOriginalOrderReceipt(SALE);
  await printReturnReceipt(RETURN);
  // The current bill reads 3000 - 1000 = 2000, the original keeps its 3000, and the return shows
  // the 1000 paid back.
  const [current, original, back] = printed.map(({ text }) => text);
  expect(current).toMatch(/Returned: 1.*Rs\. 2,000/);
  expect(original).toMatch(/Total ?Rs\. 3,000/);
  expect(original).not.toContain("Returned");
  expect(back).toContain("Rs. 1,000");
});

test("a draft knows of no returns, an exchange finds what came back, its return what replaced it", async () => {
  // The new sale costs 1500, of which 1000 is covered by the return that `returnId` names. The
  // return points back at it through `exchangeSettled`, so each receipt can find the other record.
  const replacement = {
    ...SALE,
    id: "INV-8",
    total: 1500,
    exchange: { returnId: RETURN.id, orderId: "", amount: 1000 },
  };
  const exchanged = { ...RETURN, exchangeCredit: 1000, exchangeSettled: "INV-8" };
  // The second return names the draft's id on purpose: the draft's receipt must stay free of
  // returns although a matching one is stored.
  const { printed } = await openShop({
    pos_returns: [exchanged, { ...RETURN, id: "RTN-2", originalOrderId: "DRAFT" }],
    pos_completed_orders: [replacement],
  });
  expect(textOf(await orderReceiptHtml({ ...SALE, id: "DRAFT", draft: true }))).not.toContain("Returned");
  expect(textOf(await orderReceiptHtml(replacement))).toMatch(/Returned items.*Shirt/);
  await printReturnReceipt(exchanged);
  // The 1,500 is the total of INV-8, which the return's receipt takes from the stored orders.
  expect(printed[0]?.text).toContain("Rs. 1,500");
  // Here `exchangeSettled` is no order's id, so there is no replacement to show.
  await printReturnReceipt({ ...exchanged, exchangeSettled: "cash-refund" });
  expect(printed[1]?.text).not.toContain("Exchange");
});

test("a sheet has its size, a roll is as long as its receipt", async () => {
  const { printed } = await openShop({ printer_paper_size: "A5" });
  // The shop's paper is A5 throughout. "register" follows it and passes the size in millimetres,
  // while "stars" and the unknown name print as rolls, without a size.
  for (const design of ["register", "stars", "no-such-design"]) await printOrderReceipt(SALE, design);
  expect(printed.map(({ size }) => size)).toEqual([{ width: 148, height: 210 }, undefined, undefined]);
});

test("farm supplies carry the dealer's licences, also on samples", async () => {
  await openShop({ biz_type: "agri", agri_settings: { seedLicence: "SD-44" } });
  expect(textOf(sampleReceiptHtml())).toContain("Seed Lic. SD-44");
});

test("a shop without a printer reads so once, and not with every bill that prints by itself", async () => {
  const { printed } = await openShop();
  const said = vi.spyOn(showToast, "error").mockReturnValue(undefined);
  // The bridge stays and just its list of printers is empty. Without the bridge, the job would go
  // to the preview and never meet this problem.
  Object.assign(window.posDesktop ?? {}, { listPrinters: async () => [] });
  // The flag behind the single message lives as long as the `printPage` module. An earlier test in
  // this file that ran into a missing printer would use the message up, and the count below would
  // be zero.
  for (const _ of [1, 2, 3]) expect(await printOrderReceipt(SALE, undefined, true)).toBe("failed");
  expect(said.mock.calls).toEqual([[expect.stringMatching(/^No printer was found/)]]);
  // Whoever presses Print is asked each time.
  const asked = vi.fn();
  // A registered host is what makes a question go out as an event. The listener below then plays
  // the dialog and cancels, as a job would otherwise wait for its answer.
  onTestFinished(registerPrinterProblemHost());
  window.addEventListener(PRINTER_PROBLEM_EVENT, (event) => {
    const { problem, resolve } = (event as CustomEvent<PrinterRequest>).detail;
    asked(problem.kind);
    resolve({ action: "cancel" });
  });
  for (const _ of [1, 2]) await printOrderReceipt(SALE);
  // Asked twice although the message was already shown, so that flag doesn't silence questions.
  // Nothing was printed, as both were cancelled.
  expect([asked.mock.calls, printed]).toEqual([[["no-printer"], ["no-printer"]], []]);
});

test("the drawer opens for cash alone", async () => {
  const { drawers } = await openShop({ printer_cash_drawer: true });
  const payments = { cash: 0, card: 0, bank: 0, easypaisa: 0, credit: 3000 } as unknown as PrintableOrder["payments"];
  const partlyPaid = { ...payments, cash: 500 } as PrintableOrder["payments"];
  // In turn: nothing to pay, paid by card, all on credit, 500 in cash, and a plain cash sale of
  // 3000. The last two open the drawer. The third still says "Cash" as its method, but `payments`
  // counts before it.
  const orders = [
    { ...SALE, total: 0 },
    { ...SALE, paymentMethod: "Card" },
    { ...SALE, payments },
    { ...SALE, payments: partlyPaid },
    SALE,
  ];
  for (const order of orders) await openCashDrawerAfterSale(order);
  expect(drawers).toEqual(["Default Printer", "Default Printer"]);
});
