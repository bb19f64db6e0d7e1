import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import type { ProductHeader, Variant } from "../shared/records/product";
import type { StockMove } from "../shared/records/stock";
import { stored } from "./helper/screens";
import { openShop } from "./helper/shop";

/** Before the medicine expires. */
const NOW = "2026-03-14T10:30:00+05:00";
const SIZES = ["S", "M", "L", "XL", "XXL"];
const COLORS = ["Black", "White", "Navy", "Red"];
const SERIALS = Array.from({ length: 20 }, (_, place) => String(356938035643800 + place));

interface Entered {
  biz_type: string;
  name: string;
  /** From the product's name on, as the keys that are pressed; texts are typed. */
  details: string;
  /** From the first field of the first variant on. */
  rows: string;
  /** What is on the clipboard, pasted where the keys say so. */
  pasted?: string;
  variants: Partial<Variant>[];
}

/** The first row brings the price. Each copy needs its own colour only, and the first of a size that too. */
const shirtRows = SIZES.flatMap((size, group) =>
  COLORS.map((color, place) => {
    if (place > 0) return group === 0 && place === 1 ? `<Tab>${color}` : color;
    return group === 0 ? `${size}<Tab>${color}<Tab><Tab>900<Tab>1500` : `<Shift+Tab>${size}<Tab>${color}`;
  }),
);

const PRODUCTS: Entered[] = [
  {
    biz_type: "garments",
    name: "Polo Shirt",
    details: "<Tab><Tab><Tab>Shirts",
    // Then to the opening stock, up its column, and down again with a figure for each row.
    rows: [
      shirtRows.join("<Control+Enter>"),
      "<Tab>".repeat(5),
      "<ArrowUp>".repeat(shirtRows.length - 1),
      "10<Enter>".repeat(shirtRows.length),
    ].join(""),
    variants: SIZES.flatMap((size) =>
      COLORS.map((color) => ({ attributes: { size, color }, price: 1500, cost: 900, stock: 10 })),
    ),
  },
  {
    biz_type: "pharmacy",
    name: "Panadol 500mg",
    details: "<Tab><Tab><Tab>Tablet",
    rows: [
      "B1<Tab>310727<Tab><Tab>28<Tab>35.5<Tab><Tab>100",
      "B2<Tab>310827<Tab><Tab><Tab><Tab><Tab>50",
      "B3<Tab>300927<Tab><Tab><Tab><Tab><Tab>20",
    ].join("<Control+Enter>"),
    variants: [
      { attributes: { batch_no: "B1", expiry_date: "2027-07-31" }, price: 35.5, cost: 28, stock: 100 },
      { attributes: { batch_no: "B2", expiry_date: "2027-08-31" }, price: 35.5, cost: 28, stock: 50 },
      { attributes: { batch_no: "B3", expiry_date: "2027-09-30" }, price: 35.5, cost: 28, stock: 20 },
    ],
  },
  {
    biz_type: "electronics",
    name: "Galaxy A15",
    details: "<Tab><Tab><Tab>Mobile",
    // Pasted, they are saved without a press on their button. The first takes the row that lends the others its price.
    rows: "6/128 Blue<Tab><Tab>12<Tab><Tab>38000<Tab>42500",
    pasted: SERIALS.join("\n"),
    variants: SERIALS.map((serial_imei) => ({
      attributes: { spec: "6/128 Blue", serial_imei, warranty_months: "12" },
      price: 42500,
      cost: 38000,
      stock: 1,
    })),
  },
  {
    biz_type: "grocery",
    name: "Super Basmati Rice",
    details: "<Tab><Tab><Tab>Rice<Tab><Tab>Kg<Tab><Space>",
    rows: "<Tab><Tab><Tab>300<Tab>340<Tab><Tab>62.5",
    variants: [{ price: 340, cost: 300, stock: 62.5 }],
  },
];

