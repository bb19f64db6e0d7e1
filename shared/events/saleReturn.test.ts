// @vitest-environment jsdom
import { beforeEach, expect, test } from "vitest";
import { performEvent } from "../../frontend/core/store/performEvent";
import { openRealShop, type RealShop, type StoredForTest } from "../../frontend/core/testing/realShop";
import { pendingExchangeCredit } from "../../frontend/returns/pendingExchangeCredit";
import { dayBefore, localDay } from "../day/businessDay";
import { dayCloseTotals, dayTotalSummary } from "../day/dayCloseTotals";
import type { LedgerEntry } from "../records/ledger";
import type { CartLine, InstallmentPlan, PaymentSplit, SaleOrder } from "../records/sale";
import type { SaleReturn } from "../records/saleReturn";
import { newReturnId } from "../returns/restock";
import { givenBackOf } from "../returns/returnsOfBills";
import type { ReturnRequest } from "../returns/saleReturnRows";
import { editSnapshot } from "../sale/billEdits";
import { buildInstallmentPlan } from "../sale/installments";
import { accountRows } from "../sale/saleRecord";
import { editBill } from "./billEdit";
import { customerDue } from "./customerAccount";
import { returnWithoutReceipt } from "./receiptlessReturn";
import { returnSoldGoods } from "./saleReturn";

/**
 * Read once when the module loads, so the bill and the rows expected of a return carry the same
 * date.
 */
const TODAY = localDay(new Date());
const LONG_AGO = new Date(Date.now() - 200 * 86_400_000).toISOString();

/**
 * Three at 900 make 2,700 of the bill. The line has no unit, so it comes back in whole pieces
 * only, and its cartId is the key by which a return names it.
 */
const shirt: CartLine = {
  cartId: "1-M",
  productId: 1,
  name: "Shirt",
  sku: "S-1",
  quantity: 3,
  price: 900,
  originalPrice: 1_000,
  discount: 100,
};
/**
 * Sold by weight, so parts of a kilo can come back: 0.5 and 1.333 are taken below, while 0.0005 is
 * refused. Its two kilos make 300 of the bill.
 */
const rice: CartLine = { cartId: "2-", productId: 2, name: "Rice", sku: "R-2", unit: "Kg", quantity: 2, price: 150 };
/**
 * 2,700 for the shirts and 300 for the rice, with neither tax nor discount, so a refund is plainly
 * the quantity times the price of the line.
 */
const bill: SaleOrder = {
  id: "INV-1",
  cashier: "Ali",
  items: [shirt, { ...rice, fromGodown: true }],
  subtotal: 3_000,
  discount: 0,
  tax: 0,
  total: 3_000,
  paymentMethod: "Cash",
  time: new Date().toISOString(),
  businessDate: TODAY,
  status: "completed",
};
/**
 * The price here is 1,000 while the bill sold the shirt at 900, so an amount shows which of the
 * two it was reckoned from: 900 with the bill, 1,000 without one.
 */
const variant = { productId: 1, barcode: "", price: 1_000, cost: 500, discount: 50, lowStockLimit: 0 };
/**
 * The rice has 9 in the godown but a stock of 4, so a return has to limit the godown's part to the
 * stock before adding anything to it.
 */
const VARIANTS = [
  { ...variant, id: 1, sku: "S-1", stock: 5 },
  { ...variant, id: 2, sku: "R-2", stock: 4, godownStock: 9 },
];

/** The bill on a customer's account, with what was paid at the counter. */
function onAccount(payments: Partial<PaymentSplit>, installment?: InstallmentPlan): Partial<SaleOrder> {
  const split = { cash: 0, card: 0, bank: 0, easypaisa: 0, ...payments };
  const paid = split.cash + split.card;
  // What wasn't paid at the counter is owed, with the markup of a plan on top: 100 in cash and 400
  // by card leave 2,500 on the account.
  const onKhata = 3_000 - paid + (installment?.markup ?? 0);
  const khata = { paid, onKhata, balance: onKhata };
  return { paymentMethod: "Credit", customerId: "5", payments: split, khata, installment };
}

