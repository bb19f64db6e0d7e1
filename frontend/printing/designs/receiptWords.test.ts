/*
 * Checks the wording of printed receipts: headings, totals, payment rows, discounts, item names,
 * counts, header and footer. Small builders make a plain cash sale of two shirts at Rs. 500, and
 * each case overrides only the fields it is about. The results are compared as text, mostly with
 * the tags stripped, so that wording, order and left-out rows are pinned down while the markup may
 * change.
 */
import { expect, test } from "vitest";
import type { InstallmentPlan } from "../../../shared/records/sale";
import { RECEIPT_OPTION_DEFAULTS } from "../../core/settings/receiptOptions";
import type { ReceiptData, ReceiptLine } from "../receipt/receiptData";
import { footerText } from "./closing";
import { headerElementsHtml, metaLines } from "./header";
import { discountNote, itemName, qtyText, value } from "./itemCells";
import { labels } from "./labels";
import { paymentRows } from "./paymentRows";
import type { PrintedOptions } from "./receiptTemplate";
import { countText } from "./rolls/countText";
import { summaryRows } from "./rows";
import { dateTimeText, money, num } from "./texts";

const line = (more: Partial<ReceiptLine> = {}): ReceiptLine => ({
  name: "Shirt",
  qty: 2,
  price: 500,
  discount: 0,
  total: 1000,
  ...more,
});

/**
 * The overrides are spread last and replace whole fields: a case that gives its own lines has to
 * set the totals too if it depends on them.
 */
const receipt = (more: Partial<ReceiptData> = {}): ReceiptData => ({
  kind: "sale",
  shop: { name: "Corner Store", address: "Main Bazaar", phone: "0321", ntn: "77-1", logo: "" },
  number: "INV-1",
  time: "2026-03-05T13:05:00+05:00",
  lines: [line()],
  subtotal: 1000,
  discount: 0,
  tax: 0,
  total: 1000,
  payment: "Cash",
  saved: 0,
  footer: "",
  ...more,
});

const options = (more: Partial<PrintedOptions> = {}): PrintedOptions => ({ ...RECEIPT_OPTION_DEFAULTS, ...more });
/**
 * Tags vanish without leaving a space, so texts of neighbouring elements run together, and
 * entities stay as they are written.
 */
const textOf = (html: string) => html.replace(/<[^>]*>/g, "");

test("amounts, figures and times", () => {
  // Amounts are rounded to whole rupees, with the half going up: 1234.5 gives 1,235 and 1234.49
  // gives 1,234. As map also passes the index, a second parameter added to money or num would
  // receive it here.
  expect([0, 1234.5, 1234.49].map(money)).toEqual(["Rs. 0", "Rs. 1,235", "Rs. 1,234"]);
  // Figures keep at most two decimals and no trailing zeros. 1.005 is stored slightly below its
  // written value, so a plain toFixed(2) would give 1.00 instead of the 1.01 expected here.
  expect([3, 1234.567, 2.499, 1.005].map(num)).toEqual(["3", "1,234.57", "2.5", "1.01"]);
  const at = (time: string) => dateTimeText(`2026-03-05T${time}:00+05:00`);
  expect([at("00:07"), at("12:30"), at("13:05")]).toEqual([
    "05-Mar-2026 12:07 AM",
    "05-Mar-2026 12:30 PM",
    "05-Mar-2026 01:05 PM",
  ]);
  // After midnight, on the business day that began the day before.
  expect(dateTimeText("2026-03-05T01:30:00+05:00", "2026-03-04")).toBe("04-Mar-2026 01:30 AM");
});

const exchange = { returnId: "RTN-1", orderId: "INV-5", amount: 800 };
/**
 * Fits the sale of Rs. 1,000: 300 paid and 700 on account, which with the previous 200 makes the
 * balance of 900.
 */
const account = { previous: 200, paid: 300, onAccount: 700, markup: 0, balance: 900 };
const returns = { originalTotal: 1000, amount: 400, offAccount: 0, inExchange: 0, notReceived: 0 };
const refund = { offAccount: 564, markup: 0, cash: 0, bank: 0, notReceived: 0 };

