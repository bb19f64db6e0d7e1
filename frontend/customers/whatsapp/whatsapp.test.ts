// @vitest-environment jsdom
import { afterEach, expect, test, vi } from "vitest";
import { showToast } from "../../core/showToast";
import { openRealShop } from "../../core/testing/realShop";
import type { PrintableOrder } from "../../printing";
import { receiptMessage } from "./messages";
import { installmentReminderMessage } from "./reminder";
import { sendReceiptOnWhatsApp, sendTextOnWhatsApp } from "./send";
import { whatsappNumber } from "./whatsappNumber";

/**
 * The one form that every accepted spelling below must come down to.
 */
const NUMBER = "923001234567";
/**
 * Collects what the user is told, in order, whether by an error toast or by the notice of a
 * running task.
 */
const said: string[] = [];
vi.spyOn(showToast, "error").mockImplementation((message) => void said.push(message));
// Success and error go into the same list, so a test tells them apart by their words.
vi.spyOn(showToast, "working").mockImplementation(() => {
  const say = (message: string) => void said.push(message);
  return { success: say, error: say };
});
const opened = vi.spyOn(window, "open");

// Without the host object the next test starts as in a browser. The list is emptied in place
// because the spies hold on to this very array.
afterEach(() => {
  delete window.posDesktop;
  said.length = 0;
});

// The ten digits from the 3 onward count; a leading 0, 92, +92, 0092 or nothing at all may stand
// before them.
test.each(["0300-1234567", "3001234567", "+92 300 1234567", "0092 300 1234567", "92 (300) 1234567"])(
  "%s is a mobile number",
  (phone) => expect(whatsappNumber(phone)).toBe(NUMBER),
);

// A country code and a leading 0 together are refused, as only one of the two may precede the 3.
// The others are a landline, a number one digit short, one a digit too long, and no number.
test.each(["0092 0300 1234567", "+92 0300 1234567", "042-35761234", "92 300 123456", "03001234567 8", "", undefined])(
  "%s is none",
  (phone) => expect(whatsappNumber(phone)).toBeNull(),
);

const line = {
  cartId: "1-",
  productId: 1,
  sku: "S1",
  name: "Rice",
  quantity: 1.5,
  price: 200,
  unit: "Kg",
  loose: true,
};
/**
 * The lines come to 300 and 199.50, hence the subtotal of 499.5. Sold loose, the rice shows its
 * unit; the soap has the same unit but is not loose, so it shows a bare 2.
 */
const sale: PrintableOrder = {
  id: "INV-7",
  time: "2025-01-05T21:07:00+05:00",
  cashier: "Sana",
  items: [line, { ...line, name: "Soap", quantity: 2, price: 99.75, unit: "Kg", loose: false, size: "Large" }],
  subtotal: 499.5,
  discount: 0,
  tax: 0,
  total: 500,
  paymentMethod: "",
  status: "completed",
};

// The exact list also proves what is left out: zero discount and tax, the missing customer name
// and the adjustment have no line. Amounts appear in whole rupees, and the footer is trimmed.
test("a receipt as text", () => {
  const khata = { paid: 100, onKhata: 400, balance: 1_400 };
  expect(receiptMessage(sale, "Corner Store", " Thank you \n").split("\n")).toEqual([
    "*Corner Store*",
    "Invoice: INV-7",
    expect.stringMatching(/^Date: 05.Jan.2025, 9:07/),
    "",
    "1.5 Kg x Rice = Rs. 300",
    "2 x Soap (Large) = Rs. 200",
    "",
    "Subtotal: Rs. 500",
    "*Total: Rs. 500*",
    "Payment: Cash",
    "",
    "Thank you",
  ]);
  // An empty shop name falls back to the word Receipt.
  const credit = receiptMessage({ ...sale, customerName: "Ali", discount: 20, tax: 5, khata }, "");
  for (const text of ["*Receipt*", "Customer: Ali", "Discount: -Rs. 20", "Tax: Rs. 5"]) expect(credit).toContain(text);
  // The end anchor shows that without a footer nothing follows the balance due, not even a blank
  // line.
  expect(credit).toMatch(/\*Total: Rs. 500\*\nPaid: Rs. 100\nOn account: Rs. 400\n\*Balance due: Rs. 1,400\*$/);

  const schedule = [{ no: 1, due: "2025-02-05", amount: 200 }];
  const installment = { months: 2, markupPercent: 0, markup: 0, advance: 100, financed: 400, monthly: 200, schedule };
  // With both a plan and an account, the plan's lines replace Paid and On account, but the balance
  // due still closes the text. The markup of 0 is skipped.
  expect(receiptMessage({ ...sale, khata, installment }, "")).toMatch(
    /\nAdvance paid: Rs. 100\nInstallments: 2 x Rs. 200\nFirst installment due: 2025-02-05\n\*Balance due: Rs. 1,400\*$/,
  );
});