test.concurrent.each(PRODUCTS)("$name is entered from the keyboard", async (product) => {
  const { page, origin } = await openShop({ as: "admin", now: NOW, entries: { biz_type: product.biz_type } });
  await page.goto(`${origin}/products/add`);
  await page.getByRole("button", { name: "Remind me at next sign-in" }).click();
  await page.getByLabel("Product Name").focus();
  await press(page, product.name + product.details);
  while (!(await isAtVariants(page))) await page.keyboard.press("Tab");
  await press(page, product.rows);
  if (product.pasted) {
    await page.getByRole("button", { name: "Add IMEIs / serials" }).press("Enter");
    await page.keyboard.insertText(product.pasted);
  }
  await page.keyboard.press("F12");
  await page.getByText("Product added").waitFor();

  const [header] = await stored<ProductHeader[]>(page, "pos_products");
  expect(header).toMatchObject({ name: product.name, status: "Active" });
  const variants = await stored<Variant[]>(page, "pos_variants");
  expect(variants).toMatchObject(product.variants);
  const moves = await stored<StockMove[]>(page, "pos_stock_moves");
  const explained = variants.map(({ id }) => moves.find((move) => move.productId === id)?.qty);
  expect(explained).toEqual(product.variants.map(({ stock }) => stock));

  // Each has a code of its own, by which a scan finds it.
  expect(new Set(variants.map(({ barcode }) => barcode)).size).toBe(product.variants.length);
  await page.keyboard.press("F1");
  await press(page, `${variants.at(-1)?.barcode}<Enter>`);
  await page.getByText("1–1 of 1").waitFor();
});

test("a sale begins and ends for all sizes from the keyboard, and one of them has a price of its own", async () => {
  const sizes = ["S", "M", "L", "XL"].map((size, place) => {
    const code = `P-${size}`;
    const figures = { price: 2190, cost: 900, discount: 0, stock: 5, lowStockLimit: 2 };
    return {
      id: place + 1,
      productId: 1001,
      sku: code,
      barcode: code,
      ...figures,
      attributes: { size, color: "Black" },
    };
  });
  const polo = {
    id: 1001,
    name: "Polo",
    category: "Shirts",
    status: "Active",
    image: "",
    attributes: { unit: "Piece" },
  };
  const { page, origin } = await openShop({
    as: "manager",
    entries: { biz_type: "garments", pos_products: [polo], pos_variants: sizes },
  });
  const goTo = async (label: string) => {
    const field = page.getByLabel(label, { exact: true });
    while (!(await field.evaluate((each) => each === document.activeElement))) await page.keyboard.press("Tab");
  };
  /** What is typed into which fields before F12, and what each size costs then. */
  const change = async (...typed: [label: string, keys: string][]) => {
    await page.goto(`${origin}/products/edit/1001`);
    await page.getByLabel("Product Name").focus();
    for (const [label, keys] of typed) {
      await goTo(label);
      await press(page, keys);
    }
    await page.keyboard.press("F12");
    await page.getByText("Product updated").waitFor();
    return (await stored<Variant[]>(page, "pos_variants")).map(({ price, discount }) => price - discount);
  };
  const [all, discounted] = ["Price for all variants", "Discount for all variants"];
  expect(await change([all, "1890"], ["Selling price, row 4", "1990"])).toEqual([1890, 1890, 1890, 1990]);
  expect(await change([all, "1<Backspace>"], [discounted, "100"])).toEqual([1790, 1790, 1790, 1890]);
  expect(await change([all, "2190<Enter>"], [discounted, "0"])).toEqual([2190, 2190, 2190, 2190]);
});

/**
 * Presses the keys in angle brackets and enters what stands between them. Only a list needs each letter: a field takes
 * its text at once, or hundreds of keys would wait for a busy machine.
 */
async function press(page: Page, keys: string): Promise<void> {
  for (const [, key, text = ""] of keys.matchAll(/<([^>]+)>|([^<]+)/g)) {
    if (key) await page.keyboard.press(key);
    else if (await isAtList(page)) await page.keyboard.type(text);
    else await page.keyboard.insertText(text);
  }
}

const isAtList = (page: Page) => page.evaluate(() => document.activeElement instanceof HTMLSelectElement);

const isAtVariants = (page: Page) => page.evaluate(() => document.activeElement?.closest("table") != null);