// The tenders decide and not the word in payment: a split that is all cash is still a cash
// receipt, while 100 by card makes it a sale receipt. An account makes it a credit bill, and
// returned goods that were never paid for take the word cash away. An exchange gives both of its
// papers the same title but different total labels, and an uncollected cancellation outranks the
// exchange. Titles are markup, hence the escaped ampersand.
test.each([
  [{}, "CASH RECEIPT", "Total"],
  [{ account }, "CREDIT BILL", "Total"],
  [{ payment: "Card" }, "SALE RECEIPT", "Total"],
  [{ payment: "Split", payments: { cash: 900, card: 100, bank: 0, easypaisa: 0 } }, "SALE RECEIPT", "Total"],
  [{ payment: "Split", payments: { cash: 1000, card: 0, bank: 0, easypaisa: 0 } }, "CASH RECEIPT", "Total"],
  [{ returns }, "CASH RECEIPT", "Net Total"],
  [{ returns: { ...returns, notReceived: 1000 } }, "SALE RECEIPT", "Net Total"],
  [{ exchange }, "RETURN &amp; EXCHANGE", "Replacement total"],
  [{ kind: "return", exchange }, "RETURN &amp; EXCHANGE", "Returned value"],
  [{ kind: "return" }, "RETURN RECEIPT", "Refund Total"],
  [{ kind: "return", refund }, "RETURN RECEIPT", "Returned value"],
  [
    { kind: "return", uncollectedCancellation: true, exchange },
    "CANCELLATION — PAYMENT NOT RECEIVED",
    "Cancelled Value (no cash refund)",
  ],
] as [Partial<ReceiptData>, string, string][])("%j is headed %s", (fields, title, total) => {
  expect(labels(receipt(fields))).toMatchObject({ title, total });
});

/**
 * Keeps the two leading spaces that indent a row, but drops the strong flag, which these tests
 * therefore don't cover.
 */
const shown = (rows: { label: string; value: string }[]) => rows.map((row) => `${row.label}: ${textOf(row.value)}`);

// The tax is either a row of its own or part of the subtotal, never both: 1,000 + 50 gives 1,050
// with the tax named in the label. The sign of an adjustment is written before the currency, so -1
// becomes -Rs. 1.
test.each([
  [{ tax: 50, taxPercent: 5 }, {}, ["Sub Total: Rs. 1,000", "Tax (5%): Rs. 50"]],
  [{ tax: 50 }, { showTaxSeparate: false }, ["Sub Total (with Rs. 50 tax): Rs. 1,050"]],
  [{ discount: 100, adjustment: -1 }, {}, ["Sub Total: Rs. 1,000", "Discount: -Rs. 100", "Adjustment: -Rs. 1"]],
  [{ returns }, {}, ["Original Sub Total: Rs. 1,000", "Original Total: Rs. 1,000", "Returns: -Rs. 400"]],
])("the summary of %j with %j", (fields, chosen, rows) => {
  expect(shown(summaryRows(receipt(fields), options(chosen)))).toEqual(rows);
});

/**
 * Two entries stand in for seven months on purpose: the expected "6 x" is months less one, and
 * can't come from the length of the schedule. The first entry gives the due date and the last one
 * the differing final amount.
 */
const schedule = [
  { no: 1, due: "2026-04-05", amount: 4017 },
  { no: 2, due: "2026-05-05", amount: 4023 },
];
const installment = { months: 7, markupPercent: 0, markup: 0, monthly: 4017, schedule } as InstallmentPlan;

