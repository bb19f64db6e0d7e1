/*
 * Follows two products through sales, a return and a stock count in a shop that keeps goods in two
 * places. The rice checks what the godown slip says before and after the return, the sugar how the
 * place is chosen at the till and how a sale changes a count begun the day before. All steps share
 * one page and one stock, so every later number rests on the earlier sales.
 */
import { expect, test } from "vitest";
import { stored } from "./helper/screens";
import { openShop } from "./helper/shop";

/**
 * The stock includes what lies in the godown. Of 40 sugar bags 15 are there, which leaves 25 in
 * the shop; of the rice, all 20 are in the godown.
 */
const GOODS = [
  { id: 1, name: "Sugar Bag", code: "8961000000017", stock: 40, godownStock: 15, price: 7_000 },
  { id: 2, name: "Rice Bag", code: "8961000000024", stock: 20, godownStock: 20, price: 9_000 },
];

/**
 * Products get the ids 101 and 102, and each variant points to its product by that number. With
 * the tax off no price is changed by it.
 */
const entries = {
  godown_settings: { enabled: true, name: "Godown" },
  pos_tax_enabled: false,
  pos_products: GOODS.map(({ id, name }) => ({ id: 100 + id, name, status: "Active", attributes: {} })),
  pos_variants: GOODS.map(({ id, code, stock, godownStock, price }) => ({
    ...{ id, productId: 100 + id, sku: code, barcode: code, price, cost: 5_000, discount: 0, lowStockLimit: 0 },
    ...{ stock, godownStock, status: "Active" },
  })),
};

test("bags leave the godown as often as they were paid for, and a count over two days keeps what was sold", async () => {
  const { page, context, origin } = await openShop({ as: "admin", entries });
  const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
  const press = (key: string) => page.keyboard.press(key);
  const openSale = async () => {
    await page.goto(`${origin}/pos`);
    await page.getByRole("combobox", { name: "Search or scan a product" }).waitFor();
  };
  // Relies on the cursor standing in the search field. Returns with the invoice still open, from
  // which the slip can be printed.
  const sell = async (text: string) => {
    await page.keyboard.type(text);
    await press("Enter");
    await press("F12");
    await page.getByRole("dialog", { name: "Sale invoice" }).waitFor();
  };

  await openSale();
  await button("Remind me at next sign-in").click();
  // The number before the star is the quantity. The shop itself has no rice, so all 20 bags must
  // come from the godown without anybody choosing it.
  await sell(`20*${GOODS[1]?.code}`);
  const slip = async () => {
    await button(/^Print godown slip/).click();
    // No PC of the tests has a printer.
    const opened = context.waitForEvent("page");
    await button("Preview / Save as PDF").click();
    const paper = await opened;
    const rows = paper.locator("table.items tbody tr");
    await rows.first().waitFor();
    const texts = await rows.allInnerTexts();
    await paper.close();
    return texts;
  };
  // The cells of a row are parted by tabs: the row's number, the name and the bags to hand out.
  expect(await slip()).toEqual(["1\tRice Bag\t20"]);
  await press("Escape");
  await press("F11");
  await page.getByRole("dialog", { name: "Return an item" }).waitFor();
  await page.getByText("Showing 1–1 of 1 orders").waitFor();
  // Enter takes the order from the list, so the list must have come to rest before.
  await page.getByText("Loading older orders").waitFor({ state: "hidden" });
  await press("Enter");
  await page.getByRole("dialog", { name: "Return order" }).waitFor();
  await page.keyboard.type("5");
  await press("F12");
  await page.getByRole("dialog", { name: "Confirm return" }).waitFor();
  await press("Enter");
  await page.getByRole("dialog", { name: "Return saved" }).waitFor();
  await page.goto(`${origin}/sales-history`);
  await page.getByText("INV-1", { exact: true }).click();
  // Five of the 20 bags came back, so the slip of the same bill now asks for 15.
  expect(await slip()).toEqual(["1\tRice Bag\t15"]);

  // In the evening the shop's shelves are counted.
  const count = page.getByLabel("Shop count: Sugar Bag", { exact: true });
  const row = page.getByRole("row").filter({ has: count });
  await page.goto(`${origin}/inventory/stock-audit`);
  await button("New Audit").click();
  await page.keyboard.type("January");
  await button("Start counting").click();
  // Matches the system's number for the shop's shelves, 40 − 15 = 25.
  await count.fill("25");
  await row.getByText("Match").waitFor();
  await button("Save").click();
  await page.getByText("Progress saved").waitFor();

  // Next morning somebody wants all 25 of the shop, looks what the godown has, and takes two.
  await openSale();
  await page.keyboard.type(`25*${GOODS[0]?.code}`);
  await press("Enter");
  const quantity = page.getByLabel("Quantity of Sugar Bag", { exact: true });
  // Reads the quantity together with the place that is switched on, to show that a refused change
  // has touched neither.
  const places = async () => [
    await quantity.inputValue(),
    ...(await page.getByRole("button", { name: /^(Shop|Godown) \d/, pressed: true }).allInnerTexts()),
  ];
  const fromGodown = button("Godown 15");
  await fromGodown.click();
  await page.getByText("Only 15 of Sugar Bag in the godown.").waitFor();
  expect(await places()).toEqual(["25", "Shop 25"]);
  // Two bags fit into the godown's 15, so the same button that refused 25 now works.
  await quantity.fill("2");
  await fromGodown.click();
  expect(await places()).toEqual(["2", "Godown 15"]);
  // The place goes back to the shop before paying, so the two bags leave the shelves and not the
  // godown.
  await button("Shop 25").click();
  expect(await places()).toEqual(["2", "Shop 25"]);
  await press("F12");
  await page.getByRole("dialog", { name: "Sale invoice" }).waitFor();
  await page.goto(`${origin}/inventory/stock-audit`);
  await button("Resume").click();
  // The saved count of 25 is older than the sale. The system now expects 25 − 2 = 23, so the row
  // shows +2 and has to be looked at again.
  await row.getByText("Check again", { exact: true }).waitFor();
  expect(await row.innerText()).toMatch(/System 23\s+\+2/);
  await count.fill("23");
  await button("Review & Complete").click();
  await button("Complete Anyway").click();
  await button("Apply Stock Adjustment").click();
  await page.getByText(/completed — stock updated$/).waitFor();
  // Sugar: 40 − 2 = 38, with the godown's 15 untouched, so the new count of 23 corrects nothing.
  // Rice: 20 − 20 + 5 = 5.
  expect(await stored(page, "pos_variants")).toMatchObject([{ stock: 38, godownStock: 15 }, { stock: 5 }]);
});
