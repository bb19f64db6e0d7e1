import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import type { LedgerEntry } from "../shared/records/ledger";
import type { SaleOrder } from "../shared/records/sale";
import { scan } from "./helper/scanner";
import { stored } from "./helper/screens";
import { openShop } from "./helper/shop";

const BILLS = 40;
/** By the one customer with an account: before, and what he pays at once of a bill on credit. */
const OWED = 900;
const PAID = 50;
const ITEMS = Array.from({ length: 12 }, (_, place) => place + 1);
const barcode = (id: number) => String(8_961_000_000_000 + id);
const priceOf = (id: number) => id * 35;

/** Codes that are also what somebody writes behind a number. */
const UNITS: Readonly<Record<number, string>> = { 5: "PCS-5", 7: "GRAM-7", 12: "KG-12" };

const KILOS = 8;

const goods = {
  pos_products: ITEMS.map((id) => ({
    ...{ id, name: `Item ${id}`, status: "Active", image: "", attributes: id === KILOS ? { unit: "Kg" } : {} },
  })),
  pos_variants: ITEMS.map((id) => {
    const codes = { sku: UNITS[id] ?? `S-${id}`, barcode: barcode(id) };
    return { id, productId: id, ...codes, price: priceOf(id), cost: 10, discount: 0, stock: 900, lowStockLimit: 5 };
  }),
  pos_customers: [{ id: 1, name: "Bilal Khan", phone: "03001234567", status: "Active", creditLimit: 0 }],
  pos_ledger_txns: [
    { id: "OPEN-1", party: "customer", partyId: "1", date: "2025-01-01", type: "opening", debit: OWED, credit: 0 },
  ],
  pos_tax_enabled: false,
};

const KINDS = [{}, { end: "nothing" }, { end: "Tab" }, { capsLock: true }] as const;

/** Every box of the sale screen, and what is pressed to get there. */
function boxesOf(page: Page) {
  const box = (name: string | RegExp) => page.getByLabel(name).first();
  const press = (name: string) => page.getByRole("button", { name, exact: true }).press("Enter");
  const choose = async (way: "Walk-in customer" | "Credit") => {
    await press(way);
    await page.keyboard.type("bilal", { delay: 60 });
    await page.keyboard.press("Enter");
    await page.getByText("Bilal Khan").waitFor();
  };
  return {
    search: () => box("Search or scan a product").focus(),
    filter: () => box("Find an item in the cart").focus(),
    quantity: () => box(/^Quantity of/).focus(),
    trade: () => box(/^Trade discount per unit of/).focus(),
    discount: () => box("Order discount in rupees").focus(),
    async split() {
      await page.keyboard.press("F6");
      await box("Card").waitFor();
    },
    customer: () => press("Walk-in customer"),
    async newCustomer() {
      await press("Walk-in customer");
      await page.keyboard.type("zaid", { delay: 60 });
      await page.keyboard.press("Enter");
      await box("Phone (03xx xxxxxxx)").focus();
    },
    async receive() {
      await choose("Walk-in customer");
      await box("Receive").focus();
    },
    async paid() {
      await choose("Credit");
      await box("Paid now (cash)").fill(String(PAID));
    },
    async months() {
      await choose("Credit");
      await page.getByRole("checkbox", { name: "Installments (monthly)" }).press("Space");
      await box("Months").focus();
    },
    async browsed() {
      await page.keyboard.press("F10");
      await box("Search by name or barcode").waitFor();
    },
    button: () => page.getByRole("button", { name: "Return Order" }).focus(),
  };
}

async function openCounter(): Promise<Page> {
  const { page } = await openShop({ entries: goods, as: "admin" });
  await page.getByRole("button", { name: "Remind me at next sign-in" }).click();
  await page.getByRole("navigation", { name: "Pages" }).getByRole("button", { name: "POS Sales" }).click();
  await page.getByRole("combobox", { name: "Search or scan a product" }).waitFor();
  return page;
}

test("in a rush every scan and every quantity counts, and none becomes money", async () => {
  const page = await openCounter();
  const lineOf = (id: number) => page.getByLabel(`Quantity of Item ${id}`, { exact: true });
  const boxes = Object.entries(boxesOf(page));
  const paper: string[] = [];
  let sum = 0;
  let onAccount = OWED;
  for (let bill = 0; bill < BILLS; bill += 1) {
    const kind = KINDS[bill % KINDS.length] as (typeof KINDS)[number];
    const [place, enter] = boxes[bill % boxes.length] as (typeof boxes)[number];
    const [first = 0, second = 0, third = 0] = [0, 1, 2].map((step) => ITEMS[(bill + step * 5) % ITEMS.length]);
    const quantity = 2 + (bill % 5);

    // The last receipt is still open.
    await page.keyboard.type(`${quantity}*`, { delay: 70 });
    await scan(page, barcode(first), kind);
    await lineOf(first).waitFor();
    if (bill % 2 === 0) await enter();
    await scan(page, barcode(second), kind);
    // Another article takes a hand so long.
    await page.waitForTimeout(250);
    if (bill % 2 === 1) await lineOf(second).waitFor().then(enter);
    await scan(page, barcode(third), kind);
    await page.keyboard.press("F12");

    const total = priceOf(first) * quantity + priceOf(second) + priceOf(third);
    paper.push(`${first}×${quantity} ${second}×1 ${third}×1 = ${total}`);
    sum += total;
    if (place === "paid") onAccount += total - PAID;
    if (place === "months") onAccount += total;
    await expect.poll(async () => (await stored<SaleOrder[]>(page, "pos_completed_orders")).length).toBe(bill + 1);
  }

  const bills = (await stored<SaleOrder[]>(page, "pos_completed_orders")).reverse();
  const billed = bills.map(({ items, total }) => {
    const lines = items.map(({ name, quantity }) => `${name.replace("Item ", "")}×${quantity}`);
    return `${lines.join(" ")} = ${total}`;
  });
  expect(billed).toEqual(paper);
  expect(bills.reduce((total, bill) => total + bill.total, 0)).toBe(sum);
  const account = await stored<LedgerEntry[]>(page, "pos_ledger_txns");
  expect(account.reduce((owed, { debit, credit }) => owed + debit - credit, 0)).toBe(onAccount);
});