// Exchange rows follow from the difference between the two values. For 800 returned against 200
// taken, 600 is due back: with khata 500, that much goes off the account and 100 is refunded; with
// khata 800, the whole 600 goes off the account and no refund row appears. In the credit case with
// returns, 200 + 700 + 70 - 1,100 = -130, which prints as an advance of 130. Balances are printed
// as recorded: the instalment case keeps 900 although its previous amount is changed to -200.
test.each([
  ["one tender", { payments: { cash: 500, card: 0, bank: 0, easypaisa: 0 } }, ["Payment: Cash"]],
  [
    "two tenders",
    { payments: { cash: 500, card: 300, bank: 0, easypaisa: 0 } },
    ["Payment: Cash", "  Cash: Rs. 500", "  Card: Rs. 300"],
  ],
  [
    "a split payment that is all by card",
    { payment: "Split", payments: { cash: 0, card: 500, bank: 0, easypaisa: 0 } },
    ["Payment: Split", "  Card: Rs. 500"],
  ],
  [
    "credit",
    { account, customer: "Noor" },
    [
      "Customer: Noor",
      "Payment: Credit",
      "Paid now: Rs. 300",
      "On account: Rs. 700",
      "Previous balance: Rs. 200",
      "Balance after this bill: Rs. 900",
    ],
  ],
  [
    "instalments",
    { account: { ...account, previous: -200 }, installment },
    [
      "Payment: Installments",
      "Advance paid: Rs. 300",
      "Installments: 6 x Rs. 4,017, last Rs. 4,023",
      "First due: 05-Apr-2026",
      "Previous advance: -Rs. 200",
      "Balance after this bill: Rs. 900",
    ],
  ],
  [
    "credit for goods of which some came back, and some were exchanged",
    { account: { ...account, markup: 70, balance: -130 }, returns: { ...returns, offAccount: 1100, inExchange: 50 } },
    [
      "Paid at the sale: Credit",
      "  Cash: Rs. 300",
      "  On account: Rs. 700",
      "Markup: Rs. 70",
      "Previous balance: Rs. 200",
      "Taken off account: -Rs. 1,100",
      "Used in exchange: Rs. 50, left on account",
      "Advance after this bill: Rs. 130",
    ],
  ],
  [
    "an exchange that costs nothing more",
    { kind: "return", exchange: { ...exchange, replacementTotal: 800 } },
    [
      "Original invoice: INV-5",
      "Return reference: RTN-1",
      "Returned value: Rs. 800",
      "Replacement total: Rs. 800",
      "Nothing to pay / refund: Rs. 0",
    ],
  ],
  [
    "an exchange of goods that were partly on account, for cheaper ones",
    { kind: "return", exchange: { ...exchange, khata: 500, replacementTotal: 200 } },
    [
      "Original invoice: INV-5",
      "Return reference: RTN-1",
      "Returned value: Rs. 800",
      "Replacement total: Rs. 200",
      "Taken off account: Rs. 500",
      "Refund to customer: Rs. 100",
    ],
  ],
  [
    "the bill of an exchange that only the customer's account has to do with",
    { exchange: { ...exchange, khata: 800, replacementTotal: 200 } },
    [
      "Original invoice: INV-5",
      "Return reference: RTN-1",
      "Returned value: Rs. 800",
      "Replacement total: Rs. 200",
      "Taken off account: Rs. 600",
    ],
  ],
  [
    "the bill of an exchange of paid goods",
    { exchange: { ...exchange, replacementTotal: 800 } },
    [
      "Original invoice: INV-5",
      "Return reference: RTN-1",
      "Returned value: Rs. 800",
      "Replacement total: Rs. 800",
      "Nothing to pay / refund: Rs. 0",
      "Payment: Cash",
    ],
  ],
  [
    "an exchange without its replacement yet",
    { kind: "return", exchange },
    [
      "Original invoice: INV-5",
      "Return reference: RTN-1",
      "Returned value: Rs. 800",
      "Exchange status: Pending replacement",
    ],
  ],
  [
    "a return that went several ways",
    { kind: "return", payment: "", refund: { offAccount: 564, markup: 40, cash: 100, bank: 20, notReceived: 5 } },
    [
      "Taken off account: Rs. 564",
      "Cash given back: Rs. 100",
      "By card / bank: Rs. 20",
      "Not received: Rs. 5",
      "Markup taken off too: Rs. 40",
    ],
  ],
] as [string, Partial<ReceiptData>, string[]][])("the payment rows of %s", (_, fields, rows) => {
  expect(shown(paymentRows(receipt(fields)))).toEqual(rows);
});