test("an instalment reminder speaks of what is late, else of what comes next", () => {
  // Of 300 only 50 is unpaid, so the expected text shows that the whole instalment is named and
  // not the rest of it.
  const next = { no: 2, due: "2025-03-10", amount: 300, unpaid: 50, orderId: "", customerId: "", customerName: "" };
  // The greeting is the first line, so index 1 is the reminder itself.
  const secondLine = (overdue: number, nextDue?: typeof next) =>
    installmentReminderMessage("Corner Store", "Ali", overdue, 450, nextDue).split("\n")[1];
  expect(secondLine(149, next)).toBe("Your installment payment of Rs. 149 is overdue.");
  expect(secondLine(0, next)).toBe("Your next installment of Rs. 300 is due on 2025-03-10.");
  // With nothing late and nothing to come, the greeting is followed directly by the balance, with
  // no gap where the reminder would stand.
  expect(installmentReminderMessage("Corner Store", "Ali", 0, 450, undefined)).toBe(
    "Assalam-o-Alaikum Ali,\nTotal balance: Rs. 450\n\nThank you, Corner Store",
  );
});

test("the host gets the receipt's own page, and the user hears how it went", async () => {
  await openRealShop({ biz_name: "Corner Store" });
  // The second answer fails without a reason, which must bring up the general message.
  const openWhatsApp = vi.fn().mockResolvedValueOnce({ ok: true }).mockResolvedValueOnce({ ok: false });
  window.posDesktop = { openWhatsApp };
  await sendReceiptOnWhatsApp(sale, NUMBER);
  await sendReceiptOnWhatsApp(sale, NUMBER);
  expect(openWhatsApp).toHaveBeenCalledWith({ number: NUMBER, html: expect.stringContaining("INV-7"), widthPx: 302 });
  // One message for each send: the first ends in success, the second in an error, though the
  // host's call itself did not throw.
  expect(said).toEqual([expect.stringMatching(/^Receipt copied\./), "WhatsApp could not be opened."]);
});

test("a text goes to the host, or without one to the browser", async () => {
  // This failure does carry a reason, and the user should hear that instead of the general
  // message.
  const openWhatsApp = vi.fn().mockResolvedValueOnce({ ok: true }).mockResolvedValueOnce({ ok: false, reason: "No." });
  window.posDesktop = { openWhatsApp };
  expect([await sendTextOnWhatsApp(NUMBER, "Hi"), await sendTextOnWhatsApp(NUMBER, "Hi")]).toEqual([true, false]);

  // A host that lacks this function is treated like no host at all.
  window.posDesktop = {};
  // The browser answers with a window when one opened, and with null when it was blocked.
  opened.mockReturnValueOnce(window).mockReturnValueOnce(null);
  expect(await sendTextOnWhatsApp(NUMBER, "سلام &\nAli")).toBe(true);
  // Parsing the address decodes the text again. The ampersand, the line break and the Urdu letters
  // come back whole only if they were encoded on the way out.
  const address = new URL(String(opened.mock.calls[0]?.[0]));
  expect([address.pathname, address.searchParams.get("text")]).toEqual([`/${NUMBER}`, "سلام &\nAli"]);
  expect(await sendTextOnWhatsApp(NUMBER, "Hi")).toBe(false);
  // Only the two failures are announced; a text that opened its chat adds no message.
  expect(said).toEqual(["No.", "Allow pop-ups to open WhatsApp."]);
});
