// @vitest-environment jsdom
import { expect, onTestFinished, test, vi } from "vitest";
import { localDay } from "../../../shared/day/businessDay";
import { customerDue } from "../../../shared/events/customerAccount";
import { onHold } from "../../../shared/events/heldOrders";
import { sell } from "../../../shared/events/sale";
import type { HeldOrder } from "../../../shared/records/heldOrder";
import type { LedgerEntry } from "../../../shared/records/ledger";
import type { Variant } from "../../../shared/records/product";
import type { SaleOrder } from "../../../shared/records/sale";
import type { SaleReturn } from "../../../shared/records/saleReturn";
import type { StockMove } from "../../../shared/records/stock";
import { Refusal } from "../../../shared/refusal";
import { checkoutFingerprint } from "../../../shared/sale/checkoutFingerprint";
import { type Goods, stockOf } from "../../catalogue/testing/goods";
import { showToast } from "../../core/showToast";
import { performEvent } from "../../core/store/performEvent";
import { openRealShop, type RealShop, type StoredForTest } from "../../core/testing/realShop";
import { addLine } from "../cart/lines";
import { cashSale } from "../testing/cashSale";
import { checkAddedBags } from "./checkSale";
import { completeSale } from "./completeSale";
import { Question } from "./question";
import type { SaleToComplete, Seller, ShopLink } from "./saleToComplete";
import { paidBeyondBill } from "./unclearPayment";

/**
 * The window types posData as optional; loseHost replaces a method on it and so needs the type
 * without undefined.
 */
type PosData = NonNullable<typeof window.posData>;

/**
 * Without a shop link, the bag limit counts the bills of every counter in the local store and asks
 * no shop server.
 */
const SELLER: Seller = { cashier: "Ali", canCreditSale: true };
const TODAY = localDay(new Date());
const CUSTOMER = { id: 5, name: "Bilal", phone: "03001234567", creditLimit: 2_000 };
/**
 * The id is text here and a number in CUSTOMER, so a sale on this account also proves that ids are
 * compared across the two types. The limit of 0 is not the one that counts: the refusal further
 * down names the 2,000 of the stored customer.
 */
const ACCOUNT = { customerId: "5", name: "Bilal", phone: "03001234567", credit: true, paid: "", creditLimit: 0 };
const RETURNED = { id: "RTN-1", originalOrderId: "", type: "partial", items: [], time: new Date().toISOString() };
const exchangeOf = (amount: number) => ({ returnId: "RTN-1", orderId: "", amount });

/** A shop with these goods, and a cart with one of each. */
async function openCounter(goods: Goods[] = [{ price: 1_000 }], stored: StoredForTest = {}) {
  const { stored: rows, products } = stockOf(...goods);
  // What a test passes in comes last and replaces whole keys: its own pos_customers takes the
  // place of the list with CUSTOMER, and is not merged with it.
  const shop = await openRealShop({ pos_tax_rate: "5", pos_customers: [CUSTOMER], ...rows, ...stored });
  // Where addLine gives no new cart, the lines so far are kept, so one product that can't be added
  // doesn't empty the cart.
  const cart = products.reduce<SaleToComplete["cart"]>((lines, product) => addLine(lines, product) ?? lines, []);
  const sale = cashSale(cart, products);
  // Each call starts from the same untouched sale and lays its change over it. Two calls in a row
  // are therefore two sales of the same goods, and a change made for one doesn't reach the next.
  return { shop, sale, sell: (change: Partial<SaleToComplete> = {}) => completeSale({ ...sale, ...change }, SELLER) };
}

/**
 * The key may be absent until a bill is saved, so none counts as an empty list.
 */
const sales = (shop: RealShop) => (shop.value("pos_completed_orders") ?? []) as SaleOrder[];
const stocks = (shop: RealShop) => (shop.value("pos_variants") as Variant[]).map(({ stock }) => stock);