/**
 * The shop opened last. The helpers below read it when they are called, so a test that opens
 * another one sees that one's rows from then on.
 */
let shop: RealShop;
/**
 * Changes are laid over the usual bill, and stored lists come last, so a test can replace the
 * variants or the godown settings as a whole. Each call starts again from the stock of VARIANTS.
 */
const openShop = async (change: Partial<SaleOrder> = {}, stored: StoredForTest = {}) => {
  const godown_settings = { enabled: true, name: "Store" };
  const pos_completed_orders = [{ ...bill, ...change }];
  shop = await openRealShop({ pos_completed_orders, pos_variants: VARIANTS, godown_settings, ...stored });
};
beforeEach(() => openShop());

/**
 * Makes a new id for each call, so two equal calls are two returns; a test that sends the same
 * return again passes its own id in the last argument. The spaces around the reason must be gone
 * from what is saved.
 */
const giveBack = (quantities: Record<string, number>, more: Partial<ReturnRequest> = {}) =>
  performEvent(returnSoldGoods, {
    id: newReturnId(),
    orderId: "INV-1",
    quantities,
    reason: " Wrong Item ",
    user: "Ali",
    ...more,
  });
const giveBackUnbilled = (request: Omit<Parameters<typeof returnWithoutReceipt.plan>[0], "id">) =>
  performEvent(returnWithoutReceipt, { id: newReturnId(), ...request });
/**
 * The newest return comes first, because the event puts its record at the front. A shop without
 * returns may have no list yet, which counts as empty here.
 */
const returns = () => (shop.value("pos_returns") ?? []) as unknown[];
const stocks = () => (shop.value("pos_variants") as { stock: number }[]).map(({ stock }) => stock);

test("a return puts the goods back, marks the bill and says how it was paid", async () => {
  // One shirt at 900 and half a kilo at 150 make 975.
  const saved = await giveBack({ "1-M": 1, "2-": 0.5 });
  expect(saved).toEqual({ returnId: expect.stringMatching(/^RTN-\d+-[a-z0-9]{6}$/), orderId: "INV-1", amount: 975 });
  expect(returns()).toMatchObject([
    {
      id: saved.returnId,
      type: "partial",
      reason: "Wrong Item",
      refundTotal: 975,
      cashRefund: 975,
      businessDate: TODAY,
      items: [{ quantity: 3, returnQty: 1 }, { returnQty: 0.5 }],
      inventoryLog: [{ sku: "S-1", name: "Shirt", before: 5, after: 6 }, { after: 4.5 }],
    },
  ]);
  // What was said to lie in the godown was more than there was.
  expect(shop.value("pos_variants")).toMatchObject([{ stock: 6 }, { stock: 4.5, godownStock: 4.5 }]);
  // Moves are numbered from 0 within their return, so their ids stay apart even when one return
  // brings back several lines.
  expect(shop.value("pos_stock_moves")).toMatchObject([
    {
      id: `${saved.returnId}:0`,
      productId: 1,
      type: "return",
      qty: 1,
      reason: `Return ${saved.returnId} (order INV-1)`,
    },
    { id: `${saved.returnId}:1`, productId: 2, qty: 0.5, note: "Wrong Item" },
  ]);
  expect(shop.value("pos_completed_orders")).toMatchObject([{ status: "partially_returned" }]);

  // The rest of the bill: two shirts for 1,800 and 1.5 kilos for 225 make 2,025. The return counts
  // as full because nothing is left after it, although it didn't bring back everything itself.
  await giveBack({ "1-M": 2, "2-": 1.5 });
  expect(returns()).toMatchObject([{ type: "full", refundTotal: 2_025 }, {}]);
  expect(shop.value("pos_completed_orders")).toMatchObject([{ status: "fully_returned" }]);
  await expect(giveBack({ "1-M": 1 })).rejects.toThrow("Return quantity exceeds the remaining sold quantity.");
});

