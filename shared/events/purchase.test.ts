// @vitest-environment jsdom
import { expect, test } from "vitest";
import { performEvent } from "../../frontend/core/store/performEvent";
import { openRealShop, type RealShop, type StoredForTest } from "../../frontend/core/testing/realShop";
import type { PurchaseOperation } from "../bridge/purchaseCommands";
import { localDay } from "../day/businessDay";
import type { Variant } from "../records/product";
import type { Purchase } from "../records/purchase";
import { savePurchase } from "./purchase";
import { lastPurchaseNumber, nextPurchaseNumber, purchaseNumber } from "./purchaseNumber";

/**
 * Without an operation this is a plain save, which creates the purchase or, if its id is stored
 * already, corrects it.
 */
const save = (purchase: Purchase, operation?: PurchaseOperation) => performEvent(savePurchase, { purchase, operation });

/**
 * The stock of 10 includes the 2 in the godown. The second article starts below zero, which some
 * tests rely on. A key given in `values` replaces the whole list of that name, not single records
 * in it.
 */
const openShop = (values: StoredForTest = {}) =>
  openRealShop({
    godown_settings: { enabled: true, name: "Godown" },
    pos_products: [{ id: 1001, name: "Soap" }],
    pos_variants: [
      { id: 1, productId: 1001, sku: "A", stock: 10, godownStock: 2, cost: 5 },
      { id: 2, productId: 1001, sku: "B", stock: -3 },
    ],
    pos_suppliers: [{ id: 7, name: "Madina Traders" }],
    ...values,
  });

/**
 * The id stays "p-1" unless a test changes it, so a second save in the same shop is an edit of the
 * first. The total is 0 on purpose of no test: what gets stored is worked out from the lines.
 */
const purchase = (changes: Partial<Purchase> = {}): Purchase => ({
  id: "p-1",
  supplierId: 7,
  supplier: "Madina Traders",
  invoice: "1",
  supplierInvoice: "",
  date: "2025-03-10",
  paymentMode: "Cash",
  status: "Received",
  items: [line()],
  totalCost: 0,
  ...changes,
});
/**
 * The `productId` of a line is the id of a variant, 1 or 2 here, and not the 1001 of the product.
 * The default line comes to 5 × 12.5 = 62.5.
 */
const line = (qty = 5, cost = 12.5, productId = 1) => ({ productId, name: "Soap", sku: "A", qty, cost });

const rows = (shop: RealShop, key: keyof StoredForTest) => (shop.value(key) ?? []) as Record<string, unknown>[];
/**
 * Soap is found by its place, so a test that passes its own variants has to put it first.
 */
const soap = (shop: RealShop) => rows(shop, "pos_variants")[0] as unknown as Variant;
const pick = (records: Record<string, unknown>[], ...fields: string[]) =>
  records.map((record) => fields.map((field) => record[field]));

test("goods bring stock, their cost, a movement and a row in the cash book", async () => {
  const shop = await openShop();
  // Two lines of one article: 2 × 10 + 3 × 12 = 56 leaves the cash box in a single row, while each
  // line has a movement of its own. The cost is that of the later line, 12.
  await save(purchase({ items: [line(2, 10), line(3, 12)] }));
  expect(soap(shop)).toMatchObject({ stock: 15, godownStock: 2, cost: 12 });
  expect(shop.value("pos_purchases")).toMatchObject([{ id: "p-1", invoice: "1", totalCost: 56 }]);
  expect(pick(rows(shop, "pos_stock_moves"), "type", "qty", "productId", "documentId")).toEqual([
    ["purchase", 2, 1, "p-1"],
    ["purchase", 3, 1, "p-1"],
  ]);
  expect(rows(shop, "pos_cash_txns")).toMatchObject([
    { direction: "out", amount: 56, head: "Supplier Payment", party: "Madina Traders", documentId: "p-1" },
  ]);
  expect(rows(shop, "pos_ledger_txns")).toEqual([]);
});

