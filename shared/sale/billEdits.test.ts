/*
 * Checks what an edit does to a bill's totals, payments, customer account, stock and audit entry,
 * and which edits are refused. Most tests start from one of two small bills, change the lines and
 * run them through the edit helper, which builds a request that fits the bill and its returns.
 * Bill, variants and context agree with each other by default, so a test overrides just the values
 * it is about. The last tests cover the check whether a bill can be edited at all, and the helpers
 * for comparing bills and for trade offers.
 */
import { expect, test } from "vitest";
import { dayTotalSummary } from "../day/dayCloseTotals";
import { editLineTrade, lineTradeChanged, tradeOfferAmount } from "../money/tradeOffer";
import type { Variant } from "../records/product";
import type { CartLine, SaleOrder } from "../records/sale";
import type { SaleReturn } from "../records/saleReturn";
import { dashboardCredit } from "../reports/dashboard/dashboardCredit";
import { stableEditJson } from "../stableJson";
import { type BillEditContext, billEditProblem, buildBillEdit, editSnapshot } from "./billEdits";

const DAY = "2025-03-05";

const rice: CartLine = { cartId: "a", productId: 1, name: "Rice", sku: "R-1", price: 100, quantity: 5 };
const syrup: CartLine = { cartId: "b", productId: 2, name: "Syrup", sku: "S-1", price: 200, quantity: 1 };
/**
 * The goods come to 5 × 100 + 200 = 700. Less the discount of 100 that leaves 600, and a tax of 60
 * makes the rate 10 percent, which the tests below count on.
 */
const bill: SaleOrder = {
  id: "INV-1",
  cashier: "Ali",
  items: [rice, syrup],
  subtotal: 700,
  discount: 100,
  tax: 60,
  total: 660,
  paymentMethod: "Cash",
  payments: { cash: 660, card: 0, bank: 0, easypaisa: 0 },
  time: "2025-03-05T07:00:00.000Z",
  businessDate: DAY,
  status: "completed",
};
/**
 * Half of the 1,000 is paid and half is on the account. The balance of 500 equals the context's
 * customerBalance, so nothing else is owed unless a test says so.
 */
const creditBill: SaleOrder = {
  ...bill,
  subtotal: 1000,
  discount: 0,
  tax: 0,
  total: 1000,
  items: [{ ...rice, quantity: 10 }],
  paymentMethod: "Credit",
  customerId: "7",
  khata: { previous: 0, paid: 500, onKhata: 500, balance: 500 },
};

/**
 * The price is a hundred times the id, so that variants 1 and 2 cost what rice and syrup do on the
 * bill. Their codes differ from those of the lines, which are therefore matched by product number.
 */
const variant = (id: number, values: Partial<Variant> = {}): Variant => ({
  id,
  productId: id,
  sku: `V-${id}`,
  barcode: "",
  price: id * 100,
  cost: 50,
  discount: 0,
  stock: 10,
  lowStockLimit: 0,
  ...values,
});
const context: BillEditContext = {
  day: DAY,
  closes: [],
  returns: [],
  variants: [variant(1), variant(2)],
  products: [],
  customerBalance: 500,
};
/**
 * The refund is price times quantity, without the bill's discount or tax: two of rice give 200.
 */
const returnOf = (line: CartLine, returnQty: number): SaleReturn => ({
  id: "R",
  originalOrderId: "INV-1",
  type: "partial",
  items: [{ ...line, returnQty }],
  refundTotal: line.price * returnQty,
  time: bill.time,
});

/**
 * The snapshot is taken with the same returns that the context gets. Otherwise each test with
 * returns would end in the refusal of a changed bill.
 */
function edit(order: SaleOrder, items: CartLine[], changes: Partial<BillEditContext> = {}) {
  const request = {
    id: "edit-01",
    expected: editSnapshot(order, changes.returns ?? []),
    items,
    reason: " Customer changed purchase ",
    user: "Ali",
    time: "2025-03-05T08:00:00.000Z",
  };
  return buildBillEdit(order, request, { ...context, ...changes });
}

