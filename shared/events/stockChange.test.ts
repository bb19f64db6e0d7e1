// @vitest-environment jsdom
import { expect, test } from "vitest";
import { performEvent } from "../../frontend/core/store/performEvent";
import { openRealShop, type RealShop, type StoredForTest } from "../../frontend/core/testing/realShop";
import { applyStockChanges } from "../../frontend/stock/testing/applyStockChanges";
import { localDay } from "../day/businessDay";
import type { Variant } from "../records/product";
import type { GodownMove, StockMove } from "../records/stock";
import { commandSchema, type ShopStockCommand } from "../shopServer/commandSchema";
import { closeGodown, transferGoods } from "./godownTransfer";
import { changeStock } from "./stockChange";
import { type ShopStockChange, stockCommand } from "./stockChangeCommand";
import type { StockChange } from "./stockChangeRows";

/**
 * Variant 1 has 10 in all with 8 in the godown, so 2 in the shop. Variant 2 has no godown stock
 * recorded, and variant 3 is deleted. Values that are passed in replace a whole collection, not
 * single rows.
 */
const openShop = (values: StoredForTest = {}) =>
  openRealShop({
    godown_settings: { enabled: true, name: "Godown" },
    pos_variants: [
      { id: 1, productId: 1001, sku: "A", stock: 10, godownStock: 8, cost: 5 },
      { id: 2, productId: 1001, sku: "B", stock: 3, cost: 7 },
      { id: 3, productId: 1002, sku: "C", godownStock: 0, deletedAt: "2026-01-01" },
    ],
    ...values,
  });
const variants = (shop: RealShop) => shop.value("pos_variants") as Variant[];
/**
 * Before the first movement there may be no collection, which reads as an empty list here.
 */
const moves = (shop: RealShop) => (shop.value("pos_stock_moves") ?? []) as StockMove[];
const godownMoves = (shop: RealShop) => (shop.value("pos_godown_moves") ?? []) as GodownMove[];

/**
 * By itself this changes neither quantity nor cost; each test adds the part it is about.
 */
const change = (changes: Partial<StockChange>): StockChange => ({
  productId: 1,
  type: "adjustment",
  reason: "Counted",
  user: "Nadia",
  ...changes,
});

// The totals are running ones: 10 - 5 = 5, then 5 + 0.5 = 5.5. The godown cannot hold more than
// the total, so its 8 falls to 5 and stays there when stock comes back. An id given as text finds
// the same variant, and a change of cost alone leaves no movement. New movements stand before the
// old one.
test("changes of one variant build on each other, and each movement is recorded", async () => {
  const shop = await openShop({ pos_stock_moves: [{ id: "OLD", type: "opening", productId: 1, qty: 10 }] });
  const totals = await applyStockChanges([
    change({ delta: -5 }),
    change({ productId: "1", delta: 0.5, newCost: 12.345, externalId: "SRT-1", date: "2026-02-03" }),
    change({ productId: 2, newCost: 0 }),
  ]);
  expect(totals).toEqual([5, 5.5, 3]);
  expect(variants(shop)).toMatchObject([{ stock: 5.5, godownStock: 5, cost: 12.35 }, { stock: 3, cost: 0 }, {}]);
  expect(moves(shop)).toMatchObject([
    { productId: 1, qty: -5, date: localDay(new Date()), type: "adjustment", note: "", user: "Nadia" },
    { productId: 1, qty: 0.5, date: "2026-02-03", externalId: "SRT-1" },
    { id: "OLD" },
  ]);
});

// The request id ties a repeat to its saved movement. The same variant and quantity get the
// current total of 15 as the answer, and nothing is written again. A different quantity or variant
// under that id is refused, because answering it would pass off the old +5 as the new change.
test("+5 that is sent again is one +5, and another quantity is never taken for it", async () => {
  const shop = await openShop();
  const add = (delta: number, productId = 1) => {
    const adjustments = [{ productId, expectedStock: 10, delta, reason: "Stock added" }];
    return performEvent(changeStock, { id: "form-1", adjustments, user: "Nadia" });
  };
  expect([await add(5), await add(5)]).toEqual([[15], [15]]);
  await expect(add(7)).rejects.toThrow("This was already saved as +5.");
  await expect(add(5, 2)).rejects.toThrow("This was already saved as +5.");
  expect([variants(shop).map(({ stock }) => stock), moves(shop).length]).toEqual([[15, 3, 0], 1]);
});