test("discounts stand with their item, once", () => {
  // Discounts are per piece, and the trade discount is part of the whole: for two pieces (30 - 10)
  // x 2 = 40 and 10 x 2 = 20, together the 60 of the discount column. Hiding item discounts leaves
  // the trade part standing; only the narrow roll's option removes both.
  const discounted = line({ discount: 30, tradeDiscount: 10 });
  expect(discountNote(discounted, options())).toBe("Discount -Rs. 40 · Trade discount Rs. 20");
  expect(discountNote(discounted, options({ showItemDiscount: false }))).toBe("Trade discount Rs. 20");
  expect(discountNote(discounted, options({ hideItemDiscountDetails: true }))).toBe("");
  expect(value(discounted, "discount", 0, options())).toBe("60");
  expect(value(discounted, "discount", 0, options({ showItemDiscount: false }))).toBe("20");
});

test("names and quantities of items", () => {
  // The quantity of a line is what remains after returns, so 2 is printed as remaining and not
  // reduced by the 1 returned.
  expect(textOf(itemName(line({ size: "M", returnedQty: 1 })))).toBe("Shirt (M)Returned: 1 | Remaining: 2");
  expect([line({ qty: 1.5, unit: "Kg" }), line({ qty: 1200 })].map(qtyText)).toEqual(["1.5 kg", "1,200"]);
  const three = [line({ qty: 1 }), line(), line({ qty: 1 })];
  expect(countText(receipt({ lines: three }), "Items")).toBe("Items: 3 &middot; Qty: 4");
  expect(countText(receipt({ lines: three }), "Qty")).toBe("Qty: 4");
  // A single line with a unit is enough to count lines instead of quantities, even under the Qty
  // label.
  expect(countText(receipt({ lines: [...three, line({ unit: "kg" })] }), "Qty")).toBe("Items: 4");
});

test("the header shows what the shop wants, in its order", () => {
  const chosen = options({ headerOrder: ["phone", "shopName"], showAddress: false, showNTN: true, showLogo: true });
  // Each tag becomes a bar, so that the match below picks out the texts between them. An element
  // without text, such as an image, leaves no trace here.
  const header = headerElementsHtml(receipt(), chosen).replace(/<[^>]*>/g, "|");
  expect(header.match(/[^|]+/g)).toEqual(["0321", "Corner Store", "NTN: 77-1"]);
});

test("the lines about a receipt's origin", () => {
  const returned = receipt({ kind: "return", reference: "INV-5", cashier: "Ali", licences: ["Seed Lic. 4"] });
  const cashier = options({ showCashier: true });
  expect(metaLines(returned, cashier)).toEqual(["Invoice: INV-5", "05-Mar-2026 01:05 PM", "By: Ali"]);
  // The same data as a sale: the reference is no longer printed, the cashier's label changes, and
  // the licences appear, which a return leaves out.
  expect(metaLines({ ...returned, kind: "sale", oldNumber: "81" }, cashier)).toEqual([
    "Old invoice no: 81",
    "05-Mar-2026 01:05 PM",
    "Cashier: Ali",
    "Seed Lic. 4",
  ]);
});

test("a sale ends with the shop's words, a return with its reason", () => {
  expect(footerText(receipt({ footer: " Thanks\r\nCome again " }))).toBe("Thanks<br>Come again");
  // Blank words have to come out empty, because footerBlock falls back to the design's own closing
  // words only then.
  expect(footerText(receipt({ footer: "  " }))).toBe("");
  expect(footerText(receipt({ kind: "return", footer: "Thanks", reason: "Torn" }))).toBe("Reason: Torn");
  expect(footerText(receipt({ kind: "return", footer: "Thanks", reason: "" }))).toBe("");
});
