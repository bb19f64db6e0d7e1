import { expect, test } from "vitest";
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
