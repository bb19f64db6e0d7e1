/*
 * Enters a delivery with scanner and keyboard and checks that the goods go into batches of their
 * own, leaving the old ones untouched. The same steps run on a single PC, whose records are
 * written in advance, and at a counter, whose owner adds the goods, the supplier and the cashier's
 * rights first. Both shops start with the same two batches of 7, so receive can expect one and the
 * same result.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { testPort } from "../host/shopServer/testPort";
import type { Variant } from "../shared/records/product";
import { scan } from "./helper/scanner";
import { open, press, stored } from "./helper/screens";
import { addProduct, allowCashiers, ask, openCounter, openServer } from "./helper/sharedShop";
import { openShop } from "./helper/shop";

const PANADOL = "8961014001230";
const MILK = "8961014001247";
const GOODS = [
  { name: "Panadol", barcode: PANADOL, price: 35, attributes: { batch_no: "AG1", expiry_date: "2040-01-31" } },
  { name: "Milk", barcode: MILK, price: 155, attributes: { batch_no: "M1", expiry_date: "2025-02-28" } },
];
const STOCK = 7;

const onSinglePc = {
  biz_type: "pharmacy",
  pos_products: GOODS.map(({ name }, place) => ({ id: 1001 + place, name, status: "Active", attributes: {} })),
  pos_variants: GOODS.map(({ name: _name, barcode, ...pack }, place) => ({
    ...{ id: 1 + place, productId: 1001 + place, sku: barcode, barcode, cost: 30, discount: 0, lowStockLimit: 0 },
    ...{ ...pack, stock: STOCK, status: "Active" },
  })),
  pos_suppliers: [{ id: 7, name: "Madina Traders", phone: "", status: "Active" }],
};

/** Two new batches of a medicine, scanned, and milk, whose only batch has expired: scanned, and typed by name. */
async function receive(page: Page): Promise<void> {
  // Enter follows each text. An empty text types nothing, so the field keeps what it has and the
  // cursor moves on.
  const type = async (...fields: string[]) => {
    for (const text of fields) {
      await page.keyboard.type(text, { delay: 60 });
      await page.keyboard.press("Enter");
    }
  };
  await open(page, "Purchases");
  await press(page, "New Purchase");
  // Three letters are enough to pick the supplier, which both tests must have created before this.
  await page.getByRole("combobox", { name: "Supplier" }).fill("mad");
  await page.keyboard.press("Enter");
  await scan(page, PANADOL);
  await type("10", "", "AG2", "31/12/2041");
  await scan(page, PANADOL);
  await type("5", "", "AG3", "31/12/2041");
  await scan(page, MILK);
  await type("24", "", "M2", "30/11/2040");
  // By now the number alone says which batch it is.
  await type("mil", "6", "", "M2", "");
  await page.keyboard.press("F12");
  await page.getByRole("table", { name: "Purchases" }).waitFor();

  const batches = async () =>
    (await stored<Variant[]>(page, "pos_variants")).map(({ attributes, price, stock }) => [
      ...[attributes?.batch_no, price, stock],
    ]);
  // AG1 and M1 keep their 7, and the new batches take over the prices 35 and 155, which were never
  // typed.
  await expect.poll(batches).toEqual([
    ["AG1", 35, STOCK],
    ["M1", 155, STOCK],
    ["AG2", 35, 10],
    ["AG3", 35, 5],
    ["M2", 155, 30],
  ]);
}

test("what is delivered comes into stock in its own batch", async () => {
  const { page } = await openShop({ as: "admin", entries: onSinglePc });
  await press(page, /^Remind me/);
  await receive(page);
});

test("so it does at a counter, where a cashier enters it", async () => {
  const url = `https://127.0.0.1:${testPort()}`;
  const [serverPc, { page: till }] = await Promise.all([
    openShop({ as: "admin", entries: { biz_type: "pharmacy" } }),
    openShop({ isNew: true, entries: { biz_type: "pharmacy" } }),
  ]);
  const owner = serverPc.page;
  await openServer(serverPc, url);
  // Added one after another, because the expected list has AG1 before M1.
  for (const { name, ...product } of GOODS) await addProduct(owner, name, { ...product, stock: STOCK });
  const profile = { name: "Madina Traders", phone: "", status: "Active" };
  const action = { kind: "profile", localId: null, expectedRevision: null, profile };
  await ask(owner, "purchase", { op: "supplier", action });
  // The cashier gets this one page and the right to create on it, so the delivery has to succeed
  // without any wider right.
  await allowCashiers(owner, { pages: ["Purchases"], rights: [], actions: ["Purchases:create"] });
  await openCounter(till, "Counter 1", url, owner);
  await receive(till);
});