// The columns are the payment, the operation, the type of the movement that takes the goods out,
// the cash rows, and the ledger rows as type, debit and credit. Returning a cash purchase brings
// no cash back but a debit of 62.5 with the supplier; cancelling it does bring the cash back.
test.each([
  [
    "Cash",
    "cancel",
    "purchase",
    [
      ["in", 62.5],
      ["out", 62.5],
    ],
    [],
  ],
  ["Cash", "return", "purchase_return", [["out", 62.5]], [["return", 62.5, 0]]],
  [
    "Credit",
    "cancel",
    "purchase",
    [],
    [
      ["purchase", 0, 62.5],
      ["purchase", 62.5, 0],
    ],
  ],
  [
    "Credit",
    "return",
    "purchase_return",
    [],
    [
      ["purchase", 0, 62.5],
      ["return", 62.5, 0],
    ],
  ],
] as const)("a purchase in %s, then %s", async (paymentMode, operation, moveType, cash, ledger) => {
  const shop = await openShop();
  await save(purchase({ paymentMode }));
  await save(purchase({ paymentMode }), operation);
  // The stock goes from 10 to 15 and back, but the cost stays at 12.5 and doesn't return to the 5
  // from before the purchase.
  expect(soap(shop)).toMatchObject({ stock: 10, cost: 12.5 });
  expect(shop.value("pos_purchases")).toMatchObject([{ status: "Cancelled", totalCost: 62.5 }]);
  expect(pick(rows(shop, "pos_stock_moves"), "type", "qty")).toEqual([
    [moveType, -5],
    ["purchase", 5],
  ]);
  // Sorted, so "in" stands before "out" in the table although the money went out first.
  expect(pick(rows(shop, "pos_cash_txns"), "direction", "amount").sort()).toEqual(cash);
  expect(pick(rows(shop, "pos_ledger_txns"), "type", "debit", "credit")).toEqual(ledger);
  // Both operations leave the purchase as Cancelled, and from then on even a plain save of it is
  // refused.
  await expect(save(purchase())).rejects.toThrow("Cancelled purchases are retained and cannot be changed.");
});

test("an edit takes the stored version back first, also from the godown, and never more than there is", async () => {
  const shop = await openShop();
  // The same article can stand in two lines.
  await save(purchase({ location: "godown", items: [line(3), line(2)] }));
  expect(soap(shop)).toMatchObject({ stock: 15, godownStock: 7 });

  // Meanwhile goods were sold and moved. Taking back 5 leaves 12 - 5 = 7 in all, but the godown
  // has only 3 and stops at 0 instead of going to -2. Pending brings nothing in again.
  shop.changeOutside({ pos_variants: [{ ...soap(shop), stock: 12, godownStock: 3 }] });
  await save(purchase({ status: "Pending", location: "godown" }));
  expect(soap(shop)).toMatchObject({ stock: 7, godownStock: 0 });

  // The pending version holds no goods, so the first save only adds: 7 + 10 = 17. The second takes
  // those 10 back before it adds 9, which makes 16.
  await save(purchase({ items: [line(10)] }));
  await save(purchase({ items: [line(9)] }));
  expect(soap(shop)).toMatchObject({ stock: 16 });
  // The newest first, so that a timeline counts them in the order in which they happened.
  expect(pick(rows(shop, "pos_stock_moves").slice(0, 2), "qty")).toEqual([[9], [-10]]);
});

test("correcting the bill's number leaves the goods where they are, at what they cost by now", async () => {
  const shop = await openShop();
  await save(purchase({ items: [line(8)] }));
  // After the purchase all 18 pieces were moved to the godown and the cost was set to 15. Taking
  // the goods back and bringing them in again would disturb both.
  const carried = { ...soap(shop), godownStock: 18, cost: 15 };
  shop.changeOutside({ pos_variants: [carried] });
  await save(purchase({ items: [line(8)], supplierInvoice: "S-77" }));
  expect(soap(shop)).toMatchObject(carried);

  // The price on the bill goes from 12.5 to 13, yet the 15 that was set since then stays.
  await save(purchase({ items: [line(8, 13)] }));
  expect(soap(shop)).toMatchObject(carried);
});

/**
 * The last date lies a century ahead, so that it stays in the future whenever the tests run.
 */