test("a sale stores its bill, its stock and its moves, under the next number", async () => {
  const { shop, sell } = await openCounter(
    [{ price: 300.5, stock: 4, attributes: { warranty_months: "12" } }, { price: 99.75 }],
    { invoice_start_num: "100", pos_invoice_counter: "7" },
  );
  // The prices add up to 400.25, which the bill holds as 400, and the discount of 20.4 becomes 20.
  // Tax is 5% of the 380 that remain, 19, which makes 399. The number is 100 because the starting
  // number lies above the counter's 7.
  const order = await sell({ hasTax: true, discountInput: "20.4" });
  expect(order).toMatchObject({ id: "INV-100", subtotal: 400, discount: 20, tax: 19, total: 399, cashier: "Ali" });
  expect(order.items[0]).toMatchObject({ cost: 60, taxRate: 5, uom: "Piece", warrantyUntil: expect.any(String) });

  const [stored] = sales(shop);
  expect(stored).toMatchObject({ id: "INV-100", total: 399, businessDate: TODAY, status: "completed" });
  // A sale paid wholly in cash stores no payments. The split, exchange and Kissan Card cases below
  // do.
  expect(stored?.payments).toBeUndefined();
  expect(stocks(shop)).toEqual([3, 9]);
  const moves = shop.value("pos_stock_moves") as StockMove[];
  expect(moves.map(({ id, qty, type, date }) => [id, qty, type, date])).toEqual([
    ["SM-INV-100-1", -1, "sale", TODAY],
    ["SM-INV-100-2", -1, "sale", TODAY],
  ]);
  expect(shop.value("pos_business_day")).toBe(TODAY);
  // The counter holds the number for the next bill, not that of the last one.
  expect(shop.text("pos_invoice_counter")).toBe("101");
});

test("where two barcodes were saved as the starting number, bills go on behind the last one that has a number", async () => {
  const barcodes = "89640001234568964000123456";
  const bills = ["INV-8.964e+25", "INV-245", `INV-${barcodes}`].map((id) => ({ id, items: [], total: 0 }));
  // The counter is built through Number, which turns 26 digits into exponent notation. Neither it,
  // nor the starting number, nor the two bills with such numbers may lead the count, so INV-245 is
  // the highest that does.
  const { shop, sell } = await openCounter(undefined, {
    invoice_start_num: barcodes,
    pos_invoice_counter: String(Number(barcodes) + 1),
    pos_completed_orders: bills,
  });
  // The elements are awaited from left to right, so the counter is read after both sales: 246 and
  // 247 are used and 248 is next.
  expect([(await sell()).id, (await sell()).id, shop.text("pos_invoice_counter")]).toEqual([
    "INV-246",
    "INV-247",
    "248",
  ]);
});

