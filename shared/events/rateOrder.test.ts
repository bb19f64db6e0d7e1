// @vitest-environment jsdom
import { expect, test } from "vitest";
import { performEvent } from "../../frontend/core/store/performEvent";
import { openRealShop } from "../../frontend/core/testing/realShop";
import type { Variant } from "../records/product";
import type { RateChange, RateOrder } from "../records/rateOrder";
import { applyRates, endRateOrder, scheduleRates } from "./rateOrder";
import { dueRateOrders, ratesToChange } from "./rateOrderChanges";
import { rateCommand } from "./rateOrderCommand";

const texts = { category: "Fertilizer", brand: "", description: "", image: "", supplierId: null, status: "Active" };
/**
 * Zinc has no notified price, which counts as 0 when a first one is set.
 */
const products = [
  { ...texts, id: 1, name: "Urea", attributes: { product_kind: "Khaad", notified_price: "4500" } },
  { ...texts, id: 2, name: "Zinc", attributes: { product_kind: "Khaad" } },
];
const pack = (id: number, productId: number, price: number, more = {}) =>
  ({
    id,
    productId,
    sku: `S${id}`,
    price,
    cost: 1,
    discount: 0,
    stock: 5,
    lowStockLimit: 1,
    attributes: {},
    ...more,
  }) as Variant;
/**
 * Pack 11 already costs 4,400, so an order for that price leaves it alone. The discount of 100 on
 * pack 21 is what makes a rate of 99 too low.
 */
const variants = [
  pack(11, 1, 4_400, { attributes: { pack_size: "50 kg", batch_no: "U7" } }),
  pack(12, 1, 4_300, { attributes: { pack_size: "50 kg", batch_no: "U8" } }),
  pack(21, 2, 900, { discount: 100 }),
];
/**
 * `at` goes into the id of each history row, `PH-12-` and then `at` for pack 12, so two calls of
 * this helper stand for the same order unless `change` gives another `at`.
 */
const order = (change: Partial<RateOrder> = {}): RateOrder => ({
  id: "order-1",
  effective: "2026-03-01",
  user: "Amina",
  at: "2026-02-20T09:00:00.000Z",
  prices: [11, 12, 21].map((variantId) => ({ variantId, newPrice: 4_400 })),
  notified: [{ productId: 1, value: 4_600 }],
  ...change,
});
const openShop = (change = {}) => openRealShop({ pos_products: products, pos_variants: variants, ...change });
type Shop = Awaited<ReturnType<typeof openShop>>;
const prices = (shop: Shop) => (shop.value("pos_variants") as Variant[]).map(({ price }) => price);
const history = (shop: Shop) => shop.value("pos_price_history") as RateChange[];

test("planned rates change prices once, each with its line in the history", async () => {
  const shop = await openShop();
  await performEvent(scheduleRates, order());
  await performEvent(scheduleRates, order());
  expect(shop.value("pos_price_schedule")).toHaveLength(1);

  const apply = () => performEvent(applyRates, { order: order(), isScheduled: true });
  // Whichever runs first takes the order off the schedule. The other finds it no longer waiting
  // and answers the history rows with the same `at`, the ones just written.
  const [first, again] = await Promise.all([apply(), apply()]);
  expect(again).toEqual(first);
  expect([prices(shop), shop.value("pos_price_schedule")]).toEqual([[4_400, 4_400, 4_400], []]);
  expect(shop.value("pos_products")).toMatchObject([{ attributes: { notified_price: "4600" } }, { name: "Zinc" }]);
  // Three rows, not four, as pack 11 had its price already. The notified rate joins the group that
  // pack 12 opened for Urea and so stands before Zinc, though it is worked out after all packs.
  // Zinc has neither size nor batch, so its name serves as label.
  expect(history(shop).map(({ name, label, oldPrice, newPrice }) => [name, label, oldPrice, newPrice])).toEqual([
    ["Urea", "50 kg · Batch U8", 4_300, 4_400],
    ["Urea", "Notified rate", 4_500, 4_600],
    ["Zinc", "Zinc", 900, 4_400],
  ]);
  expect(history(shop)).toMatchObject([{ effective: "2026-03-01", kind: "rate" }, { kind: "notified" }, {}]);

  // What the shop charges afterwards is its own affair.
  shop.changeOutside({ pos_variants: [pack(11, 1, 4_700)] });
  // The order is off the schedule by now, so this answers the old rows and doesn't put 4,400 over
  // the 4,700.
  await apply();
  expect(prices(shop)).toEqual([4_700]);
});

test("rates that were called off change nothing, and neither does a disk that fails", async () => {
  const shop = await openShop();
  await performEvent(scheduleRates, order());
  shop.stopWrites();
  await expect(performEvent(applyRates, { order: order(), isScheduled: true })).rejects.toThrow();
  shop.stopWrites(false);
  // Goods and history come from one plan, so the failed write leaves neither: no history was ever
  // stored, hence null.
  expect([prices(shop), shop.value("pos_price_history")]).toEqual([[4_400, 4_300, 900], null]);

  await performEvent(endRateOrder, order());
  expect(await performEvent(applyRates, { order: order(), isScheduled: true })).toEqual([]);
  expect(prices(shop)).toEqual([4_400, 4_300, 900]);
});