const [MARCH_3, MARCH_10, AHEAD] = ["2025-03-03", "2025-03-10", "2125-03-10"];
/** The costs of soap in the order of entry; what is saved under the name of an earlier one corrects it. */
test.each<[string, [name: string, date: string, cost: number | null][], cost: number, said: unknown[]]>([
  [
    "one after the other",
    [
      ["1", MARCH_3, 60],
      ["2", MARCH_10, 70],
    ],
    70,
    [],
  ],
  [
    "an old one entered late",
    [
      ["1", MARCH_10, 70],
      ["2", MARCH_3, 60],
    ],
    70,
    [],
  ],
  [
    "two of one day",
    [
      ["1", MARCH_10, 70],
      ["2", MARCH_10, 60],
    ],
    60,
    [],
  ],
  [
    "one dated ahead, then one of today",
    [
      ["1", AHEAD, 70],
      ["2", localDay(new Date()), 60],
    ],
    60,
    [],
  ],
  [
    "one dated ahead, then one of last week",
    [
      ["1", AHEAD, 70],
      ["2", MARCH_10, 60],
    ],
    70,
    [],
  ],
  [
    "one for nothing",
    [
      ["1", MARCH_3, 60],
      ["2", MARCH_10, 0],
    ],
    60,
    [],
  ],
  [
    "an older one corrected",
    [
      ["1", MARCH_3, 60],
      ["2", MARCH_10, 70],
      ["1", MARCH_3, 65],
    ],
    70,
    [],
  ],
  [
    "the newest corrected",
    [
      ["1", MARCH_3, 60],
      ["2", MARCH_10, 5800],
      ["2", MARCH_10, 58],
    ],
    58,
    [],
  ],
  [
    "the newest taken off",
    [
      ["1", MARCH_3, 60],
      ["2", MARCH_10, 5800],
      ["2", MARCH_10, null],
    ],
    60,
    [[60, false]],
  ],
  [
    "the newest for nothing",
    [
      ["1", MARCH_3, 60],
      ["2", MARCH_10, 5800],
      ["2", MARCH_10, 0],
    ],
    60,
    [[60, false]],
  ],
  [
    "the only one taken off",
    [
      ["1", MARCH_10, 5800],
      ["1", MARCH_10, null],
    ],
    5800,
    [[5800, true]],
  ],
  [
    "the newest dated back",
    [
      ["1", MARCH_3, 60],
      ["2", MARCH_10, 70],
      ["2", "2025-03-01", 70],
    ],
    60,
    [[60, false]],
  ],
  [
    "an old one dated forward",
    [
      ["1", MARCH_10, 60],
      ["2", MARCH_3, 70],
      ["2", AHEAD, 70],
    ],
    70,
    [],
  ],
])("what soap costs after %s", async (_, purchases, cost, said) => {
  // The table shows that the latest date gives the cost, and of equal dates the later entry. A
  // date ahead counts no more than today: a purchase of today entered after it wins, one of March
  // 2025 doesn't. A price of 0 gives no cost.
  const shop = await openShop();
  let answer: Awaited<ReturnType<typeof save>> = [];
  for (const [id, date, price] of purchases) {
    // Soap came, or it was rice.
    const items = [price === null ? line(1, 90, 2) : line(1, price)];
    // Each save overwrites the answer, so only what the last one says is compared.
    answer = await save(purchase({ id, date, items }));
  }
  expect(soap(shop).cost).toBe(cost);
  // The answer is empty while the cost needs no word. Otherwise it tells the cost that now holds:
  // 60 with false when an earlier purchase supplies it, 5800 with true when there is none to fall
  // back on and the old cost is kept.
  expect(answer.map((left) => [left.cost, left.isKept])).toEqual(said);
});

test("a cancelled purchase gives its goods the cost of the one before, a returned one leaves it", async () => {
  const shop = await openShop();
  await save(purchase({ items: [line(5, 60)] }));
  const second = purchase({ id: "p-2", items: [line(5, 70)] });
  await save(second);
  // A return leaves the 70 in place, although it marks the purchase as Cancelled just as a
  // cancellation does.
  await save(second, "return");
  expect(soap(shop).cost).toBe(70);
  const third = purchase({ id: "p-3", items: [line(5, 80)] });
  await save(third);
  // The cost falls from 80 to 60 and not to 70, because the purchase at 70 was returned and no
  // longer counts.
  expect(await save(third, "cancel")).toEqual([{ name: "Soap", cost: 60, isKept: false }]);
  expect(soap(shop).cost).toBe(60);
});