// Rice for 200 and syrup for 200 make 400. The discount stays 100 and 10 percent of the remaining
// 300 is 30, so 330 of the 660 are refunded. Three pieces go back on top of the 10 in stock.
test("a smaller cash bill keeps its discount and tax rate, refunds cash and takes the goods back", () => {
  const { order, stock, moves, ledger, audit } = edit(bill, [{ ...rice, quantity: 2 }, syrup]);
  expect(order).toMatchObject({ subtotal: 400, discount: 100, tax: 30, total: 330, status: "completed" });
  expect(order.payments?.cash).toBe(330);
  expect(audit).toMatchObject({ oldNet: 660, net: 330, difference: -330, cashRefund: 330, accountDelta: 0 });
  expect(order.billEdits).toEqual([audit]);
  expect(stock).toEqual([variant(1, { stock: 13 })]);
  expect(moves).toMatchObject([{ id: "BE-edit-01-0", productId: 1, type: "return", qty: 3, date: DAY }]);
  expect(ledger).toEqual([]);
});

test("a credit bill that was partly paid by card is not edited: the card would be forgotten", () => {
  const payments = { cash: 350, card: 150, bank: 0, easypaisa: 0 };
  expect(billEditProblem({ ...creditBill, payments }, DAY)).toContain("Use Process Return for card");
});

// The new total of 400 is below the 500 already paid, so 100 is handed back in cash. The whole 500
// on the account is cancelled; both together make up the 600 by which the bill shrank.
test("a credit bill reduced below what was paid refunds the excess and takes the rest off the account", () => {
  const { order, ledger, audit } = edit(creditBill, [{ ...rice, quantity: 4 }]);
  expect(audit).toMatchObject({ cashRefund: 100, accountDelta: -500 });
  expect(order.khata).toEqual({ previous: 0, paid: 400, onKhata: 0, balance: 0 });
  expect(order.payments?.cash).toBe(400);
  expect(ledger).toMatchObject([{ id: "BE-edit-01", partyId: "7", debit: 0, credit: 500, documentId: "INV-1" }]);
});

// Seven were kept and six are wanted, but the bill still lists the three returned: 9 × 100 = 900,
// of which 400 is on the account. The return's 300 is taken off separately by the day's total and
// the dashboard, which leaves 100 owed. Had the edit already deducted it, it would count twice.
test("what came back of a credit bill before its edit is taken off the ways to pay once", () => {
  const returned = { ...returnOf(rice, 3), khataRefund: 300, cashRefund: 0, businessDate: DAY };
  const { order } = edit(creditBill, [{ ...rice, quantity: 6 }], { returns: [returned], customerBalance: 200 });
  expect(order).toMatchObject({ total: 900, khata: { paid: 500, onKhata: 400, balance: 100 } });
  expect(dayTotalSummary(DAY, [order], [returned])).toMatchObject({
    cash: 500,
    credit: 400,
    returnedKhata: 300,
    net: 600,
  });
  expect(dashboardCredit([order], [returned], [])).toEqual({ amount: 100, count: 1 });
});

// After eight came back, goods for 200 are kept although 500 was paid. One more piece must add 100
// to the account, not be set off against that surplus: 11 × 100 - 500 = 600 on the account, and
// the balance goes from -300 to -200.
test("goods added to a credit bill go on the account, although more was paid than the customer has kept", () => {
  const returned = { ...returnOf(rice, 8), khataRefund: 800, cashRefund: 0, businessDate: DAY };
  const { order, audit } = edit(creditBill, [{ ...rice, quantity: 3 }], { returns: [returned], customerBalance: -300 });
  expect(audit).toMatchObject({ oldNet: 200, net: 300, cashRefund: 0, accountDelta: 100 });
  expect(order.khata).toEqual({ previous: 0, paid: 500, onKhata: 600, balance: -200 });
});

test("an edited credit bill tells what else is owed by now, so that its receipt adds up", () => {
  // Of 2,000 that were owed before, 1,200 have been paid since.
  const owing = { ...creditBill, khata: { previous: 2_000, paid: 500, onKhata: 500, balance: 2_500 } };
  // Two more pieces add 200 to the balance of 1,300. Of these 1,500 the bill itself accounts for
  // 700, so 800 is shown as the earlier debt instead of the 2,000 first saved.
  const { order } = edit(owing, [{ ...rice, quantity: 12 }], { customerBalance: 1_300 });
  expect(order.khata).toEqual({ previous: 800, paid: 500, onKhata: 700, balance: 1_500 });
});

// Old and new lines cancel out, so there is no stock to save, no move and no ledger entry, only
// the audit entry on the bill.
test("an edit that changes nothing still leaves its entry", () => {
  const { order, stock, moves, ledger } = edit(creditBill, creditBill.items);
  expect([order.billEdits?.length, stock, moves, ledger]).toEqual([1, [], [], []]);
});

