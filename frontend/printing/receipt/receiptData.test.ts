/*
 * Checks the figures and texts that receipts of sales, returns and samples are built with, before
 * any layout. Small builders supply a sale, a line and a return that fit together, and each test
 * overrides only the fields it is about. Most expectations match part of the result, so fields
 * that are not named there may change without failing a test.
 */
import { expect, test } from "vitest";
import type { CartLine } from "../../../shared/records/sale";
import type { ReturnLine, SaleReturn } from "../../../shared/records/saleReturn";
import { billAdjustment, oldInvoiceNumber } from "../../../shared/sale/importedBills";
import { orderReceiptData, SPRAY_SAFETY } from "./orderReceiptData";
import type { PrintableOrder, ReceiptContext } from "./receiptData";
import { returnReceiptData } from "./returnReceiptData";
import { returnNumber, returnReasonText } from "./returnTexts";
import { sampleReceiptData } from "./sampleReceiptData";

const shop = { name: "Corner Store", address: "", phone: "", ntn: "", logo: "" };
const context: ReceiptContext = { shop, footer: "Thank you for your business!", licences: [] };

/**
 * Three at 1000 make the 3000 that the sale below has as subtotal and total. A test that changes
 * price or quantity has to change those amounts too, or the difference may show up as an
 * adjustment.
 */
const line = (more: Partial<CartLine> = {}): CartLine => ({
  cartId: "a",
  productId: 1,
  name: "Shirt",
  sku: "1001",
  quantity: 3,
  price: 1000,
  ...more,
});

const sale = (more: Partial<PrintableOrder> = {}): PrintableOrder => ({
  id: "INV-7",
  cashier: "",
  items: [line()],
  subtotal: 3000,
  discount: 0,
  tax: 0,
  total: 3000,
  paymentMethod: "",
  time: "2026-03-05T10:00:00+05:00",
  status: "completed",
  ...more,
});

/**
 * The refund is passed in and not worked out from the quantity, so a test has to keep the two in
 * step. The original order id is that of the default sale, which is what ties the return to it.
 */
const back = (returnQty: number, refundTotal: number, more: Partial<SaleReturn> = {}): SaleReturn => ({
  id: "RTN-1735632000000-k3x9qz",
  originalOrderId: "INV-7",
  type: "partial",
  items: [{ ...line(), returnQty }],
  refundTotal,
  time: "2026-03-06T10:00:00+05:00",
  ...more,
});

test("a bill shows what is left of it after its returns", () => {
  const order = sale({ items: [line({ discount: 50 }), line({ cartId: "", name: "Scarf" })], discount: 100 });
  // The second return belongs to another bill, so its 400 must not lower the total: 3000 - 1000 =
  // 2000.
  const returns = [back(1, 1000), back(1, 400, { originalOrderId: "INV-8" })];
  const data = orderReceiptData(order, { ...context, returns });
  expect(data.lines.map(({ qty, returnedQty, total }) => [qty, returnedQty, total])).toEqual([
    [2, 1, 2000],
    [3, undefined, 3000],
  ]);
  // The subtotal still counts the shirt that came back, 3 x 1000 + 3 x 1000. An empty payment
  // method reads as Cash.
  expect(data).toMatchObject({ total: 2000, subtotal: 6000, saved: 250, payment: "Cash" });
  expect(data.returns).toMatchObject({ originalTotal: 3000, amount: 1000 });

  // Four came back of three sold: the returned quantity stops at 3, and the total at 0 instead of
  // -1000.
  const allBack = orderReceiptData(sale(), { ...context, returns: [back(2, 2000), back(2, 2000)] });
  expect(allBack).toMatchObject({ total: 0, lines: [{ qty: 0, returnedQty: 3, total: 0 }] });
  const draft = orderReceiptData(sale({ draft: true }), { ...context, returns });
  expect(draft).toMatchObject({ total: 3000, lines: [{ qty: 3 }], returns: undefined });
});

test("a bill on account asks for no goods that came back", () => {
  const order = sale({ customerId: "5", khata: { previous: 200, paid: 500, onKhata: 2500, balance: 2700 } });
  const first = back(1, 1000, { khataRefund: 1000 });
  // The balance is 200 owed before plus 3000 - 500 for this bill, so 2700 without returns. Only
  // what went to the account lowers it: 1000 gives 1700, while a credit kept for an exchange
  // leaves 2700.
  const balanceOf = (shown: PrintableOrder, returns: SaleReturn[]) =>
    orderReceiptData(shown, { ...context, returns }).account?.balance;
  expect(balanceOf(order, [])).toBe(2700);
  expect(balanceOf(order, [first])).toBe(1700);
  expect(balanceOf(order, [back(1, 1000, { exchangeCredit: 1000 })])).toBe(2700);
  // The refunded markup counts as well, 2700 - 3100 = -400, so a balance may fall below zero.
  expect(balanceOf(order, [back(3, 3000, { khataRefund: 3000, markupRefund: 100 })])).toBe(-400);

  // An edit notes what is owed besides the bill with all that has come back of it.
  const khata = { previous: 1200, paid: 500, onKhata: 2500, balance: 2700 };
  const billEdits = [{ time: "2026-03-06T11:00:00+05:00" }] as PrintableOrder["billEdits"];
  const second = back(1, 1000, { khataRefund: 1000, time: "2026-03-06T12:00:00+05:00" });
  // Here 1200 + 2500 - 2000 = 1700: both returns come off, and the higher previous amount makes up
  // for the first.
  expect(balanceOf({ ...order, khata, billEdits }, [second, first])).toBe(1700);
});

