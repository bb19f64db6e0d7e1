import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import type { SaleOrder } from "../shared/records/sale";
import { scan } from "./helper/scanner";
import { answerStop, stored } from "./helper/screens";
import { openShop } from "./helper/shop";

const barcode = (id: number) => String(8_961_000_000_000 + id);
/** Of two articles the books have too little. */
const STOCK: Record<number, number> = { 8: 2, 9: 0 };
const ITEMS = [1, 2, 3, 4, 5, 6, 7, 8, 9];
const goods = {
  pos_products: ITEMS.map((id) => ({ id, name: `Item ${id}`, status: "Active", image: "", attributes: {} })),
  pos_variants: ITEMS.map((id) => {
    const codes = { sku: `S-${id}`, barcode: barcode(id) };
    return { id, productId: id, ...codes, price: id * 35, cost: 10, discount: 0, stock: STOCK[id] ?? 900 };
  }),
  pos_tax_enabled: false,
};

async function openCounter() {
  const { page } = await openShop({ entries: goods, as: "admin" });
  await page.getByRole("button", { name: "Remind me at next sign-in" }).click();
  await page.getByRole("navigation", { name: "Pages" }).getByRole("button", { name: "POS Sales" }).click();
  await page.getByRole("combobox", { name: "Search or scan a product" }).waitFor();
  return { page };
}

/**
 * Works as somebody who never looks at the screen: a number is an article that is scanned, "3*2" three of the second, and
 * all else a key. "?" is a barcode that the shop doesn't know.
 */
async function work(page: Page, steps: string): Promise<void> {
  for (const step of steps.split(" ")) {
    const [, quantity = "", code] = /^(\d+\*)?(\d|\?)$/.exec(step) ?? [];
    if (code === undefined) await page.keyboard.press(step);
    else {
      await page.keyboard.type(quantity, { delay: 70 });
      await scan(page, code === "?" ? "8969999999994" : barcode(Number(code)));
    }
    // From one thing to the next a hand takes so long.
    await page.waitForTimeout(150);
  }
}

const billsOf = async (page: Page) =>
  (await stored<SaleOrder[]>(page, "pos_completed_orders"))
    .reverse()
    .map(({ items }) => items.map(({ name, quantity }) => `${quantity}*${name.replace("Item ", "")}`).join(" "));

const UNKNOWN = "8969999999994, nothing found";

test("what quick hands put into the bag is on its own customer's bill, or is named", async () => {
  const { page } = await openCounter();
  const expected: string[] = [];
  /** Serves a customer, and turns to the next one after so long. */
  const serve = async (steps: string, pause: number, bill: string, lack?: string) => {
    await work(page, `${steps} F12`);
    if (lack) await answerStop(page, `Not on this bill: ${lack}.`, "F12");
    await page.waitForTimeout(pause);
    expected.push(bill);
  };
  await serve("1 2", 50, "1*1 1*2");
  await serve("3 ? 4", 900, "1*3 1*4", UNKNOWN);
  await serve("5 3*8", 2_700, "1*5 2*8", "1 of 3 Item 8, only 2 in stock");
  // What lands in the discount stops the sale until it is looked at, and the article has counted once.
  await work(page, "1 F4 Digit5 3*2 F12");
  await answerStop(page, /^Order discount: 53\* is no number.*The article scanned next has counted once/, "Escape");
  await serve("F4 Backspace", 50, "1*1 1*2");
  await serve("12*? 6", 50, "1*6", `12 × ${UNKNOWN}`);

  // The customer leaves everything there.
  await work(page, "1 ? F12 F7");
  // Somebody has forgotten something, and the next one is served meanwhile.
  await work(page, "1 1 ?");
  await page.getByRole("button", { name: "Hold", exact: true }).press("Enter");
  await page.getByText("Cart is empty").waitFor();
  await serve("9 7 9", 900, "1*7", "2 × Item 9, out of stock");
  await serve("2", 50, "1*2");
  await work(page, "F3 Digit1");
  await page.getByLabel("Quantity of Item 1", { exact: true }).waitFor();
  await serve("4", 1_600, "2*1 1*4", UNKNOWN);
  await serve("3*2", 50, "3*2");

  await work(page, "F11");
  await scan(page, "inv-1");
  await page.getByRole("dialog", { name: "Return order" }).waitFor();
  await work(page, "1 F12");
  await page.getByRole("dialog", { name: "Confirm return" }).waitFor();
  await work(page, "Enter");
  await page.getByRole("dialog", { name: "Return saved" }).waitFor();
  await serve("2*6 7", 50, "2*6 1*7");
  await serve("5", 600, "1*5");

  await expect.poll(() => billsOf(page)).toEqual(expected);
});

test("however slowly a bill is stored, the next ones wait for it, each with its own goods", async () => {
  const { page } = await openCounter();
  await work(page, "4");
  await page.getByRole("button", { name: "Hold", exact: true }).press("Enter");
  await page.getByText("Cart is empty").waitFor();
  await page.route("**/bridge/posData/**", async (route) => {
    if (route.request().postData()?.includes("pos_completed_orders")) await page.waitForTimeout(700);
    await route.continue();
  });
  // One press too many, and the last two of an article that the next customer wants as well.
  await work(page, "1 F12 F12 2 3 F12 ? 2*5 F12 6 8 F12 8 8 1 F12 2 F12");
  const asked: string[] = [];
  const sellAll = async () => {
    const card = page.getByRole("dialog").filter({ has: page.locator(".stop-card") });
    if (await card.isVisible()) {
      asked.push(await card.getByRole("heading").innerText());
      await page.waitForTimeout(750);
      await page.keyboard.press("F12");
    }
    return billsOf(page);
  };
  const bills = ["1*1", "1*2 1*3", "2*5", "1*6 1*8", "1*8 1*1", "1*2"];
  await expect.poll(sellAll, { timeout: 30_000 }).toEqual(bills);
  expect(asked).toContain("Not on this bill: 1 of 2 Item 8, only 1 in stock.");

  // Behind a bill that is paid partly by card, somebody comes back for one more thing.
  await work(page, "7 F6 Digit5 F12 F3 Digit1 5 F12 2 F12");
  await expect
    .poll(async () => (await billsOf(page)).slice(-3), { timeout: 15_000 })
    .toEqual(["1*7", "1*4 1*5", "1*2"]);
});