// A row holds the name, the change to the sale, the fields expected on the bill, and the ledger
// rows as id, debit and credit. In the longest one, 100 of the 1,000 come from the exchange and
// 300 are paid at once. The 600 left get 10% markup, so 660 go on the account, and with the 250
// from before it stands at 910. Paying too much is cut to the bill: 900 in cash beside 600 by card
// counts as 400.
test.each<[string, Partial<SaleToComplete>, Partial<SaleOrder>, [string, number, number][]]>([
  [
    "split",
    { showSplit: true, splitAmounts: { card: "500.256", bank: "", easypaisa: "" } },
    { paymentMethod: "Split", payments: { card: 500.26, bank: 0, easypaisa: 0, cash: 499.74 } },
    [],
  ],
  [
    "credit",
    { account: { ...ACCOUNT, paid: "300" } },
    { paymentMethod: "Credit", customerId: "5", khata: { previous: 250, paid: 300, onKhata: 700, balance: 950 } },
    [
      ["INV-1:khata:sale", 1_000, 0],
      ["INV-1:khata:paid", 0, 300],
    ],
  ],
  [
    "credit, partly by card",
    { account: { ...ACCOUNT, paid: "100" }, showSplit: true, splitAmounts: { card: "150.5", bank: "", easypaisa: "" } },
    {
      paymentMethod: "Credit",
      payments: { cash: 100, card: 150.5, bank: 0, easypaisa: 0 },
      khata: { previous: 250, paid: 250.5, onKhata: 749.5, balance: 999.5 },
    },
    [
      ["INV-1:khata:sale", 1_000, 0],
      ["INV-1:khata:paid", 0, 250.5],
    ],
  ],
  [
    "credit, with more cash than the card leaves",
    { account: { ...ACCOUNT, paid: "900" }, showSplit: true, splitAmounts: { card: "600", bank: "", easypaisa: "" } },
    {
      payments: { cash: 400, card: 600, bank: 0, easypaisa: 0 },
      khata: { previous: 250, paid: 1_000, onKhata: 0, balance: 250 },
    },
    [
      ["INV-1:khata:sale", 1_000, 0],
      ["INV-1:khata:paid", 0, 1_000],
    ],
  ],
  [
    "exchange, credit, instalments, card and cash",
    {
      exchange: exchangeOf(100),
      account: { ...ACCOUNT, paid: "100", installment: { months: "3", markup: "10" } },
      showSplit: true,
      splitAmounts: { card: "200", bank: "", easypaisa: "" },
    },
    {
      payments: { cash: 100, card: 200, bank: 0, easypaisa: 0 },
      khata: { previous: 250, paid: 300, onKhata: 660, balance: 910 },
    },
    [
      ["INV-1:khata:sale", 900, 0],
      ["INV-1:khata:paid", 0, 300],
      ["INV-1:khata:markup", 60, 0],
    ],
  ],
  [
    "credit, all paid",
    { account: { ...ACCOUNT, paid: "1234.6" } },
    { khata: { previous: 250, paid: 1_000, onKhata: 0, balance: 250 } },
    [
      ["INV-1:khata:sale", 1_000, 0],
      ["INV-1:khata:paid", 0, 1_000],
    ],
  ],
  [
    "instalments",
    { account: { ...ACCOUNT, paid: "100", installment: { months: "3", markup: "10" } } },
    { khata: { previous: 250, paid: 100, onKhata: 990, balance: 1_240 } },
    [
      ["INV-1:khata:sale", 1_000, 0],
      ["INV-1:khata:paid", 0, 100],
      ["INV-1:khata:markup", 90, 0],
    ],
  ],
  [
    "Kissan Card",
    { kissanCard: { name: " Aslam ", cnic: "35202 1234567 1", reference: "" } },
    {
      paymentMethod: "Kissan Card",
      payments: { cash: 0, card: 0, bank: 0, easypaisa: 0, kissan: 1_000 },
      customerName: "Aslam",
      customerCnic: "35202-1234567-1",
    },
    [],
  ],
  // Half a rupee of the credit is lost in the rounding: the drawer has what was paid, not what is left of the total.
  ["exchange", { exchange: exchangeOf(99.5) }, { payments: { cash: 901, card: 0, bank: 0, easypaisa: 0 } }, []],
  [
    "exchange and card",
    { exchange: exchangeOf(99.5), paymentMethod: "Card" },
    { paymentMethod: "Card", payments: { cash: 0, card: 901, bank: 0, easypaisa: 0 } },
    [],
  ],
])("paid by %s", async (_name, change, expected, rows) => {
  // These 250 are the "previous" of each credit row, and are part of the balance expected there.
  const opening = { id: "O", party: "customer", partyId: "5", type: "opening", date: TODAY, debit: 250, credit: 0 };
  // The return is stored for every row, also for those without an exchange, which must leave it
  // out of their amounts.
  const { shop, sell } = await openCounter([{ price: 1_000 }], {
    pos_ledger_txns: [opening],
    pos_returns: [{ ...RETURNED, refundTotal: 99.5, exchangeCredit: 99.5 }],
  });
  await sell(change);
  // The total stays 1,000 in all rows. Exchange credit and markup change what is paid or owed, not
  // the total of the bill: the plain instalments put 990 on the account, 900 unpaid and 90 markup,
  // beside an unchanged total.
  expect(sales(shop)[0]).toMatchObject({ total: 1_000, ...expected });
  const ledger = (shop.value("pos_ledger_txns") as LedgerEntry[]).filter(({ id }) => id !== "O");
  // The comparison is exact, so the empty lists of the rows without a credit account prove that
  // those sales write nothing to the ledger.
  expect(ledger.map(({ id, debit, credit }) => [id, debit, credit])).toEqual(rows);
  // For rows without ledger entries this holds of itself, as every() is true for an empty list.
  expect(ledger.every(({ date, businessDate }) => date === TODAY && businessDate === TODAY)).toBe(true);
});

test("a shop that has lost its counter goes on after its highest bill", async () => {
  const old = { time: "2020-01-01T08:00:00Z", items: [], total: 0, status: "completed" };
  const numbers = ["INV-41", "INV-007", "INV-9-B", "OLD-99"];
  // INV-41 leads. INV-007 counts as 7 at most, and neither INV-9-B nor OLD-99 may raise the
  // number: had the 99 counted, the next bill would be INV-100.
  const { sell } = await openCounter([{}], { pos_completed_orders: numbers.map((id) => ({ ...old, id })) });
  expect([(await sell()).id, (await sell()).id]).toEqual(["INV-42", "INV-43"]);
});

test("money that was typed but not received stops the sale", async () => {
  const { sell } = await openCounter();
  const receiving = { id: "RCV-1", amount: "500" };
  // The amount stops the sale only with a customer chosen, since checkReceived returns at once
  // where there is no account. That is why the same amount lets the next sale through, and that
  // one is still INV-1: the refused sale used no number.
  await expect(sell({ account: ACCOUNT, receiving })).rejects.toThrow('Rs. 500 stands under "Receive".');
  expect((await sell({ receiving })).id).toBe("INV-1");
});