// Each case gives the way of paying, changes to the bill, changes to the request, and the fields
// of the record to look at. One shirt comes back, so 900 has to be accounted for. An undefined
// field means that the record must not claim a refund of that kind, as on a credit bill without a
// customer.
test.each<[string, Partial<SaleOrder>, Partial<ReturnRequest>, object]>([
  ["Kissan Card", {}, {}, { cashRefund: 900 }],
  ["Card", {}, { cashBack: 300 }, { cashRefund: 300 }],
  ["Split", {}, {}, { cashRefund: 900 }],
  ["Imported", {}, {}, { cashRefund: 900 }],
  ["JazzCash", {}, {}, { cashRefund: undefined, khataRefund: undefined, exchangeCredit: undefined }],
  ["Credit", {}, {}, { cashRefund: undefined, khataRefund: undefined }],
  ["Credit", { customerId: "5" }, {}, { cashRefund: 0, khataRefund: 900 }],
  ["Credit", { customerId: "5" }, { exchanging: true }, { cashRefund: 0, exchangeCredit: 900, khataRefund: undefined }],
])("a bill paid by %s %j, asked %j", async (paymentMethod, change, more, expected) => {
  await openShop({ paymentMethod, ...change });
  const { returnId } = await giveBack({ "1-M": 1 }, more);
  const [record] = returns() as Record<string, unknown>[];
  // Takes from the record just the fields that the case names, so each case checks its own and
  // leaves the others open. A field that the record lacks is read as undefined.
  expect({ ...Object.fromEntries(Object.keys(expected).map((key) => [key, record?.[key]])) }).toEqual(expected);
  // The lengths of the lists must match as well, so an empty list proves that no row was written
  // to the account. A row is expected only where the refund goes to the khata; an exchange credit
  // leaves the account alone.
  expect(shop.value("pos_ledger_txns") ?? []).toMatchObject(
    "khataRefund" in expected && expected.khataRefund
      ? [{ id: `${returnId}:khata`, partyId: "5", type: "return", credit: 900, documentId: returnId, date: TODAY }]
      : [],
  );
});

/**
 * A thrown message needs only to contain this text, so the start of the sentence is enough for
 * both cases.
 */
const CANCELLATION = "Only an unreturned bill can be cancelled";
// Each case gives the refusal, the quantities, changes to the request and perhaps changes to the
// bill. The limits are tried just beyond their edge: 4 of 3 shirts, or 901 in cash for a refund of
// 900. A cancellation must take back the whole bill and can't be an exchange, and a payment made
// in several ways can't be called uncollected.
test.each<[string, Record<string, number>, Partial<ReturnRequest>, Partial<SaleOrder>?]>([
  ["Original sale no longer exists.", { "1-M": 1 }, { orderId: "INV-9" }],
  ["Enter a return reason.", { "1-M": 1 }, { reason: " " }],
  ["Select at least one item to return.", { "1-M": 0 }, {}],
  ["Invalid return quantity.", { "9-": 1 }, {}],
  ["Invalid return quantity.", { "1-M": 1.5 }, {}],
  ["Invalid return quantity.", { "2-": 0.0005 }, {}],
  ["Return quantity exceeds the remaining sold quantity.", { "1-M": 4 }, {}],
  ["Cash given back must be between 0 and the refund.", { "1-M": 1 }, { cashBack: 901 }, { paymentMethod: "Card" }],
  [
    "Cancel / Return is only available",
    { "1-M": 3, "2-": 2 },
    { orderCancellation: true },
    { businessDate: "2024-01-05" },
  ],
  [CANCELLATION, { "1-M": 3 }, { orderCancellation: true }],
  [CANCELLATION, { "1-M": 3, "2-": 2 }, { orderCancellation: true, exchanging: true }],
  ["Uncollected cancellation needs", { "1-M": 3, "2-": 2 }, { uncollected: true }, { paymentMethod: "Split" }],
  ["Uncollected cancellation needs", { "1-M": 3, "2-": 2 }, { uncollected: true }, onAccount({ cash: 100, card: 400 })],
])("refuses: %s %j %j", async (sentence, quantities, more, change) => {
  await openShop(change);
  await expect(giveBack(quantities, more)).rejects.toThrow(sentence);
  // A refusal has to come before anything is written: no return is saved and the stock is still 5
  // and 4.
  expect([returns(), stocks()]).toEqual([[], [5, 4]]);
});