test("nobody is sent to the cost of a phone that went back", async () => {
  // The serial number marks a single piece, with nothing in stock before the purchase.
  const phone = { id: 3, productId: 1001, sku: "S1", stock: 0, cost: 40_000, attributes: { serial_imei: "S1" } };
  const shop = await openShop({ pos_variants: [{ id: 1, productId: 1001, sku: "A", stock: 10, cost: 5 }, phone] });
  await save(purchase({ items: [line(), line(1, 47_000, 3)] }));
  // The second save drops the phone's line and keeps the soap. The phone's cost stays at 47,000
  // with no purchase behind it, but unlike in the table above the answer doesn't mention it.
  expect(await save(purchase({ items: [line()] }))).toEqual([]);
  expect(rows(shop, "pos_variants")[1]).toMatchObject({ stock: 0, cost: 47_000 });
});

test("goods that were ordered get their cost when they arrive, and while the godown is off they come into the shop", async () => {
  const shop = await openShop({ godown_settings: { enabled: false, name: "Godown" } });
  const ordered = purchase({ status: "Pending", location: "godown" });
  await save(ordered);
  // The same id with a new status: only this save brings the 5 pieces and their cost. They go to
  // the shop, so the godown keeps its 2, and the stored purchase loses its location.
  await save({ ...ordered, status: "Received" });
  expect(soap(shop)).toMatchObject({ stock: 15, godownStock: 2, cost: 12.5 });
  expect(rows(shop, "pos_purchases")[0]).not.toHaveProperty("location");
});

test("cash leaves or comes back on a day that is still to be counted, whatever the bill's date", async () => {
  const today = localDay(new Date());
  const shop = await openShop({ pos_business_day: today });
  await save(purchase());
  await save(purchase(), "cancel");
  // The cash book lists the oldest row first, unlike the stock movements.
  expect(pick(rows(shop, "pos_cash_txns"), "direction", "date")).toEqual([
    ["out", today],
    ["in", today],
  ]);
  // The movements keep the bill's date, for the cancellation too; only the cash follows the
  // business day.
  expect(rows(shop, "pos_stock_moves")).toMatchObject([{ date: "2025-03-10" }, { date: "2025-03-10" }]);
});

test("goods that go back leave on the day of their return, which changes no closed year", async () => {
  const today = localDay(new Date());
  const shop = await openShop({ pos_business_day: today });
  await save(purchase({ paymentMode: "Credit" }));
  await save(purchase({ paymentMode: "Credit" }), "return");
  // Unlike a cancellation, a return is dated today in the ledger and in the stock, while the
  // purchase itself keeps the date of its bill.
  const dates = [["2025-03-10"], [today]];
  expect(pick(rows(shop, "pos_ledger_txns"), "date")).toEqual(dates);
  // Movements are stored with the newest first, so they are turned round to match the ledger.
  expect(pick(rows(shop, "pos_stock_moves"), "date").reverse()).toEqual(dates);
});

test("a carton of 12 for Rs. 500 costs Rs. 500, also when its purchase is saved again", async () => {
  const shop = await openShop();
  await save(purchase({ items: [line(12, 500 / 12)] }));
  const [stored] = shop.value("pos_purchases") as Purchase[];
  // The rounded cost would give 12 × 41.67 = 500.04. The exact one gives 12 × 41.6667 = 500.0004,
  // which rounds to the 500 that was paid.
  expect(stored).toMatchObject({ totalCost: 500, items: [{ cost: 41.67, exactCost: 41.6667 }] });
  // The stored lines carry rounded costs, and saving them as they are must not count as a change.
  // The two movements at the end are the purchase and its return.
  await save(stored as Purchase);
  await save(stored as Purchase, "return");
  expect(rows(shop, "pos_ledger_txns")).toMatchObject([{ debit: 500 }]);
  expect(rows(shop, "pos_stock_moves")).toHaveLength(2);
});