// A set total wins over a delta, so the 99 has no effect. Taking 3 from the godown lowers both
// numbers, 12 to 9 and 4 to 1. The last count still expects the 10 and 8 from the start and is
// refused, as it was made against older stock.
test("a count sets the total and what of it lies in the godown", async () => {
  const shop = await openShop();
  const expected = { stock: 10, godown: 8 };
  await applyStockChanges([change({ setTo: 12, delta: 99, setGodownTo: 4, expect: expected, type: "audit" })]);
  await applyStockChanges([change({ delta: -3, location: "godown" })]);
  expect(variants(shop)[0]).toMatchObject({ stock: 9, godownStock: 1 });
  await expect(applyStockChanges([change({ setTo: 12, expect: expected })])).rejects.toThrow("Stock changed while");
});

// A valid +1 goes ahead of each refused change, so the test also shows that one refusal discards
// the whole batch. In the godown row the total would still be 10 + 1 - 9 = 2: the godown has a
// limit of its own.
test.each<[string, Partial<StockChange>]>([
  ["Not enough stock: 3 on hand cannot go to -1.", { productId: 2, delta: -4 }],
  ["Not enough in the godown: 8 there cannot go to -1.", { delta: -9, location: "godown" }],
  ["The godown count (9) cannot be more than the total counted (7).", { setTo: 7, setGodownTo: 9 }],
  ["Enter a valid stock quantity with at most three decimal places.", { delta: 0.0005 }],
  ["Enter a valid stock quantity with at most three decimal places.", { setTo: Number.NaN }],
  ["Enter a valid non-negative cost.", { newCost: -1 }],
  ["Enter a valid non-negative cost.", { newCost: Number.NaN }],
  ["Product 42 no longer exists, so its stock was not changed.", { productId: 42, delta: 1 }],
])("%s", async (refusal, refused) => {
  const shop = await openShop();
  const before = variants(shop);
  await expect(applyStockChanges([change({ delta: 1 }), change(refused)])).rejects.toThrow(refusal);
  expect([variants(shop), moves(shop)]).toEqual([before, []]);
});

// Going from -60 to -10 and then to -5 is allowed although the result is still negative, since
// goods come in. The godown stays at 0 even when the 5 arrive there, because the total is below
// zero.
test("what stands below zero takes goods in, and gives none", async () => {
  const shop = await openShop();
  const [first, second] = variants(shop);
  shop.changeOutside({ pos_variants: [{ ...first, stock: -60 }, second] });
  await applyStockChanges([change({ delta: 50 })]);
  await applyStockChanges([change({ delta: 5, location: "godown" })]);
  expect(variants(shop)[0]).toMatchObject({ stock: -5, godownStock: 0 });
  await expect(applyStockChanges([change({ delta: -1 })])).rejects.toThrow("Not enough stock: -5 on hand cannot");
});

const shown = { id: 1, stock: 10, godownStock: 8 };

// Carrying moves goods between the places without touching the total: 8 - 7.5 leaves 0.5 in the
// godown and 9.5 in the shop. The second request has the same id and carries nothing. A note is
// cut to 200 characters.
test("goods that are carried to the shop stay in stock, and are carried once", async () => {
  const shop = await openShop();
  const transfer = { id: "form-1", shown, qty: 7.5, to: "dukaan", note: "x".repeat(250), user: "Nadia" } as const;
  await performEvent(transferGoods, transfer);
  await performEvent(transferGoods, transfer);
  expect(variants(shop)[0]).toMatchObject({ stock: 10, godownStock: 0.5 });
  const carried = { id: "GM-form-1", qty: 7.5, to: "dukaan", reason: "To shop", note: "x".repeat(200) };
  expect(godownMoves(shop)).toMatchObject([carried]);

  for (const [qty, to, refusal] of [
    [0, "godown", "Enter the quantity to move."],
    [1.0005, "godown", "Enter a valid transfer quantity with at most three decimal places."],
    [10, "godown", "Only 9.5 in the shop to move."],
    [1, "dukaan", "Only 0.5 in the godown to move."],
  ] as const) {
    // These share one id, which works because a refused transfer saves nothing under it. The
    // refusals name what is stored now, 9.5 and 0.5, not the amounts in the older view that is
    // sent along.
    const another = { id: "form-2", shown, user: "Nadia", qty, to };
    await expect(performEvent(transferGoods, another)).rejects.toThrow(refusal);
  }
  await expect(performEvent(transferGoods, { ...transfer, qty: 1 })).rejects.toThrow("already saved with 7.5");
  shop.changeOutside({ godown_settings: { enabled: false, name: "Godown" } });
  await expect(performEvent(transferGoods, { ...transfer, id: "form-3" })).rejects.toThrow("Godown stock is off.");
  expect(godownMoves(shop)).toHaveLength(1);
});