test("what was returned stays on the bill at the price of its refund", () => {
  const returns = [returnOf(rice, 2)];
  // A request holds what the customer keeps, so three, not five, means no change here.
  const kept = { ...rice, quantity: 3 };
  const unchanged = edit(bill, [kept, syrup], { returns });
  expect(unchanged.order).toMatchObject({ items: bill.items, total: 660, status: "partially_returned" });
  expect(unchanged.audit).toMatchObject({ oldNet: 460, difference: 0 });

  // Rice is missing from the request, yet its two returned pieces are put back, after the
  // requested lines.
  const left = edit(bill, [syrup], { returns });
  expect(left.order.items).toEqual([syrup, { ...rice, quantity: 2 }]);

  // A new trade offer splits the line: two pieces keep the old id and the refunded price, three
  // get an id made of the request's id and the line's index. The goods are still five in all, so
  // nothing moves in stock.
  const cheaper = edit(bill, [editLineTrade(kept, 10), syrup], { returns });
  expect(cheaper.order.items).toMatchObject([
    { cartId: "a", quantity: 2, price: 100 },
    { cartId: "BE-edit-01-0", quantity: 3, price: 90, tradeDiscount: 10 },
    { cartId: "b" },
  ]);
  expect(cheaper.moves).toEqual([]);
});

// Of 10 pieces 4 lie in the godown. Five that come back raise both numbers, to 15 and 9, and the
// shop's own 6 stay as they are.
test("goods from the godown go back there", () => {
  const delivered = { ...bill, items: [{ ...rice, fromGodown: true }, syrup] };
  const variants = [variant(1, { godownStock: 4 }), variant(2)];
  const godown = { enabled: true, name: "Godown" };
  expect(edit(delivered, [syrup], { variants, godown }).stock).toEqual([variant(1, { stock: 15, godownStock: 9 })]);
  const fewer = { ...rice, fromGodown: true, quantity: 2 };
  const left = edit(delivered, [fewer, syrup], { variants, godown }).stock;
  expect(left).toEqual([variant(1, { stock: 13, godownStock: 7 })]);

  // Since it was switched off, all goods lie in the shop.
  expect(edit(delivered, [syrup]).stock).toEqual([variant(1, { stock: 15 })]);

  // A deleted product has no stock, but keeps its godown part.
  const deleted = [variant(1, { stock: 0, godownStock: 8 }), variant(2)];
  // The godown part of 8 exceeds the stock of 0 and is cut to 0 first, so the five returned pieces
  // count for the shop.
  expect(edit(bill, [syrup], { variants: deleted }).stock).toEqual([variant(1, { stock: 5, godownStock: 0 })]);
});

test("the tax follows the rate of the lines, and added goods are sold like all others", () => {
  // Worked out from the totals, the rate would be 1 / 10, or 10 percent. The line's own 5 percent
  // gives 0.5 + 50.5 = 51 on goods of 1,010.
  const gum = { ...rice, price: 10, quantity: 1, taxRate: 5, tax: 1, uom: "pcs" };
  // Half a rupee of tax was rounded to a whole one.
  const small = { ...bill, items: [gum], subtotal: 10, discount: 0, tax: 1, total: 11 };
  const phone = { ...syrup, price: 1_000, unit: "Box", warrantyMonths: 12 };
  const variants = [variant(1), variant(2, { price: 1_000 })];
  const { order } = edit(small, [gum, phone], { variants });
  expect(order).toMatchObject({ subtotal: 1_010, tax: 51, total: 1_061 });
  expect(order.items).toMatchObject([
    { cartId: "a", taxRate: 5, tax: 0.5 },
    { cartId: "b", taxRate: 5, tax: 50.5, uom: "Box", warrantyUntil: "2026-03-05" },
  ]);
});

// Runs without and with a godown, since each has its own stock arithmetic. Going from five to two
// lifts -60 to -57, which is allowed though still below zero; a sixth piece would make it -61.
test.each([undefined, { enabled: true, name: "Godown" }])(
  "a line of goods that stand below zero can be lowered, not raised",
  (godown) => {
    const below = { godown, variants: [variant(1, { stock: -60, godownStock: 0 }), variant(2)] };
    const sold = (quantity: number) => edit(bill, [{ ...rice, quantity }, syrup], below).stock;
    expect(sold(2)).toEqual([variant(1, { stock: -57, godownStock: 0 })]);
    expect(() => sold(6)).toThrow("Not enough available stock for V-1.");
  },
);