test("no goods come in for an item that was deleted, but an old purchase of it can be corrected", async () => {
  const shop = await openShop();
  await save(purchase());
  shop.changeOutside({ pos_variants: [{ ...soap(shop), stock: 5, deletedAt: "2025-03-11T08:00:00Z" }] });
  await expect(save(purchase({ id: "p-2" }))).rejects.toThrow("The item A was deleted.");
  // The quantity stays the same, so nothing has to come in for the deleted item, and its stock
  // remains at the 5 that were set.
  await save(purchase({ supplierInvoice: "S-77" }));
  expect([rows(shop, "pos_purchases").length, soap(shop).stock]).toEqual([1, 5]);

  shop.changeOutside({ pos_variants: [{ ...soap(shop), stock: 0 }] });
  // A cancellation would have to take 5 pieces from a stock of 0. The way out that the message
  // names is tried next: the quantity stays, the price becomes 0, and no goods move.
  await expect(save(purchase(), "cancel")).rejects.toThrow("leave its row there with a price of 0");
  await save(purchase({ items: [line(5, 0)] }));
  expect(shop.value("pos_purchases")).toMatchObject([{ totalCost: 0 }]);
});

test("a phone of a saved purchase gets another colour of its model, and is paid for once", async () => {
  // Both phones belong to one product and differ in colour, price and the last digit of their
  // number.
  const phone = (id: number, color: string, price: number) => {
    const sku = `35693803564380${id}`;
    const attributes = { color, serial_imei: sku };
    return { id, productId: 1001, sku, barcode: "", price, cost: 5, stock: 0, status: "Active", attributes };
  };
  const shop = await openShop({ pos_variants: [phone(1, "Blue", 100), phone(2, "Black", 120)] });
  const bought = purchase({ items: [line(1, 5)] });
  await save(bought);
  // `likeId` names the variant whose colour and price are taken over. The phone keeps its own
  // number, and as quantity and cost stay the same, there is no second payment or movement.
  const corrected = { ...bought, items: bought.items.map((item) => ({ ...item, likeId: 2 })) };
  for (const _press of [1, 2]) await save(corrected);
  expect(soap(shop)).toMatchObject({ sku: "356938035643801", attributes: { color: "Black" }, price: 120, stock: 1 });
  expect(["pos_cash_txns", "pos_stock_moves"].map((key) => rows(shop, key as "pos_cash_txns").length)).toEqual([1, 1]);
});

test("pressed twice, or saved again after a lost answer, it is one purchase", async () => {
  const shop = await openShop({ pos_purchase_invoice_counter: 4 });
  // Two different purchases claim number 5 at once. Both are kept, and the later one moves on to
  // 6.
  await Promise.all([save(purchase({ invoice: "5" })), save(purchase({ id: "p-2", invoice: "5" }))]);
  // This sends "5" again although the purchase is stored as "6". It is recognised by its id, so it
  // keeps its number, and neither counter nor stock grows: 10 + 5 + 5 = 20.
  await save(purchase({ id: "p-2", invoice: "5" }));
  expect(pick(rows(shop, "pos_purchases"), "id", "invoice")).toEqual([
    ["p-2", "6"],
    ["p-1", "5"],
  ]);
  expect([shop.value("pos_purchase_invoice_counter"), soap(shop).stock]).toEqual([6, 20]);
  expect(rows(shop, "pos_stock_moves")).toHaveLength(2);
});

// The next number follows the higher of the counter and the last number in use: after 10 and
// "PUR-0012" comes 13. "A-77" doesn't count, or it would be 78. A counter can also be a text, and
// a negative one gives way to the 7.
test.each([
  [undefined, [], 1],
  [10, ["PUR-0012", "A-77"], 13],
  ["-4", ["7"], 8],
])("after the counter %j and the numbers %j comes %s", (counter, invoices, next) => {
  const last = lastPurchaseNumber(invoices.map((invoice) => ({ invoice })));
  expect(nextPurchaseNumber(last, counter)).toBe(next);
});

test("numbers are shown without their beginning", () => {
  // The zeros in front go as well, but one digit is left of "000". A number with another beginning
  // is shown whole.
  expect(["PUR-0009", "0042", "000", "A-77"].map(purchaseNumber)).toEqual(["9", "42", "0", "A-77"]);
});

