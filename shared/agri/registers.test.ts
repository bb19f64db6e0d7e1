/*
 * Runs the farm registers over one small made-up shop and checks the figures that come out. The
 * helpers build partial sales, movements and purchases, `lists` holds them under their storage
 * keys, and `shopAtHand` reads them through a function. The tests ask `answerFigures` for
 * registers by name, mainly for May 2026, so changing one sample record can shift the numbers of
 * several tests. The last test calls `priceChanges` directly and needs no shop.
 */
import { expect, test } from "vitest";
import type { Purchase } from "../records/purchase";
import type { SaleOrder } from "../records/sale";
import type { StockMove } from "../records/stock";
import type { ListKey, Stored } from "../records/stored";
import { answerFigures } from "../reports/answerFigures";
import { shopAtHand } from "../reports/shopAtHand";
import { priceChanges } from "./priceChanges";
import type { AnalysisDimension } from "./registerRows";

const MAY = { from: "2026-05-01", to: "2026-05-31" };
const PAGE = { page: 1, pageSize: 50 };

const spray = { kind: "Spray", registrationNo: "R-1", crops: "Wheat, Cotton" };
/**
 * These crops are a comma and blanks: a list is there, but no name comes out of it, which differs
 * from goods without a list.
 */
const khaad = { kind: "Khaad", crops: " , " };
/**
 * Two at 100, so each line is worth 200 unless overridden. `more` is spread last, so that even
 * `agri: undefined` takes the farm details away.
 */
const line = (more: object) => ({
  cartId: "1",
  productId: 1,
  sku: "1",
  name: "Karate",
  price: 100,
  quantity: 2,
  brand: "Ali Akbar",
  agri: spray,
  ...more,
});
/**
 * `more` comes last here too, which lets a sale carry a `time` on another day than its
 * `businessDate`.
 */
const sale = (id: string, day: string, items: object[], more: object = {}) =>
  ({ id, businessDate: day, time: `${day}T10:00:00+05:00`, status: "completed", items, ...more }) as SaleOrder;

/**
 * B is partly returned in May, A lies before May, and C came back in full. So B alone makes up the
 * May sales figures, while the batch trace takes in all three.
 */
const orders = [
  sale(
    "B",
    "2026-05-20",
    [line({ batch: "w-77" }), line({ cartId: "2", agri: khaad, brand: " ", name: "Urea", productId: 2 })],
    {
      // In the morning hours a bill can count on the day before.
      time: "2026-05-21T01:00:00+05:00",
      customerName: "Baji",
      customerCnic: "1",
      kissanCard: { name: "Farmer", cnic: "2" },
      status: "partially_returned",
    },
  ),
  sale("A", "2026-04-01", [line({ productId: 1 })]),
  sale("C", "2026-05-02", [line({ agri: undefined }), line({ cartId: "2" })], { status: "fully_returned" }),
];
/**
 * Date and quantity form the id, so two movements on one day need different quantities to keep
 * their ids apart.
 */
const move = (date: string, type: string, qty: number, more: object = {}) =>
  ({ id: date + qty, date, type, qty, productId: 1, ...more }) as StockMove;
/**
 * Quantities are signed by their effect on the stock, so a sale of two is -2. The June delivery
 * lies after the period and must be taken off today's stock.
 */
const moves = [
  move("2026-06-02", "purchase", 10),
  move("2026-05-20", "sale", -2),
  move("2026-05-10", "purchase", 6),
  move("2026-05-11", "purchase_return", -1),
  move("2026-05-12", "return", 0.1),
  move("2026-05-13", "adjustment", -2, { reason: "Damaged goods", note: "leaks" }),
  move("2026-05-13", "adjustment", -1, { reason: "Inspector sample", productId: 99 }),
];
/**
 * Purchase 1 has the supplier's own bill number; the others have an empty one, so registers name
 * them by `invoice`, which is the id here.
 */