test("an amount of a sale that is no number stops it, and is said to be none", async () => {
  const { sale, sell } = await openCounter();
  // The sign is the typographic minus and not a hyphen, so Number makes NaN of it. NaN is neither
  // below nor above 0, and a mere range check would let it pass. The real negative, -1, is tried
  // in the table of refusals below.
  const split = { showSplit: true, splitAmounts: { card: "−5", bank: "", easypaisa: "" } };
  await expect(sell(split)).rejects.toThrow("Enter valid, non-negative payment amounts.");
  // It lies between 0 and the subtotal, as whoever has typed it can see.
  await expect(sell({ discountInput: "100/-" })).rejects.toThrow("Order discount: 100/- is no number.");
  // "1,5" is NaN as well, so checkReceived refuses it before the account is looked at any further.
  // The instalment rows leave "paid" empty, which Number reads as 0, and so they get as far as
  // their own refusals.
  for (const [typed, refusal] of [
    [{ paid: "−5" }, "is no number"],
    [{ paid: "1,5" }, "is no number"],
    [{ installment: { months: "−3", markup: "" } }, "Enter 1 to 60 installments."],
    [{ installment: { months: "3", markup: "−5" } }, "Enter a markup between 0 and 100%."],
  ] as const) {
    const account = { ...ACCOUNT, ...typed };
    await expect(sell({ account })).rejects.toThrow(refusal);
    // The same unreadable entries must not throw here or yield NaN: they count as nothing paid
    // beyond the bill.
    expect(paidBeyondBill({ ...sale, account })).toBe(0);
  }
});

test("what one customer owes for returned goods pays for no bill on another's account", async () => {
  const returned = { ...RETURNED, originalOrderId: "INV-0", refundTotal: 1_050, exchangeCredit: 1_050 };
  const boughtOnAccount = { id: "INV-0", paymentMethod: "Credit", customerId: "5", items: [], total: 1_050 };
  const zubair = { ...ACCOUNT, customerId: "6" };
  // The exchange names its bill, since checkExchange looks that up to learn who owes it when the
  // return itself doesn't say.
  const exchange = { ...exchangeOf(1_050), orderId: "INV-0" };
  // Older returns don't say whose account it is.
  for (const said of [{ khataCredit: { customerId: "5", amount: 1_050 } }, {}]) {
    // Each round opens a new shop, because the sale that succeeds at its end uses up the return.
    const { shop, sell } = await openCounter([{ price: 1_100 }], {
      pos_customers: [CUSTOMER, { ...CUSTOMER, id: 6, name: "Zubair" }],
      pos_completed_orders: [{ ...boughtOnAccount, time: "2024-03-10T08:00:00Z" }],
      pos_returns: [{ ...returned, ...said }],
    });
    // Zubair's id is 6 and the credit belongs to 5, so a sale on his account is refused. In the
    // second round the 5 can come only from the credit bill INV-0.
    await expect(sell({ exchange, account: zubair })).rejects.toThrow(
      "Rs. 1,050 of this exchange stand on the account of Bilal. Take the difference in cash,",
    );
    // Both ways out are tried. With the debtor recorded, the bill goes on Bilal's own account.
    // Without it, Zubair buys but not on credit, and checkExchange returns before it asks whose
    // account it was.
    await sell({ exchange, account: said.khataCredit ? ACCOUNT : { ...zubair, credit: false } });
    // These are INV-0 and the sale that went through; the refused one has left no bill.
    expect(sales(shop)).toHaveLength(2);
  }
});

test("what an exchange leaves comes off the account, and off the balance that the customer reads", async () => {
  const opening = { id: "O", party: "customer", partyId: "5", type: "opening", date: TODAY, debit: 1_500, credit: 0 };
  const khataCredit = { customerId: "5", amount: 1_000 };
  const { shop, sell } = await openCounter([{ price: 700 }], {
    pos_ledger_txns: [opening],
    pos_returns: [{ ...RETURNED, refundTotal: 1_000, exchangeCredit: 1_000, khataCredit }],
  });
  // The goods cost 700 of the 1,000 credit. The 300 left over lower the account instead of being
  // paid out, so 1,500 becomes 1,200, with nothing paid and nothing new owed.
  const { khata } = await sell({ exchange: { ...exchangeOf(1_000), khata: 1_000 }, account: ACCOUNT });
  expect(khata).toEqual({ previous: 1_500, paid: 0, onKhata: 0, balance: 1_200 });
  // The balance printed on the bill and the one summed from the ledger are worked out separately,
  // and must agree.
  expect(customerDue(shop.value("pos_ledger_txns") as LedgerEntry[], "5")).toBe(1_200);
});