// The answer counts the variants whose goods were moved: only variant 1 has any. The field goes
// from the others too, even where it was 0, and without a movement. Closing again finds nothing
// left and answers 0.
test("a godown that is given up leaves its goods to the shop, together with the setting", async () => {
  const shop = await openShop();
  const settings = { enabled: false, name: "Back Store" };
  expect(await performEvent(closeGodown, { user: "Nadia", settings })).toBe(1);
  expect(variants(shop).some((variant) => "godownStock" in variant)).toBe(false);
  expect(variants(shop)[0]).toMatchObject({ stock: 10 });
  expect(godownMoves(shop)).toMatchObject([{ productId: 1, qty: 8, to: "dukaan", reason: "Godown turned off" }]);
  expect(shop.value("godown_settings")).toEqual(settings);
  expect(await performEvent(closeGodown, { user: "Nadia", settings })).toBe(0);
});

/**
 * Only variant 1 has a server id, so a change of variant 2 cannot be sent.
 */
const SHARED = [{ id: 1, externalId: "mc:v1" }, { id: 2 }] as Variant[];
const shared = (changes: Partial<ShopStockChange> = {}): ShopStockChange => ({
  productId: 1,
  expectedStock: 10,
  quantity: 1.234,
  reason: " Counted ",
  ...changes,
});

// Each kind keeps only its own fields. An adjustment drops the godown count and the destination,
// an audit sends both godown numbers, and a transfer goes to the godown and expects 0 there unless
// told otherwise. 1.234 units become 1234 thousandths, and 99.99 becomes 9999 paisa.
test("a stock command carries thousandths, paisa, and what its kind needs", () => {
  const godown = { godownCount: 2, expectedGodown: 8 };
  const lineOf = (type: ShopStockCommand["type"], changes: Partial<ShopStockChange>) =>
    stockCommand({ requestId: "r1", type, reference: " SA-1 " }, [shared(changes)], SHARED).lines[0];
  const line = { variantId: "v1", expectedStockMilli: 10_000, quantityMilli: 1234, reason: "Counted", note: "" };

  expect(lineOf("adjustment", { ...godown, to: "dukaan", cost: 99.99 })).toEqual({ ...line, costPaisa: 9999 });
  expect(lineOf("audit", godown)).toEqual({
    ...line,
    costPaisa: null,
    godownMilli: 2000,
    expectedGodownMilli: 8000,
  });
  expect(lineOf("transfer", {})).toEqual({ ...line, costPaisa: null, to: "godown", expectedGodownMilli: 0 });
  expect(stockCommand({ requestId: "r1", type: "audit", reference: " SA-1 " }, [shared()], SHARED)).toMatchObject({
    requestId: "r1",
    reference: "SA-1",
  });
});

// Stock below zero must not keep an audit from being sent, hence the -60.
test("a finished count of the whole shop is one command, which the shop server takes", () => {
  const count = (size: number) =>
    stockCommand({ requestId: "r1", type: "audit" }, Array(size).fill(shared({ expectedStock: -60 })), SHARED);
  expect(() => count(50_001)).toThrow("Count between 1 and 50,000 items in one shop audit.");
  const command = count(50_000);
  // The type is swapped after the command was built, past the limit of 2,000 lines that
  // stockCommand sets for adjustments. So it is the schema that turns this one down.
  const sent = (type: ShopStockCommand["type"]) =>
    commandSchema.safeParse({ to: "stock", request: { op: "submit", command: { ...command, type } } }).success;
  expect([sent("audit"), sent("adjustment")]).toEqual([true, false]);
});

test.each<[string, ShopStockChange[]]>([
  ["Count between 1 and 2,000 items in one shop audit.", []],
  ["Count between 1 and 2,000 items in one shop audit.", Array(2001).fill(shared())],
  ["Refresh the shop catalogue before changing stock.", [shared({ productId: 2 })]],
  ["Cost cannot be negative.", [shared({ cost: -5 })]],
  ["Use two decimals for costs and three for quantities.", [shared({ quantity: 1.2345 })]],
  ["Use two decimals for costs and three for quantities.", [shared({ cost: 1.005 })]],
])("a stock command is refused: %s", (refusal, changes) => {
  expect(() => stockCommand({ requestId: "r1", type: "adjustment" }, changes, SHARED)).toThrow(refusal);
});