const purchase = (id: string, status: string) =>
  ({
    id,
    status,
    date: "2026-05-10T09:00",
    supplier: "Engro",
    invoice: id,
    supplierInvoice: id === "1" ? "4711" : "",
    items: [{ productId: 1, qty: 6 }],
  }) as Purchase;

/**
 * In movements and purchases `productId` holds a variant's id, while in a variant it holds the
 * product's. For Karate both are 1.
 */
const lists = {
  pos_products: [
    { id: 1, name: "Karate", brand: "Ali Akbar", attributes: { product_kind: "Spray" } },
    { id: 2, name: "Urea", attributes: { product_kind: "Khaad" } },
  ],
  pos_variants: [
    { id: 1, productId: 1, sku: "1", stock: 20, cost: 125.5, attributes: { pack_size: "500 ml", batch_no: "W-77" } },
    { id: 2, productId: 2, sku: "2", stock: 0, cost: 1, attributes: {} },
  ],
  pos_completed_orders: orders,
  pos_stock_moves: moves,
  pos_purchases: [purchase("1", "Received"), purchase("2", "Pending"), purchase("3", "Cancelled")],
};
/**
 * A list that is not given reads as empty, so a test can pass just the lists it needs.
 */
const shopOf = (stored: object) =>
  shopAtHand(<Key extends ListKey>(key: Key) => (stored[key as never] ?? []) as Stored<Key>, Date.now());
const shop = shopOf(lists);

test("the pesticide register names the card's holder and the calendar day", () => {
  const { rows, count } = answerFigures(shop, "pesticideRegister", { ...MAY, ...PAGE });
  expect(count).toBe(1);
  // The day comes from `time`, not from `businessDate`. The card's name goes before the
  // customer's, but the customer's own CNIC goes before the card's.
  expect(rows[0]).toEqual({
    date: "2026-05-21",
    invoice: "B",
    buyer: "Farmer",
    cnic: "1",
    village: "",
    product: "Karate",
    registrationNo: "R-1",
    batch: "w-77",
    expiry: "",
    quantity: 2,
  });
});

test("the stock register counts back from today's stock", () => {
  // Closing is 20 in stock less the 10 that came in June. Opening is 10 - (5 - 2 + 0.1 - 2) = 8.9.
  // Received is 6 less 1 sent back, and the cancelled purchase 3 is not among the bills. Urea has
  // neither stock nor movements and gets no line.
  expect(answerFigures(shop, "stockRegister", MAY)).toEqual([
    {
      id: "1",
      name: "Karate",
      label: "500 ml · Batch W-77",
      opening: 8.9,
      received: 5,
      receivedFrom: "Engro #4711; Engro #2",
      sold: 2,
      returned: 0.1,
      adjusted: -2,
      closing: 10,
    },
  ]);
});

test("a season's stock register adds up with the batches that were removed since", () => {
  const batch = (id: number, removedOn: string, stock = 0) => ({
    ...{ id, productId: 1, sku: String(id), stock, cost: 1, attributes: { batch_no: `B${id}` } },
    deletedAt: `${removedOn}T10:00:00+05:00`,
  });
  const left = (productId: number, date: string, qty: number) => move(date, "adjustment", qty, { productId });
  const register = answerFigures(
    shopOf({
      ...lists,
      pos_variants: [
        batch(3, "2026-06-10"),
        batch(4, "2026-06-10"),
        batch(5, "2026-05-15"),
        batch(6, "2026-04-30", -2),
      ],
      pos_stock_moves: [
        ...[left(3, "2026-06-10", -5), left(4, "2026-06-10", -7), left(5, "2026-05-15", -1)],
        ...[move("2026-05-20", "sale", -15, { productId: 3 }), move("2026-04-02", "sale", -3, { productId: 6 })],
      ],
    }),
    "stockRegister",
    MAY,
  );
  // B3 has 0 today and lost 5 in June, so it closed May with 5 and, with 15 sold, opened with 20.
  // B4 did not move in May but still held 7. B5 was removed within May and stays because it moved.
  // B6 was gone before May, so its leftover stock of -2 gives no line.
  expect(
    register.map(({ label, opening, sold, adjusted, closing }) => [label, opening, sold, adjusted, closing]),
  ).toEqual([
    ["Batch B3", 20, 15, 0, 5],
    ["Batch B4", 7, 0, 0, 7],
    ["Batch B5", 1, 0, -1, 0],
  ]);
});