test("an exchange credit is used once, and what is left of it goes back", async () => {
  const { shop, sell } = await openCounter([{ price: 700 }], {
    pos_returns: [{ ...RETURNED, refundTotal: 1_000, exchangeCredit: 1_000 }],
  });
  // Without an account, what is left of the credit is cash: 1,000 less 700 gives the refund of
  // 300.
  await sell({ exchange: exchangeOf(1_000) });
  const [settled] = shop.value("pos_returns") as SaleReturn[];
  expect(settled).toMatchObject({ cashRefund: 300, exchangeSaleTotal: 700, exchangeSettled: "INV-1" });
  // The return now carries the bill that settled it. A second sale with the same credit is refused
  // as a whole, and the stock stays at 9.
  await expect(sell({ exchange: exchangeOf(1_000) })).rejects.toThrow("Exchange credit is missing or already used.");
  expect([sales(shop).length, stocks(shop)]).toEqual([1, [9]]);
});

const RX = { about: { rx_required: "Yes" } };
/**
 * The price equals the notified one. That is not above it, so no question about the price comes
 * before the bag limit.
 */
const UREA = { name: "Urea", category: "Urea", about: { product_kind: "Khaad", notified_price: "900" }, price: 900 };

// A row holds the start of the refusal, the goods, the stored settings and the change to the sale.
// Each sale has just one thing wrong with it, as the checks stop at the first problem.
test.each<[string, Goods, StoredForTest, Partial<SaleToComplete>]>([
  ["Enter a discount between 0 and 1,000.", {}, {}, { discountInput: "1001" }],
  ["Enter a discount between 0 and 1,000.", {}, {}, { discountInput: "abc" }],
  ["Customer not found.", {}, {}, { account: { ...ACCOUNT, customerId: "6" } }],
  [
    "Customer or credit sales settings changed.",
    {},
    { pos_customer_sales_settings: { creditSales: false } },
    { account: ACCOUNT },
  ],
  ["Not for sale (inactive): Tea.", { status: "Inactive" }, {}, {}],
  ["Tea expired — Exp 01/2020. It cannot be sold.", { attributes: { expiry_date: "2020-01" } }, {}, {}],
  // Put on hold before its price was entered.
  ["Tea is on this bill without a price. Take it off and add it again.", { price: 0 }, {}, {}],
  ["Prescription required: Tea", RX, {}, {}],
  ["Enter the farmer CNIC", {}, {}, { kissanCard: { name: "Aslam", cnic: "123", reference: "" } }],
  ["Enter 1 to 60 installments.", {}, {}, { account: { ...ACCOUNT, installment: { months: "", markup: "" } } }],
  ["Credit limit Rs. 2,000 would be crossed", { price: 2_001 }, {}, { account: ACCOUNT }],
  [
    "Split payments exceed the amount due.",
    {},
    {},
    { showSplit: true, splitAmounts: { card: "600", bank: "500", easypaisa: "" } },
  ],
  [
    "Enter valid, non-negative payment amounts.",
    {},
    {},
    { showSplit: true, splitAmounts: { card: "-1", bank: "", easypaisa: "" } },
  ],
  ["is limited to 0", UREA, { agri_settings: { bagLimit: 1 } }, {}],
])("refused before it takes a number: %s", async (message, goods, stored, change) => {
  const { shop, sell } = await openCounter([{ name: "Tea", price: 1_000, ...goods }], stored);
  // The replacement touches the row of the bag limit alone; the other messages go through
  // unchanged. A part of the message is enough for toThrow.
  await expect(sell(change)).rejects.toThrow(message.replace("limited to 0", "limited to 1 bags per CNIC per day"));
  // The counter is still unset, so a refused sale leaves no gap in the bill numbers.
  expect([sales(shop), shop.text("pos_invoice_counter"), stocks(shop)]).toEqual([[], null, [10]]);
});

test("a role that may not sell on credit can't complete a held credit bill", async () => {
  const { sale } = await openCounter();
  // The right comes from the seller who completes the sale, not from the bill, so putting a credit
  // bill on hold doesn't carry the right along.
  const seller = { ...SELLER, canCreditSale: false };
  await expect(completeSale({ ...sale, account: ACCOUNT }, seller)).rejects.toThrow("Your role cannot sell on credit.");
});