/**
 * Its id is not on the bill, so it is priced from the catalogue and not from a saved line.
 */
const newLine: CartLine = { ...syrup, cartId: "c", price: 200 };

test("what is added to a bill costs what it would at the counter: the credit price on account, wholesale beside wholesale", () => {
  // With a price of 200 and a discount of 10, cash costs 190, credit 250 and wholesale 170.
  const urea = { discount: 10, attributes: { udhaar_price: "250", wholesale_price: "170" } };
  const variants = [variant(1), variant(2, urea)];
  const onCredit = { ...newLine, price: 250, udhaar: true, cashPrice: 200, originalPrice: 250 } as const;
  const wholesale = { ...newLine, price: 170, wholesale: true };
  const ofTraders = { ...bill, items: [{ ...rice, wholesale: true }, syrup] };
  const added = (order: SaleOrder, line: CartLine) => edit(order, [rice, line], { variants }).order.items[1];

  expect(added(creditBill, onCredit)).toMatchObject({ price: 250, originalPrice: 250, discount: 0, cashPrice: 200 });
  expect(added(ofTraders, wholesale)).toMatchObject({ price: 170, originalPrice: 200, discount: 30, wholesale: true });
  // Ten percent is taken off the credit price: 250 - 25 = 225.
  expect(added(creditBill, editLineTrade(onCredit, 0, 10))).toMatchObject({ price: 225, tradeDiscount: 25 });
  // So an older counter asks for it.
  const cash = { ...newLine, price: 190 };
  for (const order of [bill, creditBill, ofTraders]) expect(added(order, cash)).toMatchObject({ price: 190 });
  // The credit price needs a credit bill, and the wholesale price a bill that already has a
  // wholesale line.
  for (const [order, line] of [
    [bill, onCredit],
    [bill, wholesale],
    [creditBill, wholesale],
  ] as const) {
    expect(() => added(order, line)).toThrow("New items must use the current");
  }
});

// Each row gives the refused case, a part of its message, the requested lines and, where needed, a
// changed context. For 16 pieces, 11 more than the bill's five are needed and only 10 are there.
// In the last row all rice was refunded for 500, while free syrup leaves a bill of 500 - 100 + 40
// = 440.
test.each<[string, string, CartLine[], Partial<BillEditContext>?]>([
  ["no lines", "Keep at least one item.", []],
  ["a line twice", "Duplicate bill line.", [rice, rice]],
  ["another product under an old line", "Bill item identity changed.", [{ ...rice, productId: 2 }]],
  [
    "an archived product",
    "Choose an active",
    [newLine],
    { variants: [variant(1), variant(2, { status: "Inactive" })] },
  ],
  ["an old price for a new line", "New items must use the current", [{ ...newLine, price: 190 }]],
  ["half a piece", "Enter a valid item quantity", [{ ...rice, quantity: 2.5 }]],
  ["a trade offer of half a percent", "Enter a valid trade offer.", [{ ...rice, tradeDiscountPercent: 10.5 }]],
  [
    "more of what expired last month",
    "Syrup is expired and cannot be added.",
    [{ ...syrup, quantity: 2 }],
    { variants: [variant(1), variant(2, { attributes: { expiry_date: "2025-02" } })] },
  ],
  [
    "goods without a price",
    "Syrup has no selling price.",
    [{ ...newLine, price: 0 }],
    { variants: [variant(1), variant(2, { price: 0 })] },
  ],
  ["a serial number sold twice", "must remain one unit", [{ ...newLine, serial: "123", quantity: 2 }]],
  ["more than there is", "Not enough available stock for V-1.", [{ ...rice, quantity: 16 }]],
  [
    "more of a product that is gone",
    "Syrup no longer exists.",
    [rice, { ...syrup, quantity: 2 }],
    { variants: [variant(1)] },
  ],
  ["less than was refunded", "below the refunds", [{ ...syrup, tradeDiscount: 200 }], { returns: [returnOf(rice, 5)] }],
])("refuses %s", (_what, message, items, changes) => {
  expect(() => edit(bill, items, changes)).toThrow(message);
});

