// @vitest-environment jsdom
import { expect, test } from "vitest";
import { performEvent } from "../../frontend/core/store/performEvent";
import { openRealShop, type StoredForTest } from "../../frontend/core/testing/realShop";
import { type ProductEdit, saveProduct } from "../events/product";
import { savePurchase } from "../events/purchase";
import { returnWithoutReceipt } from "../events/receiptlessReturn";
import { returnSoldGoods } from "../events/saleReturn";
import { changeStock } from "../events/stockChange";
import type { ProductHeader, Variant } from "../records/product";
import type { Purchase } from "../records/purchase";

/**
 * The end of the message that oneUnitProblem builds. The table of refusals puts the number in
 * front, and toThrow with a string accepts it as a part of the whole message.
 */
const REFUSED = " can have a stock of 0 or 1. Enter one row for each unit, or leave the serial number out.";
/**
 * Without a serial number a row stands for ordinary goods: serialOf gives an empty text, and the
 * limit of one unit doesn't apply. That is why row 4 may hold four.
 */
const phone = (id: number, stock: number, serial_imei = "") => ({
  id,
  productId: 1001,
  sku: `A${id}`,
  barcode: `A${id}`,
  price: 9,
  cost: 5,
  discount: 0,
  stock,
  attributes: { serial_imei },
});

/** A phone, one that was sold, one that somebody has entered three times, and four chargers. */
const STOCK = [phone(1, 1, "S1"), phone(2, 0, "S2"), phone(3, 3, "S3"), phone(4, 4)];
/**
 * Whatever is passed in replaces a whole stored list, since it is spread last: a test that gives
 * pos_variants starts without the rows of STOCK.
 */
const openShop = (stored: StoredForTest = {}) =>
  openRealShop({
    pos_products: [{ id: 1001, name: "Galaxy", category: "Phones", status: "Active", attributes: {} }],
    pos_variants: STOCK,
    pos_suppliers: [{ id: 7, name: "Hafeez Centre" }],
    ...stored,
  });
type Shop = Awaited<ReturnType<typeof openShop>>;
const stocks = (shop: Shop) => (shop.value("pos_variants") as Variant[]).map(({ stock }) => stock);

/**
 * The productId of a line holds the id of a variant: 1 is the row A1, whose product is 1001. The
 * extra fields are spread last, so a second purchase can bring an id of its own.
 */
const bought = (productId: number, qty: number, more: Partial<Purchase> = {}) => {
  const items = [{ productId, name: "Galaxy", sku: `A${productId}`, qty, cost: 5 }];
  const purchase = { id: "p-1", supplierId: 7, supplier: "Hafeez Centre", invoice: "1", supplierInvoice: "", items };
  const paid = { date: "2026-03-10", paymentMode: "Cash", status: "Received", totalCost: 0 } as const;
  return performEvent(savePurchase, { purchase: { ...purchase, ...paid, ...more } });
};
/**
 * The delta is added to what the row holds, even where that isn't the expected 0: -1 on row 3
 * takes it from 3 to 2.
 */
const adjusted = (productId: number, delta: number) => {
  const adjustments = [{ productId, expectedStock: 0, delta, reason: "Counted" }];
  return performEvent(changeStock, { id: `${productId}:${delta}`, adjustments, user: "Ali" });
};
const broughtBack = (variantId: number, qty: number) => {
  const lines = [{ variantId, qty, name: "Galaxy" }];
  return performEvent(returnWithoutReceipt, { id: `RTN-${variantId}`, lines, reason: "Other", user: "Ali" });
};
/**
 * An order put straight into storage, so no stock goes down for it. Its cartId is the key under
 * which withBill says how many units come back.
 */
const sold = (id: string, productId: number) => ({
  id,
  items: [{ cartId: "1", productId, name: "Galaxy", sku: `A${productId}`, quantity: 1, price: 9 }],
  ...{ subtotal: 9, discount: 0, tax: 0, total: 9, paymentMethod: "Cash", cashier: "Ali", status: "completed" },
  time: new Date().toISOString(),
});
const withBill = (orderId: string) => {
  const quantities = { 1: 1 };
  return performEvent(returnSoldGoods, { id: `RTN-${orderId}`, orderId, quantities, reason: "Other", user: "Ali" });
};
/**
 * Both records are read from the shop at the time of the call, so the row goes along with its
 * present stock. The price of 10 makes it a real edit even where the number stays the same.
 */
const edited = (shop: Shop, id: number, serial_imei: string) => {
  const product = (shop.value("pos_products") as ProductHeader[])[0] as ProductHeader;
  const before = (shop.value("pos_variants") as Variant[]).find((variant) => variant.id === id) as Variant;
  const fields = { ...before, price: 10, attributes: { serial_imei } };
  const edit = { formId: `f-${id}`, product, variantOnly: false, before: product, header: product };
  const changes = { saved: [{ id, before, fields }], added: [], removedIds: [], userName: "Ali" };
  return performEvent(saveProduct, { ...edit, ...changes } as unknown as ProductEdit);
};