test.each([
  ["an article whose discount is higher", { prices: [{ variantId: 21, newPrice: 99 }] }, "Discount cannot exceed"],
  ["a removed article", { prices: [{ variantId: 99, newPrice: 99 }] }, "A product changed."],
  ["a removed product", { notified: [{ productId: 9, value: 1 }] }, "A product changed."],
])("rates with %s are refused whole", async (_what, wrong, sentence) => {
  const shop = await openShop();
  // An order marked as scheduled would first be cut down to the goods that still exist, and the
  // two removed ones would cause no refusal. For product 9, the new prices of packs 12 and 21 are
  // already worked out when it refuses, yet none is stored.
  await expect(performEvent(applyRates, { order: order(wrong), isScheduled: false })).rejects.toThrow(sentence);
  expect(prices(shop)).toEqual([4_400, 4_300, 900]);
});

test("goods that were removed meanwhile don't hold up the planned rates of the others", async () => {
  const removed = { deletedAt: "2026-02-25T09:00:00.000Z" };
  const shop = await openShop({
    pos_products: [products[0], { ...products[1], ...removed }],
    pos_variants: [pack(11, 1, 4_400), pack(12, 1, 4_300, removed), pack(21, 2, 900)],
  });
  const planned = order({
    prices: [11, 12, 21, 99].map((variantId) => ({ variantId, newPrice: 4_500 })),
    notified: [1, 2].map((productId) => ({ productId, value: 4_600 })),
  });
  await performEvent(scheduleRates, planned);
  const changes = await performEvent(applyRates, { order: planned, isScheduled: true });
  expect(changes.map(({ name, newPrice }) => [name, newPrice])).toEqual([
    ["Urea", 4_500],
    ["Urea", 4_600],
  ]);
  // The order counts as done though it reached only one pack and one product. Removed rows stay
  // stored, so pack 12 still shows its 4,300.
  expect([prices(shop), shop.value("pos_price_schedule")]).toEqual([[4_500, 4_300, 900], []]);
});

test("planned rates hold for each batch that their packs have by then, even if all that they name are gone", async () => {
  const removed = { deletedAt: "2026-02-25T09:00:00.000Z" };
  const urea = { ...products[0], attributes: { product_kind: "Khaad" } };
  // Product 3 sells what the removed product 1 sold. Pack 31 differs from pack 11 only in batch
  // and price, while pack 32 has another size.
  const shop = await openShop({
    pos_products: [{ ...urea, ...removed }, products[1], { ...urea, id: 3 }],
    pos_variants: [
      pack(11, 1, 4_400, { attributes: { pack_size: "50 kg", batch_no: "U7" }, ...removed }),
      pack(31, 3, 4_300, { attributes: { pack_size: "50 kg", batch_no: "U9" } }),
      pack(32, 3, 2_200, { attributes: { pack_size: "25 kg", batch_no: "U9" } }),
      pack(21, 2, 900, { attributes: { batch_no: "Z1" } }),
      pack(22, 2, 880, { attributes: { batch_no: "Z2" } }),
    ],
  });
  const planned = order({
    prices: [
      { variantId: 11, newPrice: 4_500 },
      { variantId: 21, newPrice: 950 },
    ],
  });
  await performEvent(scheduleRates, planned);
  await performEvent(applyRates, { order: planned, isScheduled: true });
  // In stored order: 11 is removed and stays at 4,400, 31 takes the 4,500 planned for it, 32 keeps
  // 2,200, and 22 gets the 950 planned for 21, another batch of the same goods.
  expect(prices(shop)).toEqual([4_400, 4_500, 2_200, 950, 950]);
  expect(shop.value("pos_products")).toMatchObject([{}, {}, { attributes: { notified_price: "4600" } }]);
});

test("after a week without the PC, the rates hold in the order of their days", () => {
  const at = (effective: string, time: string) => order({ id: `${effective} ${time}`, effective, at: time });
  const schedule = [at("2026-03-05", "1"), at("2026-03-02", "3"), at("2026-03-09", "1"), at("2026-03-02", "2")];
  // The order for the 9th is still to come. Where days are equal the earlier `at` goes first, so
  // that the order entered last has the last word on a price.
  const due = dueRateOrders(schedule, "2026-03-08").map(({ id }) => id);
  expect(due).toEqual(["2026-03-02 2", "2026-03-02 3", "2026-03-05 1"]);
});

test("the shop server gets one product at a time, and those that it has changed no more", () => {
  const shared = {
    products: products.map((product) => ({ ...product, externalId: `mc:p${product.id}`, serverRevision: 1 })),
    variants: variants.map((variant) => ({ ...variant, externalId: `mc:v${variant.id}`, serverRevision: 1 })),
  } as unknown as Parameters<typeof ratesToChange>[1];
  const rates = ratesToChange(order(), shared, "2026-03-01");
  const commands = rates.map((product) => rateCommand(product, shared));
  expect(commands).toMatchObject([
    { product: { id: "p1", attributes: { notified_price: "4600" } }, variants: [{ record: { pricePaisa: 440_000 } }] },
    { product: { id: "p2" }, variants: [{ record: { id: "v21", pricePaisa: 440_000 } }] },
  ]);
  // `shared` still has the old prices, so it is the history that leaves Urea out: the ids of its
  // rows count as done.
  const rest = ratesToChange(order(), { ...shared, history: rates[0]?.changes }, "2026-03-01");
  expect(rest.map(({ product }) => product.name)).toEqual(["Zinc"]);

  // With no pack to change, the command falls back on the first pack of the product that isn't
  // removed: 11, at the price it has.
  const [notified] = ratesToChange(order({ prices: [] }), shared, "2026-03-01");
  const unchanged = notified && rateCommand(notified, shared);
  expect(unchanged?.variants).toMatchObject([{ record: { id: "v11", pricePaisa: 440_000 } }]);
});