test.each([
  ["without items", { items: [], subtotal: 900, total: 900 }, { subtotal: 900, discount: 0, adjustment: undefined }],
  [
    "with others than its total tells",
    { subtotal: 4990, discount: 10, total: 4990 },
    { subtotal: 3000, discount: 10, adjustment: 2000 },
  ],
  ["in paisa", { subtotal: 3000, discount: 10.4, total: 2989.6 }, { subtotal: 3000, discount: 10, total: 2990 }],
])("an old program's bill %s adds up", (_, fields, sums) => {
  // Without lines the order's own subtotal of 900 is used. In the paisa case 3000 - 10.4 is
  // exactly the total, so nothing is left to adjust and only the rounding shows.
  expect(orderReceiptData(sale(fields), context)).toMatchObject(sums);
});

test("a small bill names the rate of its tax, not what whole rupees make of it", () => {
  const small = { items: [line({ taxRate: 5 })], subtotal: 25, tax: 1, total: 26 };
  expect(orderReceiptData(sale(small), context).taxPercent).toBe(5);
  // Without a rate on the line it is worked out from the amounts, 1 / 25 = 4 per cent, which is
  // why the stored 5 has to win above.
  expect(orderReceiptData(sale({ ...small, items: [line()] }), context).taxPercent).toBe(4);
});

test("weighed goods come back to the gram", () => {
  const order = sale({ items: [line({ quantity: 0.8, unit: "Kg", loose: true })] });
  const data = orderReceiptData(order, { ...context, returns: [back(0.1, 100)] });
  // In floating point 0.8 - 0.1 is 0.7000000000000001, and the match is exact, so the quantity
  // must have been rounded.
  expect(data.lines[0]).toMatchObject({ qty: 0.7, returnedQty: 0.1, unit: "Kg", total: 700 });
});

test("an item tells its size, colour, warranty and registration", () => {
  const details = { size: "M", colors: [{ name: "Black", hex: "#000" }], warrantyUntil: "2027-09-29" };
  const items = [
    line({ ...details, agri: { kind: "Khaad", registrationNo: "FR-1" }, barcode: "8964" }),
    line({ colors: [{ name: "No Color", hex: "" }] }),
  ];
  const { lines } = orderReceiptData(sale({ items }), context);
  // The barcode takes the place of the sku where there is one. The colour named "No Color" is left
  // out, and with nothing else to tell the size is undefined.
  expect(lines.map(({ size, sku }) => [size, sku])).toEqual([
    ["M / Black / Warranty till 29-09-2027 / Reg FR-1", "8964"],
    [undefined, "1001"],
  ]);
});

test("a bill with a pesticide on it warns", () => {
  const items = [line({ agri: { kind: "Spray" } })];
  const footerOf = (footer: string) => orderReceiptData(sale({ items }), { ...context, footer }).footer;
  expect(footerOf(" Thanks! ")).toBe(`Thanks!\n${SPRAY_SAFETY}`);
  expect(footerOf("")).toBe(SPRAY_SAFETY);
});

test.each([
  [{ externalId: "candela:tblSales:9", subtotal: 1000.3, total: 1000 }, 0],
  [{ externalId: "candela:tblSales:9", subtotal: 1000, total: 999 }, -1],
  [{ externalId: "candela:tblSales:9", subtotal: 1000, discount: 100, tax: 45, total: 950 }, 5],
  [{ subtotal: 1000, total: 999 }, 0],
])("the adjustment of %j is %d", (fields, adjustment) => {
  const order = sale({ ...fields, invoiceNo: " 815 " });
  // The third case is 950 - (1000 - 100 + 45) = 5. A gap of 0.3 counts as rounding, and a bill
  // without an external id has no adjustment even when its total is off by 1.
  expect(billAdjustment(order)).toBe(adjustment);
  expect(oldInvoiceNumber(order)).toBe("externalId" in fields ? "815" : "");
});

test.each(["foxpro:SALES:7", "generic:Orders:sale:7"])("the bill %s keeps the number on its paper", (externalId) => {
  expect(oldInvoiceNumber({ externalId, invoiceNo: 815 })).toBe("815");
});

test("a bill from a spreadsheet shows the number that it had there", () => {
  // With no invoice number the external id stands in for it, and without either the result is
  // empty.
  expect(oldInvoiceNumber({ externalId: "33", importSignature: "[]" })).toBe("33");
  expect(oldInvoiceNumber({ importSignature: "[]" })).toBe("");
});