const INCOMPLETE = "Every line needs a catalog item, positive quantity (at most three decimals) and valid cost.";
// Each case spoils one field of a purchase that is valid otherwise, so the refusal can only come
// from that field. The quantity 0.0005 has four decimals, one more than allowed.
test.each<[string, Partial<Purchase>, string]>([
  ["no supplier", { supplierId: 9 }, "Select a supplier and check the purchase number."],
  ["no number", { invoice: " " }, "Select a supplier and check the purchase number."],
  ["no lines", { items: [] }, INCOMPLETE],
  ["a quantity finer than grams", { items: [line(0.0005)] }, INCOMPLETE],
  ["a cost that is no number", { items: [line(1, Number.NaN)] }, INCOMPLETE],
  ["an unknown item", { items: [line(1, 1, 99)] }, "Product Soap needs review: catalog match missing."],
])("%s is refused and nothing stored", async (_, changes, refusal) => {
  const shop = await openShop();
  await expect(save(purchase(changes))).rejects.toThrow(refusal);
  // The stock, the purchases and the movements are all checked, because a refusal must not leave a
  // part of the purchase behind.
  expect([soap(shop).stock, rows(shop, "pos_purchases"), rows(shop, "pos_stock_moves")]).toEqual([10, [], []]);
});

test("whoever can't take a wrong batch off a purchase any more reads where its date is corrected", async () => {
  const attributes = { expiry_date: "2027-12-31" };
  const shop = await openShop({ pos_variants: [{ id: 1, productId: 1001, sku: "A", stock: 0, attributes }] });
  await save(purchase());
  // The purchase brought 5 and one has gone since, so a cancellation can't take all 5 back.
  shop.changeOutside({ pos_variants: [{ ...soap(shop), stock: 4 }] });
  // A text given to toThrow only has to occur in the message, so its beginning is enough here.
  await expect(save(purchase(), "cancel")).rejects.toThrow(
    "If only its batch no or expiry is wrong, correct that in Pr",
  );
});

test("of several goods that can't go back, the one is named that was sold; what stands below zero still takes goods in", async () => {
  const shop = await openShop();
  // Rice is the second article, which starts at -3 and reaches only -1 with these 2 pieces, while
  // soap has enough to go back.
  const bought = purchase({ items: [line(5), { ...line(2, 8, 2), name: "Rice" }] });
  await save(bought);
  expect(pick(rows(shop, "pos_variants"), "stock")).toEqual([[15], [-1]]);
  await expect(save(bought, "cancel")).rejects.toThrow("Resolve the stock difference first. Too few are left of Rice.");
  // Correcting 2 to 9 is allowed although the stock is below zero, since it ends higher: -1 - 2 +
  // 9 = 6.
  await save(purchase({ items: [line(5), { ...line(9, 8, 2), name: "Rice" }] }));
  expect(pick(rows(shop, "pos_variants"), "stock")).toEqual([[15], [6]]);
});

test("only received purchases are cancelled", async () => {
  await openShop();
  await save(purchase({ status: "Pending" }));
  // The purchase that is passed says Received, but the stored one is still Pending, and that
  // decides.
  await expect(save(purchase(), "cancel")).rejects.toThrow("Only received purchases can be cancelled");
});

test("a phone gets its right colour though its purchase stays the same, and does so once", async () => {
  const phone = (id: number, color: string) => {
    const attributes = { color, serial_imei: `S${id}` };
    return { id, productId: 1001, sku: `S${id}`, stock: 1, cost: 12.5, price: 20, attributes };
  };
  const shop = await openShop({ pos_variants: [{ ...phone(1, "Black"), stock: 0 }, phone(2, "Blue")] });
  await save(purchase({ items: [line(1)] }));
  // Quantity and cost are the same as stored; the wish for another colour is the only difference,
  // and it must not be lost because of that.
  const blue = purchase({ items: [{ ...line(1), likeId: 2 }] });
  await save(blue);
  expect(soap(shop)).toMatchObject({ stock: 1, attributes: phone(1, "Blue").attributes });
  // Counted after the correction, so that the check is about the repeated save alone, which finds
  // the phone blue already.
  const moves = rows(shop, "pos_stock_moves").length;
  await save(blue);
  expect(rows(shop, "pos_stock_moves")).toHaveLength(moves);
});
