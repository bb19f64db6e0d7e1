/*
 * Types whole deliveries into the purchase form by keyboard and scanner, and checks which goods
 * the stock, the cost and the debt to the supplier end up with. Each test fills a shop through
 * shopWith, brings the cursor to the first row with beginPurchase, and types rows in the short
 * notation of type. Once the list of purchases appears, the purchase is saved and books reads the
 * stored records. Questions that the form asks on the way are part of each story and must be
 * answered in the order in which they come.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import type { LedgerEntry } from "../shared/records/ledger";
import type { ProductHeader, Variant } from "../shared/records/product";
import { scan } from "./helper/scanner";
import { stored } from "./helper/screens";
import { openShop } from "./helper/shop";

interface Goods {
  name: string;
  cost: number;
  attributes?: Record<string, string>;
}

/**
 * Product and variant are tied together by their place: the second of the goods is product 1002
 * with variant 2. The pack, which is cost and attributes, is spread last. All goods begin with a
 * stock of 5, on which the expected numbers build.
 */
const shopWith = (goods: readonly Goods[]) => ({
  pos_products: goods.map(({ name }, place) => ({ id: 1001 + place, name, status: "Active", attributes: {} })),
  pos_variants: goods.map(({ name: _, ...pack }, place) => ({
    ...{ id: 1 + place, productId: 1001 + place, sku: `G-${place}`, barcode: "", discount: 0, lowStockLimit: 0 },
    ...{ price: 500, stock: 5, status: "Active", ...pack },
  })),
  pos_suppliers: [{ id: 7, name: "Madina Traders", phone: "", status: "Active" }],
});

/** Types as a hand does, and the keys in brackets as keys: "soap[Tab]12". */
async function type(page: Page, text: string): Promise<void> {
  // The group in the pattern makes split keep the keys: "soap[Tab]12" gives "soap", "[Tab]" and
  // "12". Between two keys in a row lies an empty part, which types nothing. A plus outside
  // brackets, as in "10+1", stays text.
  for (const part of text.split(/(\[[\w+]+\])/)) {
    const [, key] = /^\[([\w+]+)\]$/.exec(part) ?? [];
    if (key) await page.keyboard.press(key);
    else await page.keyboard.type(part, { delay: 60 });
  }
}

/** Begins a purchase on credit; the cursor stands in its first row. */
async function beginPurchase(page: Page, origin: string): Promise<void> {
  await page.goto(`${origin}/purchases/new`);
  await page.getByRole("button", { name: /^Remind me/ }).click();
  await page.getByRole("combobox", { name: "Supplier" }).focus();
  // "mad" and Enter choose the supplier, three tabs lead on to the way of paying, where "c" takes
  // credit, and F1 goes to the rows.
  await type(page, "mad[Enter][Tab][Tab][Tab]c[F1]");
}

/** What the shop has of each article, at what cost, and what it owes. */
async function books(page: Page) {
  const [products, variants, ledger] = await Promise.all([
    stored<ProductHeader[]>(page, "pos_products"),
    stored<Variant[]>(page, "pos_variants"),
    stored<LedgerEntry[]>(page, "pos_ledger_txns"),
  ]);
  const nameOf = (id: number) => products.find((product) => product.id === id)?.name;
  // Attributes that are missing or empty are dropped, so goods without a batch give name, stock
  // and cost, and those with one give five values. The debt is credit less debit, because a
  // purchase on credit is booked as credit to the supplier.
  return {
    goods: variants.map(({ productId, stock, cost, attributes }) =>
      [nameOf(productId), attributes?.batch_no, attributes?.expiry_date, stock, cost].filter(
        (each) => each !== undefined && each !== "",
      ),
    ),
    owed: ledger.reduce((sum, { credit, debit }) => sum + credit - debit, 0),
  };
}

test("a delivery typed with two words of each name comes into its own goods, a new one and one that several fit too", async () => {
  const { page, origin } = await openShop({
    as: "admin",
    entries: shopWith([
      { name: "MAGGI 2 MIN MASALA", cost: 40 },
      { name: "Lux Soap Rose", cost: 90 },
      { name: "Lux Soap White", cost: 90 },
    ]),
  });
  await beginPurchase(page, origin);
  await type(page, "maggi masala[Tab]24[Tab]42[Tab]");
  // These words fit both soaps, so the form may not pick one by itself. It has to ask when the
  // purchase is to be saved.
  await type(page, "soap lux[Tab]12[Tab]95[Tab]");
  await type(page, "Rooh Afza[Tab]6[Tab]300");
  await page.keyboard.press("F12");
  await page.getByText("soap lux: choose it from the list").waitFor();
  // The arrow goes down to the second soap, the white one, which is why that one has 17 pieces
  // below. F12 then stops at the next open row.
  await type(page, "[ArrowDown][Enter][F12]");
  await page.getByText("Rooh Afza: choose it from the list or, if it isn't there").waitFor();

  // From this question Tab and Enter lead to the form for a new product, with the purchase kept in
  // its own tab.
  await type(page, "[Tab][Enter]");
  await page.getByText("The purchase brings the stock of these goods").waitFor();
  await type(page, "Rooh Afza[Tab][Tab][Tab]bev[Enter]");
  // Who looks into the purchase again is asked for no stock afterwards either.
  await page.getByRole("tab", { name: "New Purchase" }).click();
  await page.getByRole("tab", { name: "Add Product" }).click();
  await page.getByText("The purchase brings the stock of these goods").waitFor();
  await page.getByLabel("Selling price, row 1").focus();
  await type(page, "360");
  await page.keyboard.press("F12");
  await page.getByText("Its stock comes with the purchase.").waitFor();
  await page.getByRole("tab", { name: "New Purchase" }).click();
  await page.keyboard.press("F12");
  await page.getByRole("table", { name: "Purchases" }).waitFor();
  // The cost becomes that of the latest delivery, not an average: all 29 packs of noodles now
  // stand at 42. The debt is 1,008 + 1,140 + 1,800 = 3,948.
  expect(await books(page)).toEqual({
    goods: [
      ["MAGGI 2 MIN MASALA", 5 + 24, 42],
      ["Lux Soap Rose", 5, 90],
      ["Lux Soap White", 5 + 12, 95],
      ["Rooh Afza", 6, 300],
    ],
    owed: 24 * 42 + 12 * 95 + 6 * 300,
  });
});