// Rows 1 and 2 may hold one unit, so 1 + 1 and 0 + 6 are too many. Row 3 may keep its three but
// not reach 4. Row 4 had no number, so with S9 its stock of 4 is measured against 1.
test.each<[string, (shop: Shop) => Promise<unknown>]>([
  ["S/N S1", () => bought(1, 1)],
  ["S/N S2", () => bought(2, 6)],
  ["S/N S3", () => bought(3, 1)],
  ["S/N S1", () => adjusted(1, 1)],
  ["S/N S3", () => adjusted(3, 1)],
  ["S/N S2", () => broughtBack(2, 6)],
  ["S/N S9", (shop) => edited(shop, 4, "S9")],
])("%s is one unit, case %#", async (name, act) => {
  const shop = await openShop();
  await expect(act(shop)).rejects.toThrow(name + REFUSED);
  expect(stocks(shop)).toEqual([1, 0, 3, 4]);
});

test("a phone is in stock under one model, and can be entered anew once it was sold", async () => {
  // Within this test "sold" is an IMEI and hides the function of that name.
  const [inStock, sold, other] = ["356938035643809", "356938035643817", "356938035643825"] as const;
  const shop = await openShop({ pos_variants: [phone(1, 1, inStock), phone(2, 0, sold), phone(4, 1, other)] });
  const entered = (...units: [imei: string, stock: number][]) => {
    const header = { name: "Galaxy A16", category: "Phones", status: "Active", attributes: {} };
    const added = units.map(([imei, stock], place) => {
      // The place is part of the sku, so two units entered with the same IMEI differ in their
      // codes and only the number can be what is refused.
      const fields = { ...phone(9, 0, imei), price: 9 + place, sku: `N${imei}${place}`, barcode: "" };
      return { shopId: imei, stock, fields };
    });
    const edit = { formId: String(units), variantOnly: false, before: header, header, saved: [], added };
    return performEvent(saveProduct, { ...edit, removedIds: [], userName: "Ali" } as unknown as ProductEdit);
  };
  const refusal = (model: string, imei: string) => `IMEI ${imei} is in stock already, as "${model}".`;
  await expect(entered([inStock, 1])).rejects.toThrow(refusal("Galaxy", inStock));
  await expect(edited(shop, 4, inStock)).rejects.toThrow(refusal("Galaxy", inStock));
  // The stored row with this number has no stock, so the clash is between the two new rows, and
  // the message names the model being entered.
  await expect(entered([sold, 1], [sold, 1])).rejects.toThrow(refusal("Galaxy A16", sold));
  // To be received with a purchase.
  await entered([sold, 1], [inStock, 0]);
  // Row 4 keeps its own number here: a phone in stock must not be refused on account of itself.
  await edited(shop, 4, other);
  // The last two are the new rows: the sold phone is in stock again, and the second row of the
  // first phone waits at 0.
  expect(stocks(shop)).toEqual([1, 0, 1, 1, 0]);
});

test("a phone comes back once, with its bill or without", async () => {
  const shop = await openShop({ pos_completed_orders: [sold("INV-1", 1), sold("INV-2", 2), sold("INV-3", 3)] });
  await expect(broughtBack(1, 1)).rejects.toThrow("S/N S1 is in stock, so it can't come back.");
  await broughtBack(2, 1);
  await expect(withBill("INV-2")).rejects.toThrow("S/N S2 is in stock, so it can't come back.");
  // Row 3 stands for three, and refuseUnitInStock returns early for a stock above 1, so this
  // return and the one with the bill both go through.
  await broughtBack(3, 1);
  // Nobody has given the first one back: somebody has counted it wrongly, or its row stands for several.
  for (const bill of ["INV-3", "INV-1"]) await withBill(bill);
  // Row 1 goes from 1 to 2, row 2 from 0 to 1, and row 3 from 3 to 5 by its two returns.
  expect(stocks(shop)).toEqual([2, 1, 5, 4]);
});

// The bill names the deleted row 1, yet the unit must end up in row 2, which has the same number.
// It counts once: added to a stock of 0, not added again to a stock of 1, and refused after a
// return without the bill.
test.each([
  ["comes back into its new row", 0, false],
  ["was entered as it came back", 1, false],
  ["was paid for without its bill", 0, true],
])("a phone whose row was deleted and that %s is one", async (_what, entered, isPaid) => {
  const rows = [{ ...phone(1, 0, "S1"), deletedAt: "2026-03-10" }, phone(2, entered, "S1")];
  const shop = await openShop({ pos_variants: rows, pos_completed_orders: [sold("INV-1", 1)] });
  if (isPaid) await broughtBack(2, 1);
  const back = withBill("INV-1");
  await (isPaid ? expect(back).rejects.toThrow("S/N S1 is in stock, so it can't come back.") : back);
  expect(stocks(shop)).toEqual([0, 1]);
});

test("a sold phone can be bought again, and a row that has more can be edited, counted and returned", async () => {
  const shop = await openShop();
  await bought(2, 1);
  await bought(4, 6, { id: "p-2" });
  await adjusted(3, -1);
  // The stock is 2 by now. As the row had a number before, oneUnitProblem lets it keep those two
  // under the corrected one.
  await edited(shop, 3, "S3-typed-right");
  await broughtBack(3, 1);
  expect(stocks(shop)).toEqual([1, 1, 3, 10]);
});