test("a batch is traced from its supplier to everybody who has bought it", () => {
  // The batch is found despite the blanks around it and the other case in B's line. Purchases 1
  // and 2 bring 6 each; four lines of 2 were sold, those of the fully returned C included.
  const { rows, ...sums } = answerFigures(shop, "batchTrace", { batch: " W-77 ", ...PAGE });
  // What came back later was sold all the same.
  expect(sums).toEqual({ packs: 1, received: 12, sold: 8, buyers: 2, count: 6 });
  expect(rows.map(({ direction, party, bill }) => `${direction} ${party} ${bill}`)).toEqual([
    "Received Engro 4711",
    "Received Engro 2",
    "Sold Walk-in A",
    "Sold Walk-in C",
    "Sold Walk-in C",
    "Sold Farmer B",
  ]);
  // A blank batch must find nothing, rather than match goods that have no batch.
  expect(answerFigures(shop, "batchTrace", { batch: " ", ...PAGE }).count).toBe(0);
});

test("removed stock is claimed from its company, a removed product's too", () => {
  // The value is 2 × 125.5 = 251, at the variant's cost.
  expect(answerFigures(shop, "companyClaims", MAY)).toMatchObject([
    { company: "Ali Akbar", product: "Karate (500 ml · Batch W-77)", quantity: 2, value: 251, note: "leaks" },
  ]);
  // No variant has id 99, so the line falls back on the id for its name and has no cost to count
  // with.
  expect(answerFigures(shop, "inspectorSamples", MAY)).toMatchObject([{ company: "", product: "Item 99", value: 0 }]);
});

test.each<[AnalysisDimension, string[]]>([
  ["company", ["Ali Akbar", "No company"]],
  ["category", ["No category"]],
  ["kind", ["Pesticide", "Fertilizer"]],
  ["season", ["Kharif 2026"]],
  // The other names only commas.
  ["crop", ["Wheat"]],
])("sales by %s", (dimension, keys) => {
  const rows = answerFigures(shop, "salesAnalysis", { ...MAY, dimension });
  expect(rows.map(({ key }) => key)).toEqual(keys);
  // B's two lines are worth 200 each. Company and kind split them, category and season join them
  // to 400, and crop drops the Urea line, which leaves one key with 200.
  expect(rows[0]).toMatchObject({ bills: 1, value: keys.length === 1 && dimension !== "crop" ? 400 : 200 });
});

test("what was sold of an article counts until all of its bill came back", () => {
  const sold = (...ids: number[]) => ids.map((productId) => ({ productId, quantity: 2, value: 200 }));
  const periods = [MAY, { from: "2026-04-01", to: "2026-04-30" }];
  // One answer comes back per period, in the order asked. B counts whole although part of it was
  // returned.
  expect(answerFigures(shop, "soldArticles", { periods })).toEqual([sold(1, 2), sold(1)]);
});

test("typed rates change the prices that they differ from", () => {
  const rate = (input: string, label = "") => ({ variantId: 1, name: "Urea", label, price: 100, input });
  const made = { date: "2026-05-05", user: "Ali", at: "2026-05-05T10:00:00Z" };
  // A blank is skipped, 100 is the old price, and 99.999 rounds to it, so the typed 0 is the one
  // change left: zero is a valid rate.
  const changes = priceChanges([rate(" "), rate("100"), rate("99.999"), rate("0")], made);
  expect(changes).toMatchObject([{ id: `PH-1-${made.at}`, oldPrice: 100, newPrice: 0, user: "Ali" }]);
  // These are no number, below zero, and one above the highest rate.
  for (const wrong of ["ten", "-1", "100000001"]) {
    expect(() => priceChanges([rate(wrong, "50 kg")], made)).toThrow("Enter a valid rate for Urea (50 kg).");
  }
});