test("a cancelled bill that was never paid corrects the day's sales, unless they are closed", async () => {
  const all = { "1-M": 3, "2-": 2 };
  // First way to be closed: the day of the bill has a close of its own.
  await openShop({}, { pos_day_closes: [{ id: "DC-1", date: TODAY }] });
  await expect(giveBack(all, { uncollected: true })).rejects.toThrow("This bill belongs to a closed cash period.");
  // Second way: the close of the evening before already counted today's 3,000 in cash ahead. Its
  // date isn't the bill's, so looking for a close of today alone would miss it and the sale would
  // be corrected after it was counted.
  const lastEvening = { id: "DC-2", date: dayBefore(TODAY), nextBusinessDate: TODAY, leavesDayOpen: true };
  const counted = { closedAt: new Date().toISOString(), countedAhead: { cashSales: 3_000 } };
  await openShop({}, { pos_day_closes: [{ ...lastEvening, ...counted }] });
  await expect(giveBack(all, { uncollected: true })).rejects.toThrow("This bill belongs to a closed cash period.");
  await openShop();
  await giveBack(all, { uncollected: true, orderCancellation: true });
  // No money leaves the drawer, so the cash refund is 0; the 3,000 that the bill had added to the
  // cash sales is taken off as a correction instead.
  expect(returns()).toMatchObject([
    { uncollectedCancellation: true, orderCancellation: true, cashCorrection: 3_000, cashRefund: 0, type: "full" },
  ]);
});

test.each<[string, Partial<SaleOrder>]>([
  ["an advance", onAccount({ cash: 500 })],
  ["all of it paid", onAccount({ cash: 3_000 })],
  ["instalments", onAccount({ cash: 500 }, buildInstallmentPlan(3_000, 500, 3, 10))],
])("nothing is left of a bill on the wrong account, with %s, when its payment never came", async (_what, change) => {
  const order = { ...bill, ...change };
  // The account starts with the rows that the sale itself writes, so the return has real debts and
  // payments to undo.
  await openShop(change, { pos_ledger_txns: accountRows(order, new Date()) });
  await giveBack({ "1-M": 3, "2-": 2 }, { uncollected: true, orderCancellation: true });
  const back = returns() as SaleReturn[];
  // The advance must be undone along with the debt. Crediting only the goods would leave the
  // customer with 500 in their favour that they never paid.
  expect(customerDue(shop.value("pos_ledger_txns") as LedgerEntry[], "5")).toBe(0);
  expect(dayCloseTotals(TODAY, 0, [order], [], [], back)).toMatchObject({ cashSales: 0, refunds: 0, expected: 0 });
  const { cash, credit, returnedCash, returnedKhata, returnedOther } = dayTotalSummary(TODAY, [order], back);
  // The credit sale itself still counts on its day, so it is compared after what went back to the
  // khata; the two must cancel out.
  expect([cash, credit - returnedKhata, returnedCash, returnedOther]).toEqual([0, 0, 0, 0]);
});