test("a farmer's bags count once in a shop with several counters", async () => {
  const cnic = "35202-1234567-1";
  const bill = { customerCnic: cnic, items: [{ quantity: 2, agri: { kind: "Khaad" } }], time: new Date() };
  // Each of the two bills holds two bags. The one of Counter 2 is in the local store too, and must
  // be left out there, because the server's answer already includes it.
  const { sale } = await openCounter([{ ...UREA, price: 900 }], {
    agri_settings: { bagLimit: 4, bagLimitCategories: "" },
    pos_completed_orders: [
      { ...bill, id: "INV-2-1", counterId: "Counter 2" },
      { ...bill, id: "INV-1" },
    ],
  });
  vi.stubGlobal("posCounter", { customer: async () => ({ ok: true, data: { agriBags: 2 } }) });
  onTestFinished(() => void vi.stubGlobal("posCounter", undefined));
  const shop = { pending: null, blocked: false, taxPolicy: null, counterId: "Main PC", perform: performEvent };
  const account = { ...ACCOUNT, credit: false, cnic };
  // Two bags from this counter and two from the server make 4 of 4. Counting the local copy of
  // Counter 2's bill as well would give 6.
  await expect(completeSale({ ...sale, account }, { ...SELLER, shop })).rejects.toThrow("has bought 4 of 4");

  // Nobody at the till waits for a server that hangs.
  vi.stubGlobal("posCounter", { customer: () => new Promise(() => undefined) });
  const warned = vi.spyOn(showToast, "warning").mockImplementation(() => undefined);
  await completeSale({ ...sale, account }, { ...SELLER, shop });
  expect(warned).toHaveBeenCalledWith(expect.stringContaining("only this counter was counted"));
});

test("bags that an edit adds to a bill count for the farmer's limit, and those that it had don't count twice", async () => {
  const cnic = "35202-1234567-1";
  const { shop, sale, sell } = await openCounter([UREA], { agri_settings: { bagLimit: 4, bagLimitCategories: "" } });
  const bags = (quantity: number) => ({ cart: sale.cart.map((line) => ({ ...line, quantity })) });
  const account = { ...ACCOUNT, credit: false, cnic };
  // The farmer now has two bills, of one bag and of two. The second is the one edited below.
  for (const quantity of [1, 2]) await sell({ ...bags(quantity), account });
  const order = sales(shop).find(({ items }) => items[0]?.quantity === 2) as SaleOrder;
  // The farmer's CNIC is read from the saved order, as an edit has no account to take it from
  // here.
  const change = (quantity: number) =>
    checkAddedBags({ order, returned: new Map(), snapshot: "" }, bags(quantity), undefined);
  // The edited bill is left out of the count and its new lines stand in for it: 1 elsewhere and 3
  // here are just 4. With its old 2 bags counted as well it would be 6.
  await change(3);
  await expect(change(4)).rejects.toThrow("has bought 1 of 4 Fertilizer bags today; this bill has 4.");

  // The farmer is over the new limit already. Going from 2 bags to 1 must still work, and
  // checkAddedBags returns before it looks at the limit, since the bill gets no more bags.
  shop.changeOutside({ agri_settings: { bagLimit: 1, bagLimitCategories: "" } });
  await change(1);
});

test("a price above the notified one is confirmed, and recorded", async () => {
  const { shop, sale } = await openCounter([{ ...UREA, price: 950 }]);
  const answered = new Set<string>();
  const meanwhile = { answered, lastQuestion: () => undefined, hasGoneOn: () => false };
  const sellAt = (price: number) =>
    completeSale({ ...sale, cart: sale.cart.map((line) => ({ ...line, price })) }, SELLER, meanwhile);
  // The question arrives as a thrown error. Its message is the key under which the answer is kept.
  const asked = await sellAt(950).catch((error) => error);
  expect(asked).toBeInstanceOf(Question);
  expect(asked.message).toContain("Above the notified rate — Urea: Rs.950 (notified Rs.900).");
  answered.add(asked.message);
  // The price is part of the message, so the yes to 950 doesn't cover 940, and the sale asks anew.
  await expect(sellAt(940)).rejects.toThrow("Rs.940");
  await sellAt(950);
  const lines = [{ name: "Urea", price: 950, notified: 900, quantity: 1 }];
  expect(sales(shop)[0]?.notifiedOverride).toEqual({ by: "Ali", lines });

  shop.changeOutside({ agri_settings: { notifiedPrice: "block" } });
  // The answer for 950 is still in the set. With "block" the refusal is thrown before any answer
  // is looked up.
  await expect(sellAt(950)).rejects.toThrow("Lower the price to sell.");
});

