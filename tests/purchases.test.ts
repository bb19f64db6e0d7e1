import { expect, test } from "vitest";
import type { Variant } from "../shared/records/product";
import type { Purchase } from "../shared/records/purchase";
import { scan } from "./helper/scanner";
import { stored } from "./helper/screens";
import { openShop } from "./helper/shop";

const LINES = 60;
const codeOf = (id: number) => String(89_610_000 + id * 37);
const GOODS = Array.from({ length: LINES }, (_, place) => place + 1);

const entries = {
  pos_products: GOODS.map((id) => ({ id: 1000 + id, name: `Soap ${id}`, status: "Active", attributes: {} })),
  pos_variants: GOODS.map((id) => ({
    id,
    productId: 1000 + id,
    sku: codeOf(id),
    barcode: codeOf(id),
    price: 150,
    cost: 99.5,
    stock: 5,
    status: "Active",
  })),
  pos_suppliers: [{ id: 7, name: "Madina Traders", phone: "", status: "Active" }],
};

test("a delivery of 60 lines is entered with scanner and keyboard, and is one purchase", async () => {
  const { page, origin } = await openShop({ as: "admin", entries });
  await page.goto(`${origin}/purchases/new`);
  await page.getByRole("button", { name: "Remind me at next sign-in" }).click();
  await page.getByRole("combobox", { name: "Supplier" }).focus();
  let presses = 0;
  const press = async (text: string) => {
    presses += text.length;
    // As quick as a practised hand, and slower than a scanner.
    await page.keyboard.type(text, { delay: 60 });
  };

  await press("mad");
  await page.keyboard.press("Enter");
  for (const id of GOODS) {
    await scan(page, codeOf(id));
    await press(String(20 + id));
  }
  // Half typed, it stays as it is while another page is looked at, and isn't thrown away unasked.
  await page.getByRole("button", { name: "Products", exact: true }).click({ modifiers: ["Control"] });
  await page.getByRole("tab", { name: "New Purchase" }).click();
  await page.keyboard.press("Escape");
  await page.getByRole("button", { name: "Cancel and stay on this page" }).click();
  await page.keyboard.press("F12");
  await page.keyboard.press("F12");
  await page.getByRole("table", { name: "Purchases" }).waitFor();

  const pieces = GOODS.reduce((sum, id) => sum + 20 + id, 0);
  const purchases = await stored<Purchase[]>(page, "pos_purchases");
  expect(purchases).toMatchObject([{ supplierId: 7, invoice: "1", totalCost: pieces * 99.5 }]);
  expect(purchases[0]?.items.map(({ productId, qty }) => [productId, qty])).toEqual(GOODS.map((id) => [id, 20 + id]));
  expect(await stored(page, "pos_cash_txns")).toMatchObject([{ amount: pieces * 99.5, direction: "out" }]);
  // Two keys a line, beside the scans: at one a second that is two minutes.
  expect(presses).toBeLessThan(2.1 * LINES);
});

const [BLACK, REDMI, BLUE, CHARGER] = ["8806095360010", "6941812700020", "8806095360027", "6901443000015"];
/** One of a model; the first digits are those of its type. */
const imei = (type: 1 | 2, unit: number) => `3512345${type}00000${String(unit).padStart(2, "0")}`;
const phoneRow = { price: 52_000, cost: 45_000, discount: 0, lowStockLimit: 0, stock: 0, status: "Active" };

const PHONE_SHOP = {
  biz_type: "electronics",
  pos_products: ["Galaxy A15", "Redmi 13", "Charger 25 W"].map((name, place) => ({
    ...{ id: 1001 + place, name, status: "Active", attributes: {} },
  })),
  pos_variants: [
    // Sold long ago, and the only one that has the barcode of the boxes.
    {
      ...{ ...phoneRow, id: 1, productId: 1001, sku: imei(1, 1), barcode: BLACK },
      attributes: { color: "Black", serial_imei: imei(1, 1) },
    },
    { ...phoneRow, id: 4, productId: 1001, sku: "1004", barcode: "1004", attributes: { color: "Blue" } },
    { ...phoneRow, id: 2, productId: 1002, sku: REDMI, barcode: REDMI, stock: 3 },
    { ...phoneRow, id: 3, productId: 1003, sku: CHARGER, barcode: CHARGER, price: 900, cost: 500 },
  ],
  pos_suppliers: [{ id: 7, name: "Hall Road Mobiles", phone: "", status: "Active" }],
};

test("each phone of a delivery comes to its model, whichever code of its box the scanner sees first", async () => {
  const { page, origin } = await openShop({ as: "admin", entries: PHONE_SHOP });
  await page.goto(`${origin}/purchases/new`);
  await page.getByRole("button", { name: "Remind me at next sign-in" }).click();
  // The cursor stands in the supplier's field, and nobody has moved it.
  await page.getByRole("combobox", { name: "Supplier" }).focus();
  const boxes = [
    [imei(1, 2), BLACK],
    [CHARGER],
    [BLACK, imei(1, 3)],
    [imei(2, 4), REDMI],
    // A colour whose barcode nobody has entered, of the same type.
    [BLUE, imei(1, 5)],
    [REDMI, imei(2, 6)],
    [CHARGER],
    [BLUE, imei(1, 7)],
    // This one comes back from a customer.
    [imei(1, 1)],
  ];
  for (const code of boxes.flat()) await scan(page, code);
  const rows = page.getByRole("table", { name: "Items" });
  const numbers = rows.getByLabel("IMEI / serial numbers");
  const read = async () => Promise.all((await numbers.all()).map(async (field) => (await field.inputValue()).trim()));
  const blue = `${imei(1, 5)} ${imei(1, 7)}`;
  await expect.poll(read).toEqual([`${imei(1, 2)} ${imei(1, 3)}`, `${imei(2, 4)} ${imei(2, 6)}`, blue]);

  await page.getByRole("combobox", { name: "Supplier" }).click();
  await page.keyboard.type("hall", { delay: 60 });
  await page.keyboard.press("Enter");
  await page.keyboard.press("F12");
  // The cursor goes to the colour that nobody has found by its barcode.
  await page.getByText(`${BLUE}: choose it from the list`).waitFor();
  await page.keyboard.type("blue", { delay: 60 });
  await page.keyboard.press("Enter");
  await expect.poll(read).toContain(blue);
  await page.keyboard.press("F12");
  await page.getByRole("table", { name: "Purchases" }).waitFor();
  const variants = await stored<Variant[]>(page, "pos_variants");
  const inStock = variants.flatMap(({ productId, stock, attributes }) =>
    stock > 0 ? `${productId} ${attributes?.color ?? ""} ${attributes?.serial_imei ?? stock}` : [],
  );
  expect(inStock.toSorted()).toEqual([
    `1001 Black ${imei(1, 1)}`,
    `1001 Black ${imei(1, 2)}`,
    `1001 Black ${imei(1, 3)}`,
    `1001 Blue ${imei(1, 5)}`,
    `1001 Blue ${imei(1, 7)}`,
    "1002  3",
    `1002  ${imei(2, 4)}`,
    `1002  ${imei(2, 6)}`,
    "1003  2",
  ]);
});