test("a bill of any age, and lines without a product of this shop", async () => {
  // Without a product id, the shirt is found in stock by its sku.
  const { productId: _productId, ...bySku } = shirt;
  // A product id of null is different from a missing one: the rice is refunded but not put back,
  // even though its sku is in stock. So the amount is 900 and 150, while the stock goes from 5 and
  // 4 to 6 and 4.
  const items = [bySku, { ...rice, productId: null }] as CartLine[];
  await openShop({ items, time: LONG_AGO, businessDate: localDay(LONG_AGO) });
  expect(await giveBack({ "1-M": 1, "2-": 1 })).toMatchObject({ amount: 1_050 });
  expect(stocks()).toEqual([6, 4]);
  await expect(giveBack({ "1-M": 3 })).rejects.toThrow("Return quantity exceeds");
});

test("only one exchange waits at a time, while other returns go on", async () => {
  const credit = await giveBack({ "1-M": 1 }, { exchanging: true });
  // What the return answers is the very credit that the counter then finds waiting, so a sale can
  // be settled with either.
  expect(pendingExchangeCredit()).toEqual(credit);
  const receiptless = { lines: [{ variantId: 1, qty: 1, name: "Shirt" }], reason: "Other", user: "Ali" };
  const refusal = "Complete or refund the pending exchange first.";
  await expect(giveBack({ "1-M": 1 }, { exchanging: true })).rejects.toThrow(refusal);
  await expect(giveBackUnbilled({ ...receiptless, exchanging: true })).rejects.toThrow(refusal);
  await giveBack({ "1-M": 1 });
  await giveBackUnbilled(receiptless);
  // The waiting exchange, the plain return and the one without a bill. The two refused ones left
  // no record.
  expect(returns()).toHaveLength(3);
});

test("goods without a bill come back at their price of today, in whole rupees", async () => {
  // At 999 a kilo, 1.5 kilos come to 1,498.50, which makes the rounding visible.
  await openShop({}, { pos_variants: VARIANTS.map((each) => (each.id === 2 ? { ...each, price: 999 } : each)) });
  const line = { variantId: 2, name: "Rice", unit: "Kg", qty: 1.5 };
  const shirts = { variantId: 1, name: "Shirt", qty: 2 };
  const back = (lines: (typeof line | typeof shirts)[], reason = "Other") =>
    giveBackUnbilled({ lines, reason, user: "Ali" });
  // Both the reason and the goods are missing here, so this also fixes the order of the checks:
  // the reason is asked for first.
  await expect(back([], "")).rejects.toThrow("Enter a return reason.");
  await expect(back([])).rejects.toThrow("Scan at least one item to return.");
  await expect(back([{ ...shirts, variantId: 9 }])).rejects.toThrow("Shirt no longer exists.");
  await expect(back([{ ...shirts, qty: 1.5 }])).rejects.toThrow("Enter a valid quantity for Shirt.");

  // Two shirts at 1,000 and the rice at 1,498.50 make 3,498.50, rounded up to 3,499. The discount
  // of 50 on the variant isn't taken off.
  const { returnId, orderId, amount } = await back([shirts, line]);
  expect([orderId, amount]).toEqual(["", 3_499]);
  expect(returns()).toMatchObject([
    {
      noReceipt: true,
      type: "partial",
      cashRefund: 3_499,
      items: [{ cartId: `${returnId}:0`, sku: "S-1", cost: 500 }, {}],
    },
  ]);
  expect(stocks()).toEqual([7, 5.5]);
  expect(shop.value("pos_stock_moves")).toMatchObject([{ reason: `Return ${returnId} (no receipt)` }, {}]);
});

test("two tabs can't take back the same goods", async () => {
  const all = { "1-M": 3 };
  // All three start before any has finished. The first takes all the shirts, so the others must be
  // checked against what it saved. The third is refused as a whole: its rice would have been free
  // to return, but the stock of 4 doesn't change.
  const outcomes = await Promise.allSettled([giveBack(all), giveBack(all), giveBack({ "1-M": 1, "2-": 2 })]);
  expect(outcomes.map(({ status }) => status)).toEqual(["fulfilled", "rejected", "rejected"]);
  expect([returns().length, stocks()]).toEqual([1, [8, 4]]);
});