test("what is typed between two customers belongs to the next one, and a forgotten quantity to nobody", async () => {
  const page = await openCounter();
  const receipt = page.getByRole("dialog", { name: "Sale invoice" });
  const press = (key: string) => page.keyboard.press(key);
  const type = (text: string) => page.keyboard.type(text, { delay: 60 });
  const cart = () =>
    page
      .locator("[data-cart-quantity]")
      .evaluateAll((fields) =>
        (fields as HTMLInputElement[]).map(({ ariaLabel, value }) => `${ariaLabel?.split(" ").at(-1)}×${value}`),
      );
  const sell = async () => {
    await press("F12");
    await receipt.waitFor();
  };

  await scan(page, barcode(1));
  await type("3*");
  await sell();
  // On the paper of the receipt, too.
  await receipt.locator("iframe").click({ force: true });
  await scan(page, barcode(2));
  await expect.poll(cart).toEqual(["2×1"]);

  // With another keyboard, while the receipt opens over it.
  await press("F12");
  await page.keyboard.insertText("۶*");
  await receipt.waitFor();
  await scan(page, barcode(3));
  await expect.poll(cart).toEqual(["3×6"]);

  await type("2*");
  await page.getByLabel("Quantity of Item 3", { exact: true }).click();
  await scan(page, barcode(4));
  await type("4*");
  await press("F1");
  await scan(page, [5, 6, 7].map(barcode).join(""));
  await expect.poll(cart).toEqual(["3×6", "4×2", "5×4", "6×1", "7×1"]);

  await type("3*");
  await page.getByRole("button", { name: "Hold" }).click();
  await page.getByText("Cart is empty").waitFor();
  await scan(page, barcode(8));
  await expect.poll(cart).toEqual(["8×1"]);

  // A busy PC hears of the quantity and the scan at once.
  await sell();
  await scan(page, barcode(1), { behind: "5*", end: "Tab" });
  await expect.poll(cart).toEqual(["1×5"]);

  // No letter of a code is lost, however it begins.
  await sell();
  await type("s-9");
  await press("Enter");
  await expect.poll(cart).toEqual(["9×1"]);
  expect(await receipt.count()).toBe(0);

  // Without its star, a quantity is none.
  for (const typed of ["3", "2.5"]) {
    await type(typed);
    await scan(page, barcode(10));
    await page.getByText(`“${typed}” was typed without *: the article counts once.`).waitFor();
  }

  // An article without a code is found by its name, also where nobody has pressed Enter behind the last quantity.
  await press("Tab");
  await type("4");
  await type("item 11");
  // Tab takes it, too, and what follows isn't the quantity of the line before.
  await press("Tab");
  await type("3");
  await press("Enter");
  await expect.poll(cart).toEqual(["9×1", "10×4", "11×3"]);

  // A unit that is written behind a number means no goods that have it in their name. How many packs 5 kg are, nobody knows.
  for (const [typed, quantity] of [
    ["5kg", "5kg"],
    ["25gram", "25gram"],
    ["7 pcs", 7],
  ] as const) {
    await press("Tab");
    await type(typed);
    await press("Enter");
    await expect.poll(cart).toEqual(["9×1", "10×4", `11×${quantity}`]);
  }
  await press("Tab");
  await type("6 pcs item 12");
  await press("Enter");
  await expect.poll(cart).toEqual(["9×1", "10×4", "11×6", "12×1"]);

  // Where goods are sold by the kilo, it says how much of one; the beginning of a name doesn't.
  await scan(page, barcode(KILOS));
  const weighed = page.getByLabel(`Quantity of Item ${KILOS}`, { exact: true });
  await weighed.click();
  await type("250gram");
  await scan(page, barcode(12));
  await expect.poll(cart).toEqual(["9×1", "10×4", "11×6", "12×2", "8×0.25"]);
  await weighed.click();
  await type("5green");
  await expect.poll(cart).toEqual(["9×1", "10×4", "11×6", "12×2", "8×5"]);
});