// A row holds the refusal, or nothing where the sale succeeds, then the stock before, the line,
// and the stock after. The stock includes the godown: 10 with 8 there leaves 2 in the shop, so 3
// need fromGodown, which takes them off both numbers and leaves 7 and 5. A loose quantity may be
// 0.25 but not 0.2501.
test.each<[string, Partial<Variant>, object, object]>([
  ["Not enough in the shop: Tea", { stock: 10, godownStock: 8 }, { quantity: 3 }, {}],
  ["", { stock: 10, godownStock: 8 }, { quantity: 3, fromGodown: true }, { stock: 7, godownStock: 5 }],
  ["", { stock: 10, godownStock: 8 }, { quantity: 2 }, { stock: 8, godownStock: 8 }],
  ["Not enough in the godown: Tea", { stock: 10, godownStock: 2 }, { quantity: 3, fromGodown: true }, {}],
  ["Not enough stock: Tea", { stock: 2 }, { quantity: 3 }, {}],
  ["Invalid quantity: Tea", { stock: 2 }, { quantity: 0.5 }, {}],
  ["Invalid quantity: Tea", { stock: 2 }, { quantity: 0.2501, loose: true }, {}],
  ["", { stock: 1 }, { quantity: 0.25, loose: true }, { stock: 0.75 }],
])("%s of %j sell %j", async (message, stock, line, left) => {
  const { shop, sale, sell } = await openCounter([{ name: "Tea", price: 10, ...stock }], {
    godown_settings: { enabled: true },
  });
  const sold = sell({ cart: sale.cart.map((each) => ({ ...each, ...line })) });
  if (message) await expect(sold).rejects.toThrow(message);
  else await sold;
  // After a refusal the stock must be exactly what it was before.
  expect(shop.value("pos_variants")).toMatchObject([message ? stock : left]);
});

test("the last piece is sold once, whoever asks first", async () => {
  const { shop, sell } = await openCounter([{ stock: 1 }, { stock: 5 }]);
  // Neither sale waits for the other, so both may pass the checks while one piece is still there.
  // The statuses are sorted since either may win.
  const both = await Promise.allSettled([sell(), sell()]);
  expect(both.map(({ status }) => status).sort()).toEqual(["fulfilled", "rejected"]);
  // The second product shows that the refused sale is undone as a whole: it stands at 4, not 3,
  // though there was enough of it for both.
  expect([sales(shop).length, stocks(shop)]).toEqual([1, [0, 4]]);
});

test("the same request saves one sale, another one under its number is refused", async () => {
  // The helper is renamed because the imported event is called sell too, and save below needs that
  // one.
  const { shop, sell: press } = await openCounter();
  await press();
  const [stored] = sales(shop) as [SaleOrder];
  // Time and fbrStatus differ from the stored bill and still make it the same request, so neither
  // may count in the fingerprint.
  const again = { ...stored, time: new Date(0).toISOString(), fbrStatus: "pending" };
  // The fingerprint is made anew from the order passed in, so a changed total gives another one
  // and the sale is seen as different.
  const save = async (order: SaleOrder) =>
    performEvent(sell, { order: { ...order, checkoutFingerprint: await checkoutFingerprint(order) } });
  await Promise.all([save(again), save(again)]);
  await expect(save({ ...stored, total: 1 })).rejects.toThrow("Sale INV-1 is already saved with");
  // This number is free, so the refusal comes from the business date alone.
  await expect(save({ ...stored, id: "INV-9", businessDate: "2020-01-01" })).rejects.toThrow(
    "The counter business date changed.",
  );
  expect([sales(shop).length, stocks(shop), (shop.value("pos_stock_moves") as unknown[]).length]).toEqual([1, [9], 1]);
});

/** The host is heard no more from the next sale on, whether it has saved that or not; `reconnect` brings it back. */
function loseHost({ isSaved = true, answersLater = false } = {}) {
  const channel = window.posData as PosData;
  const { requestAsync } = channel;
  const reconnect = () => {
    channel.requestAsync = requestAsync;
  };
  let isLost = false;
  channel.requestAsync = async (input) => {
    // The first patch that writes bills sets this, and it stays set: from then on reads fail as
    // well, and nobody can look up whether the bill is there.
    isLost ||= input.op === "patch" && "pos_completed_orders" in input.changes;
    if (!isLost) return requestAsync(input);
    // The host does the work and its answer is thrown away, which is how a saved sale looks like a
    // failed one from here.
    if (isSaved && input.op === "patch") await requestAsync(input);
    // The original method is put back before the error is thrown, so a single answer is lost and
    // the very next request gets through.
    if (answersLater) reconnect();
    throw new TypeError("Failed to fetch");
  };
  return reconnect;
}

test("a sale whose answer was lost is saved, and the screens know what is left", async () => {
  const { shop, sell } = await openCounter([{ stock: 2 }]);
  loseHost({ answersLater: true });
  await sell();
  // The cart is the same as before, yet this is a second sale and must not be taken for a repeat
  // of the first, whose outcome was cleared up in the meantime.
  await sell();
  await expect(sell()).rejects.toThrow("Not enough stock");
  expect([sales(shop).length, stocks(shop)]).toEqual([2, [0]]);
});