test("a return that is sent again is there once, and a changed one is not taken for it", async () => {
  // A fixed id stands for one return that is sent again, as when its answer got lost.
  const id = "RTN-1-abcdef";
  const saved = await giveBack({ "1-M": 1, "2-": 0 }, { id });
  // A line with a quantity of 0 and a line left out mean the same, so this is recognised as the
  // same request and gets the saved answer.
  expect(await giveBack({ "1-M": 1 }, { id })).toEqual(saved);
  expect([returns().length, stocks()]).toEqual([1, [6, 4]]);
  const changed = "This return was already saved, with a refund of Rs. 900.";
  await expect(giveBack({ "1-M": 2 }, { id })).rejects.toThrow(changed);
  // The same goods, but as an exchange: how the refund is given is part of what is compared.
  await expect(giveBack({ "1-M": 1 }, { id, exchanging: true })).rejects.toThrow(changed);

  const unbilled = {
    id: "RTN-2-abcdef",
    lines: [{ variantId: 2, qty: 1, name: "Rice" }],
    reason: "Other",
    user: "Ali",
  };
  await performEvent(returnWithoutReceipt, unbilled);
  await performEvent(returnWithoutReceipt, unbilled);
  const more = { ...unbilled, lines: [{ variantId: 1, qty: 1, name: "Shirt" }] };
  await expect(performEvent(returnWithoutReceipt, more)).rejects.toThrow("already saved, with a refund of Rs. 1,000.");
  // Of the four calls without a bill's reference, the rice was added once, from 4 to 5, and the
  // refused shirt not at all.
  expect([returns().length, stocks()]).toEqual([2, [6, 5]]);
});

test("without a godown, everything comes back into the shop", async () => {
  await openShop({}, { godown_settings: { enabled: false, name: "Store" } });
  await giveBack({ "2-": 1 });
  // The bill says that the rice came from the godown, but with the godown switched off the kilo
  // counts for the shop. The godown's 9 is still limited to the 4 that were in stock.
  expect(shop.value("pos_variants")).toMatchObject([{}, { stock: 5, godownStock: 4 }]);
});

test("the markup of instalments is owed no longer once all goods have come back", async () => {
  const installment = { markup: 450 } as SaleOrder["installment"];
  await openShop({ paymentMethod: "Credit", customerId: "5", installment });
  await giveBack({ "1-M": 3 });
  // Only the shirts are credited as long as the rice is still with the customer; the markup of 450
  // stays owed.
  expect(shop.value("pos_ledger_txns")).toMatchObject([{ type: "return", credit: 2_700 }]);
  const { returnId } = await giveBack({ "2-": 2 });
  // The markup gets a row of its own beside the 300 for the rice, tied to the return that
  // completed the bill.
  expect(shop.value("pos_ledger_txns")).toMatchObject([
    {},
    { type: "return", credit: 300 },
    { type: "markup", credit: 450, partyId: "5", documentId: returnId },
  ]);
});