test.each([
  ["pending", { exchangeCredit: 0 }, { replacementTotal: undefined }],
  [
    "settled by a sale",
    { exchangeCredit: 900, exchangeSettled: "INV-9", exchangeSaleTotal: 1500 },
    { replacementTotal: 1500 },
  ],
  ["paid out in cash", { exchangeCredit: 900, exchangeSettled: "cash-refund" }, undefined],
  ["a plain return", {}, undefined],
])("the exchange of a return: %s", (_, fields, exchange) => {
  const data = returnReceiptData(back(1, 900, fields), context);
  // The amount is the refund of 900 even while the pending credit is still 0, so a credit of 0
  // must not be taken for a plain return.
  if (exchange) expect(data.exchange).toMatchObject({ amount: 900, orderId: "INV-7", ...exchange });
  else expect(data.exchange).toBeUndefined();
});

test("a return says what of it went to the account, unless its exchange does", () => {
  const offAccount = (fields: Partial<SaleReturn>) =>
    returnReceiptData(back(1, 900, fields), context).refund?.offAccount;
  expect(offAccount({ cashRefund: 900 })).toBeUndefined();
  expect(offAccount({ khataRefund: 900 })).toBe(900);
  expect(offAccount({ khataRefund: 900, exchangeCredit: 900, exchangeSettled: "cash-refund" })).toBe(900);
  // The goods were paid for, but for the markup of their instalments.
  expect(returnReceiptData(back(1, 900, { cashRefund: 900, markupRefund: 90 }), context).refund?.markup).toBe(90);
  expect(offAccount({ khataRefund: 300, exchangeCredit: 900, exchangeSettled: "INV-9" })).toBeUndefined();
});

test("the lines of a return add up to its subtotal, as they are printed at what was paid", () => {
  const items = [{ ...line({ price: 90, originalPrice: 100, discount: 10 }), returnQty: 2 }];
  const billShare = { items, returnedSubtotal: 200, returnedDiscount: 38 };
  // The line prints 2 x 90 = 180, with the 10 off each piece already in the price. Of the 38
  // discounted, 20 are therefore in the lines and 18 remain: 180 - 18 = 162.
  expect(returnReceiptData(back(2, 162, billShare), context)).toMatchObject({
    ...{ lines: [{ total: 180 }], subtotal: 180, discount: 18, total: 162 },
  });
  // Some records keep no discount.
  const withoutBill = { items, returnedSubtotal: 180 };
  expect(returnReceiptData(back(2, 180, withoutBill), context)).toMatchObject({ subtotal: 180, discount: 0 });
});

test("the replacement lists what came back for it", () => {
  const returnedItems = [{ ...line(), returnQty: 2 } as ReturnLine];
  const exchange = { returnId: "RTN-1", orderId: "INV-5", amount: 2000, returnedItems };
  expect(orderReceiptData(sale({ exchange }), context).exchange).toMatchObject({
    replacementTotal: 3000,
    returnedLines: [{ name: "Shirt", qty: 2, total: 2000, discount: 0 }],
  });
});

test.each([
  ["Damaged", "Torn sleeve", "Damaged — Torn sleeve"],
  ["Damaged", `Damaged [Batch-${"0a-".repeat(12)}]`, "Damaged"],
  [undefined, "Wrong size", "Wrong size"],
  [undefined, undefined, ""],
])("the reasons %j and %j read %j", (reasonCategory, reason, text) => {
  // A batch mark at the end is cut off, and a reason that then equals its category is told once.
  expect(returnReceiptData(back(1, 900, { reasonCategory, reason }), context).reason).toBe(text);
});

test("what a return is called", () => {
  expect(returnNumber("RTN-1735632000000-k3x9qz")).toBe("RTN-K3X9QZ");
  expect(returnNumber("DRAFT")).toBe("DRAFT");
  // The same kind of mark in front of other text stays.
  expect(returnReasonText(`[Batch-${"a".repeat(36)}] late`)).toBe(`[Batch-${"a".repeat(36)}] late`);
});

test.each([
  ["garments", 3, { subtotal: 8050, tax: 393, total: 8243, saved: 500 }, ["MED-1001-BLK", "LRG-1002-WHT", "1003"]],
  ["grocery", 3, { subtotal: 3000, tax: 140, total: 2940 }, ["1001", "1002", "1003"]],
  ["other", 0, { subtotal: 4200 }, ["1001"]],
])("the sample of %s with %s lines", (business, count, amounts, codes) => {
  const data = sampleReceiptData(shop, "", undefined, count, business);
  // For garments 8050 + 393 - 8243 leaves 200 taken off the bill, while the saving of 500 is
  // larger.
  expect(data).toMatchObject({ number: "INV-1001", ...amounts });
  expect(data.lines.map(({ sku }) => sku)).toEqual(codes);
});

test("a sample has 1 to 50 lines, and 3 when nobody says", () => {
  const lines = (count: unknown) => sampleReceiptData(shop, "", undefined, count).lines.length;
  // Only whole numbers are brought into the range, as 51 is to 50. A fraction, a string or NaN
  // falls back to 3.
  expect([51, 2.5, "7", Number.NaN, undefined].map(lines)).toEqual([50, 3, 3, 3, 3]);
});