test("goods of a deleted product leave the bill without coming into stock", () => {
  const isDeleted = { deletedAt: "2025-03-05" };
  // The product list is empty and no other pack matches, so the syrup has nowhere to go and is
  // reported under the line's own name. The customer still gets its 200 and the 10 percent tax
  // back.
  const { stock, moves, audit } = edit(bill, [rice], {
    variants: [variant(1), variant(2, { ...isDeleted, stock: 0 })],
  });
  expect([stock, moves, audit.difference]).toEqual([[], [], -220]);
  expect(audit.unstocked).toEqual([{ name: "Syrup", qty: 1 }]);
});

// The balance of 500 is over the limit of 400 from the start, so the limit can only be tested
// against an edit that adds to the debt.
test("a bill can get smaller beyond the credit limit, but not larger", () => {
  const limited = { creditLimit: 400 };
  expect(() => edit(creditBill, [{ ...rice, quantity: 11 }], limited)).toThrow("Credit limit Rs. 400 would be crossed");
  expect(edit(creditBill, [{ ...rice, quantity: 9 }], limited).audit.accountDelta).toBe(-100);
});

test("refuses a bill that changed since it was opened", () => {
  // Built by hand, because the edit helper would take a fresh snapshot and hide the change.
  const request = {
    id: "edit-01",
    expected: editSnapshot(bill, []),
    items: [rice],
    reason: "x",
    user: "Ali",
    time: bill.time,
  };
  const changed = { ...bill, status: "partially_returned" } as const;
  expect(() => buildBillEdit(changed, request, context)).toThrow("This bill changed. Reopen it before editing again.");
  // A return made since then counts as a change too, even if the bill's own fields are the same.
  const returned = { ...context, returns: [returnOf(rice, 1)] };
  expect(() => buildBillEdit(bill, request, returned)).toThrow("This bill changed. Reopen it before editing again.");
  expect(() => buildBillEdit(bill, { ...request, reason: " " }, context)).toThrow("Enter a reason for this bill edit.");
});

test.each<[string, string, Partial<SaleOrder>]>([
  ["of another day", "another or closed business day", { businessDate: "2025-03-04" }],
  ["paid by card", "card, split, installment or exchange", { paymentMethod: "Card" }],
  ["of another counter", "at its original counter", { mirrored: true }],
  ["sent to FBR", "original document correction flow", { fbrStatus: "pending" }],
  ["that was imported", "original document correction flow", { externalId: "candela:1" }],
  ["on credit without an account", "no complete customer settlement", { paymentMethod: "Credit" }],
])("a bill %s cannot be edited", (_what, message, values) => {
  // The unchanged bill must pass first, so that each refusal below comes from the one value that
  // its row changes.
  expect(billEditProblem({ ...bill, fbrStatus: "disabled" }, DAY)).toBeNull();
  expect(billEditProblem({ ...bill, ...values }, DAY)).toContain(message);
});

test("a closed day's bills cannot be edited", () => {
  expect(billEditProblem(bill, DAY, [{ date: DAY }])).toContain("closed business day");
  // Without a current day no bill can belong to it, so the edit is refused.
  expect(billEditProblem(bill, "")).toContain("closed business day");
});

test("equal bills give equal texts, whatever the order of their fields", () => {
  // Capitals sort before small letters, fields that are undefined are left out and arrays keep
  // their order.
  expect(stableEditJson({ b: [2, { d: 1, c: undefined }], B: 1, a: null })).toBe('{"B":1,"a":null,"b":[2,{"d":1}]}');
});

test("a trade offer stays between nothing and the rate, in whole paisa", () => {
  expect(tradeOfferAmount(200, 0, 150)).toBe(200);
  expect(tradeOfferAmount(200, 250)).toBe(200);
  // Ten percent of 99.99 is 9.999, rounded to 10.
  expect(tradeOfferAmount(99.99, 0, 10)).toBe(10);
  expect(tradeOfferAmount(200, -5)).toBe(0);
  // The old offer of 10 is undone first: 89.99 + 10 = 99.99. Half of that rounds to 50, which
  // leaves 49.99, and the discount becomes 12 - 10 + 50 = 52.
  const offered = editLineTrade({ ...rice, price: 89.99, discount: 12, tradeDiscount: 10 }, 0, 50);
  expect(offered).toMatchObject({ price: 49.99, discount: 52, tradeDiscount: 50, tradeDiscountPercent: 50 });
  expect(lineTradeChanged(rice, offered)).toBe(true);
  // No offer and an offer of 0 are the same, and a new quantity is no change of trade. Otherwise
  // such a line would be split after a return for no reason.
  expect(lineTradeChanged(rice, { ...rice, quantity: 1, tradeDiscount: 0 })).toBe(false);
});