test("on an account of the shop server, the server takes the goods back", () => {
  const { command, answer } = returnSoldGoods.inShop ?? {};
  const days = { openDay: undefined, closes: [], lastBillDay: undefined, known: undefined };
  const catalogue = { variants: [], products: [] };
  const stored = {
    bill,
    returns: [],
    unbilled: [],
    unitMoves: [],
    ...catalogue,
    godown: { enabled: false, name: "Store" },
    ...days,
  };
  const request = {
    id: "RTN-1",
    orderId: "INV-1",
    quantities: { "1-M": 1 },
    reason: "Other",
    user: "Ali",
    cashBack: 300,
  };
  // The id and the user stay behind, since the server sets both. The rest of the request must
  // arrive as it was asked, with exchanging filled in as false.
  const { id: _id, user: _user, ...action } = request;
  expect(command?.(request, stored)).toEqual({
    to: "customer",
    request: { op: "submit", action: { kind: "return", ...action, exchanging: false } },
  });
  expect(() => command?.({ ...request, reason: " " }, stored)).toThrow("Enter a return reason.");
  // The id and the amount differ from what this side would reckon, which shows that the server's
  // answer is passed on as it is.
  const saleReturn = { returnId: "RTN-9", orderId: "INV-1", amount: 891 };
  expect(answer?.({ saleReturn }, request)).toEqual(saleReturn);
  expect(() => answer?.({}, request)).toThrow("Return needs recovery.");
});

test("a bill edit that was opened before a return sells nothing again", async () => {
  // Saves the bill with this many shirts and no rice. The expected snapshot says which state of
  // the bill the edit was opened on.
  const save = (expected: string, quantity: number) => {
    const items = [{ ...shirt, quantity }];
    const request = { id: crypto.randomUUID(), expected, items, reason: "Fewer", user: "Ali", time: bill.time };
    return performEvent(editBill, { bill, request });
  };
  const snapshot = () => {
    const [order = bill] = shop.value("pos_completed_orders") as SaleOrder[];
    return editSnapshot(order, returns() as never);
  };

  await giveBack({ "1-M": 1 });
  // Taken between two returns, so it is out of date as soon as the second is saved. Accepting it
  // would let the edit count a returned shirt as still sold.
  const opened = snapshot();
  await giveBack({ "1-M": 1 });
  await expect(save(opened, 2)).rejects.toThrow("This bill changed.");
  await save(snapshot(), 1);
  // Two shirts and the rice have come back by now; the customer keeps one shirt.
  expect(stocks()).toEqual([7, 6]);
  // One shirt is left to return after the edit, not the three of the first bill.
  await expect(giveBack({ "1-M": 2 })).rejects.toThrow("Return quantity exceeds");
  expect(await giveBack({ "1-M": 1 })).toMatchObject({ amount: 900 });
  expect(shop.value("pos_completed_orders")).toMatchObject([{ status: "fully_returned", total: 2_700 }]);
});

test("no tax is left of a bill that has come back whole, with an edit in between", async () => {
  // The taxes of the lines are 17% of 2,700 and of 300, together 510. The discount of 300 is a
  // tenth of the bill, so 459 of tax remains, and 2,700 and 459 make the total of 3,159.
  const items = [
    { ...shirt, taxRate: 17, tax: 459 },
    { ...rice, taxRate: 17, tax: 51 },
  ];
  await openShop({ items, discount: 300, tax: 459, total: 3_159 }, { pos_business_day: TODAY });
  await giveBack({ "2-": 1.333 });
  const [order = bill] = shop.value("pos_completed_orders") as SaleOrder[];
  // What the customer keeps after 1.333 kilos came back: the rest of the rice, and one shirt
  // fewer.
  const kept = [
    { ...shirt, quantity: 2 },
    { ...rice, quantity: 0.667 },
  ];
  const request = { id: "edit-01", expected: editSnapshot(order, returns() as never), items: kept, reason: "Fewer" };
  await performEvent(editBill, { bill: order, request: { ...request, user: "Ali", time: bill.time } });
  await giveBack({ "1-M": 1 });
  await giveBack({ "1-M": 1, "2-": 0.667 });
  const [edited] = shop.value("pos_completed_orders") as SaleOrder[];
  const { refunded, tax } = givenBackOf(returns() as SaleReturn[], "INV-1");
  // Three returns with uneven parts must add up to exactly the edited bill. Rounding each one by
  // itself could leave a rupee of refund or tax over.
  expect([refunded, tax]).toEqual([edited?.total, edited?.tax]);
});