test("while nobody knows whether a sale was saved, the next press finds out", async () => {
  const { shop, sale, sell } = await openCounter();
  const unknown = "The sale may have been saved";
  let reconnect = loseHost();
  await expect(sell()).rejects.toThrow(unknown);
  // A second press while the host is still away must not save again or claim a result.
  await expect(sell()).rejects.toThrow(unknown);
  reconnect();
  // This press finds the bill that was saved and returns it, so three presses have made one sale
  // and taken one piece.
  expect((await sell()).id).toBe("INV-1");
  expect([sales(shop).length, stocks(shop)]).toEqual([1, [9]]);

  reconnect = loseHost();
  await expect(sell()).rejects.toThrow(unknown);
  reconnect();
  const changed = sale.cart.map((line) => ({ ...line, quantity: 2 }));
  // INV-2 holds one piece and the cart now two. Returning the saved bill would hide the
  // difference, so the cashier is told instead.
  await expect(sell({ cart: changed })).rejects.toThrow("Sale INV-2 was saved before this bill was changed.");

  reconnect = loseHost({ isSaved: false });
  await expect(sell()).rejects.toThrow(unknown);
  reconnect();
  // Nothing was saved under INV-3, so the number is free for the changed cart. The stock goes from
  // 10 by 1, 1 and 2 to 6.
  expect((await sell({ cart: changed })).id).toBe("INV-3");
  expect([sales(shop).length, stocks(shop)]).toEqual([3, [6]]);
});

test("a full disk saves nothing, and the sale can be tried again", async () => {
  const { shop, sell } = await openCounter();
  shop.stopWrites();
  await expect(sell()).rejects.toThrow();
  shop.stopWrites(false);
  expect([sales(shop).length, stocks(shop)]).toEqual([0, [10]]);
  await sell();
  expect([sales(shop).length, stocks(shop)]).toEqual([1, [9]]);
});

test("a sale on credit is in no list while its bill is at the shop server, and whatever comes of it, its goods are in one place", async () => {
  const { shop, sale } = await openCounter([{ stock: 5, price: 290 }]);
  const held = () => (shop.value("pos_held_orders") ?? []) as HeldOrder[];
  const before = { id: "H-1", label: "Order 1", lastIn: "here", time: "", discountInput: "" } as HeldOrder;
  const sellAt = async (isBorrowed: boolean, answer: (order: SaleOrder) => SaleOrder) => {
    // A borrowed bill is still in the list while it is being sold; one that isn't borrowed has no
    // entry there.
    shop.changeOutside({ pos_held_orders: isBorrowed ? [before] : [] });
    // The discount of 20 tells the bill as it is now from the one held before, which had none.
    const { lastIn: _, label: _label, ...bill } = { ...before, items: sale.cart, discountInput: "20" };
    const asHeld = () => ({ bill, from: { id: "H-1", lastIn: "here", isBorrowed } });
    let sentAs: HeldOrder[] = [];
    const perform = async (_event: unknown, { order }: { order: SaleOrder }) => {
      // The list is read at the moment the bill is with the server, which is the state that
      // another window would see.
      sentAs = held();
      // Another window has had it meanwhile.
      shop.changeOutside({ pos_held_orders: sentAs.map((each) => ({ ...each, lastIn: "there" })) });
      return answer(order);
    };
    const link = { perform, pending: null, blocked: false, taxPolicy: null, counterId: "1" } as unknown as ShopLink;
    // Refusals are expected in some rounds. What counts is the list afterwards, so the error is
    // dropped.
    await completeSale({ ...sale, account: ACCOUNT, asHeld }, { ...SELLER, shop: link }).catch(() => undefined);
    // The goods are in the list once, in their newest form, but onHold doesn't show them: nobody
    // can take them up while the sale is undecided.
    expect([sentAs, onHold(sentAs)]).toEqual([[expect.objectContaining({ discountInput: "20" })], []]);
  };
  const refuse = (code?: string) => () => {
    throw new Refusal("No.", code);
  };
  // After a plain refusal the goods are still in the cart, so the entry made for the sending must
  // go, or they would be in two places.
  await sellAt(false, refuse());
  expect(held()).toEqual([]);
  await sellAt(true, refuse());
  // A borrowed bill returns to its old form, without the discount and with its old lastIn,
  // although another window had changed that meanwhile.
  expect(held()).toEqual([before]);
  for (const isBorrowed of [false, true]) {
    await sellAt(isBorrowed, refuse("OUTCOME_UNKNOWN"));
    // With the outcome unknown the entry stays, hidden: removing it could lose the goods, and
    // showing it could sell them twice.
    expect([held().length, onHold(held())]).toEqual([1, []]);
    // The answer is enough: the bill itself may come to this PC later.
    await sellAt(isBorrowed, (order) => order);
    expect(held()).toMatchObject([{ takenBy: expect.stringMatching(/^INV-/) }]);
  }
});