test("a pharmacy's delivery with free packs comes into a new batch and an old one, at what each piece has cost", async () => {
  const { page, origin } = await openShop({
    as: "admin",
    entries: {
      biz_type: "pharmacy",
      ...shopWith([
        { name: "Panadol Extra", cost: 30, attributes: { batch_no: "AG1", expiry_date: "2040-01-31" } },
        { name: "Brufen", cost: 20, attributes: { batch_no: "B1", expiry_date: "2040-02-29" } },
        // From a list without batches.
        { name: "Flagyl", cost: 10 },
      ]),
    },
  });
  await beginPurchase(page, origin);
  // 10+1 means ten paid packs and a free one. The price is typed wrongly first, and Shift+Tab goes
  // back to replace 41.76 by 41.67.
  await type(page, "extra panadol[Tab]10+1[Tab]41.76[Tab][Shift+Tab]41.67[Tab]AG2[Tab]");
  await type(page, "30/11/2041[Tab]");
  // Enter leads through the fields as Tab does. An expiry of month and year alone counts to the
  // month's last day, here 2041-06-30.
  await type(page, "flag[Tab]3[Tab]12[Enter]F7[Enter]06/2041[Enter]");
  // No batch is typed here, so F12 asks about it. The second F12 lets the row stand, and the 20
  // pieces join the old batch B1.
  await type(page, "bruf[Enter]20[Enter]25");
  await page.keyboard.press("F12");
  await page.getByText("Is it a new batch?").waitFor();
  await page.keyboard.press("F12");
  await page.getByRole("table", { name: "Purchases" }).waitFor();
  // Ten packs at 41.67 make 416.70, which spread over 11 pieces is 37.88 each. The Flagyl without
  // a batch keeps its 5 pieces at the old cost, and F7 stands beside it.
  expect(await books(page)).toEqual({
    goods: [
      ["Panadol Extra", "AG1", "2040-01-31", 5, 30],
      ["Brufen", "B1", "2040-02-29", 5 + 20, 25],
      ["Flagyl", 5, 10],
      ["Panadol Extra", "AG2", "2041-11-30", 11, 37.88],
      ["Flagyl", "F7", "2041-06-30", 3, 12],
    ],
    owed: 416.7 + 36 + 500,
  });
});

test("phones come in as the model that was typed to its end, and once, whichever row their numbers are scanned below", async () => {
  const { page, origin } = await openShop({
    as: "admin",
    entries: {
      biz_type: "electronics",
      ...shopWith([
        { name: "Redmi 13", cost: 280, attributes: { serial_imei: "356938035643809" } },
        { name: "Redmi 13C", cost: 250, attributes: { serial_imei: "356938045643807" } },
        // It came by quantity so far.
        { name: "Galaxy A15", cost: 350 },
      ]),
    },
  });
  await beginPurchase(page, origin);
  // The name of another model is the beginning of this one, so it must count to its last letter.
  // No cost is typed: the 250 comes from the phone already in the shop.
  await type(page, "Redmi 13C[Enter]");
  await scan(page, "356938045643815");
  await type(page, "[Tab][Tab][Tab]Galaxy A15[Tab]4[Tab]350[Tab]");
  // Nobody looks at the question before the third one.
  for (const imei of ["356938055643805", "356938055643813", "356938055643821"]) await scan(page, imei);
  await page.getByText("Which phone is it?").waitFor();
  await type(page, "gala[Enter]");
  await page.getByText("is it really the phone of 356938055643805?").waitFor();
  // The fourth number completes the quantity of 4 typed above. It is scanned while the last
  // question still stands, and must be neither lost nor counted twice.
  await scan(page, "356938055643839");
  await page.keyboard.press("F12");
  await page.getByRole("table", { name: "Purchases" }).waitFor();
  // Each scanned number becomes an article of its own with a stock of 1, while the five Galaxy
  // phones kept by quantity stay untouched.
  expect(await books(page)).toEqual({
    goods: [
      ["Redmi 13", 5, 280],
      ["Redmi 13C", 5, 250],
      ["Galaxy A15", 5, 350],
      ["Redmi 13C", 1, 250],
      ...Array.from({ length: 4 }, () => ["Galaxy A15", 1, 350]),
    ],
    owed: 250 + 4 * 350,
  });
});
