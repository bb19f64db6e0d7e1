/*
 * Sells, writes off and counts almonds by weight, from 1.67 kg down to nothing, with packets whose
 * barcodes carry their grams. It is one long test in which each step starts from the stock the
 * last one left, so the order of the steps can't change. The helpers scan packets, complete a sale
 * and read the stored stock, and the end compares bills, stock moves and money with one another.
 */
import { expect, test } from "vitest";
import { ean13CheckDigit } from "../shared/catalogue/ean13CheckDigit";
import { roundQty } from "../shared/money/quantities";
import type { SaleOrder } from "../shared/records/sale";
import type { StockMove } from "../shared/records/stock";
import { scan } from "./helper/scanner";
import { finishSale, stored } from "./helper/screens";
import { openShop } from "./helper/shop";

/** What the scale prints on so many grams of almonds. */
const packet = (grams: number) => {
  // Twelve digits and a check digit: 21 is the prefix set in scale_barcode, 00011 the article's
  // code, and the rest the grams filled up to five places. 250 g give 210001100250 before the
  // check digit; more than 99,999 g would make the code too long.
  const digits = `2100011${String(grams).padStart(5, "0")}`;
  return `${digits}${ean13CheckDigit(digits)}`;
};

const entries = {
  scale_barcode: { enabled: true, prefix: "21", value: "weight" },
  godown_settings: { enabled: true, name: "Godown" },
  pos_tax_enabled: false,
  pos_products: [{ id: 1, name: "Almonds", status: "Active", attributes: { unit: "Kg" } }],
  pos_variants: [
    {
      ...{ id: 7, productId: 1, sku: "00011", barcode: "00011", price: 5_200, cost: 4_000, discount: 0 },
      ...{ lowStockLimit: 0, stock: 1.67, godownStock: 1, status: "Active" },
    },
  ],
};

test("a sack is sold, written off and counted packet by packet until it is empty, and every gram is somewhere", async () => {
  const { page, origin } = await openShop({ as: "admin", entries });
  const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
  const scanAll = async (...grams: number[]) => {
    for (const each of grams) await scan(page, packet(each));
  };
  const places = async () => {
    const [almonds] = await stored<{ stock: number; godownStock: number }[]>(page, "pos_variants");
    return [almonds?.stock, almonds?.godownStock];
  };
  const quantity = page.getByLabel("Quantity of Almonds", { exact: true });
  const openSale = async () => {
    await page.goto(`${origin}/pos`);
    await page.getByRole("combobox", { name: "Search or scan a product" }).waitFor();
  };
  // Waits for the exact weight in the box before F12, so that a packet still on its way can't be
  // missed. Several packets add up in one line.
  const sell = async (kilos: string, ...grams: number[]) => {
    await scanAll(...grams);
    await expect.poll(() => quantity.inputValue()).toBe(kilos);
    await page.keyboard.press("F12");
    await finishSale(page);
  };

  await openSale();
  await button("Remind me at next sign-in").click();
  // A multiplier makes no sense for packets of differing weight. The refused one must leave
  // nothing behind, as the sale after it expects exactly 0.5.
  await page.keyboard.type("5*");
  await scanAll(250);
  await page.getByText("Almonds: scan each packet, for each has its own weight.").waitFor();
  await sell("0.5", 250, 250);
  expect(await places()).toEqual([1.17, 1]);
  // The shop has 170 g, and the packet comes from the godown.
  await sell("0.25", 250);
  // The whole packet is taken from the godown, and the 0.17 kg in the shop stay untouched.
  expect(await places()).toEqual([0.92, 0.75]);

  await page.goto(`${origin}/inventory`);
  await button("Actions").click();
  await page.getByRole("menuitem", { name: "Report Damage" }).click();
  await page.getByRole("dialog", { name: "Report Damaged Stock" }).waitFor();
  await scanAll(250, 250);
  await page.getByLabel("Damage Reason").selectOption("Water damage");
  await page.getByText("0.5 kg of Almonds will be permanently removed").waitFor();
  await button("Report Damage").click();
  await page.getByText("Stock has been written off and logged.").waitFor();

  // Both packets lay in the godown, which the write-off doesn't say: the count does.
  await page.goto(`${origin}/inventory/stock-audit`);
  await button("New Audit").click();
  await page.keyboard.type("June");
  await page.getByRole("button", { name: /^Shop \+ Godown/ }).click();
  await page.getByRole("button", { name: /^Scanner/ }).click();
  await button("Start counting").click();
  await page.getByLabel("Scan barcode").waitFor();
  // The count finds 0.17 kg in the shop and 0.25 in the godown. Together that is the 0.42 left
  // after the write-off, so the total stands and just the split between the places is settled.
  await scanAll(100, 70);
  await page.getByRole("group", { name: "Scanning in:" }).getByText("Godown").click();
  await scanAll(250);
  await page.getByText("1 of 1 counted").waitFor();
  await button("Review & Complete").click();
  await button("Apply Stock Adjustment").click();
  await page.getByText(/completed — stock updated$/).waitFor();
  expect(await places()).toEqual([0.42, 0.25]);

  await openSale();
  await sell("0.25", 250);
  // The godown is empty now, and 0.17 kg can't fill a packet of 0.25, so the cart has to stay
  // empty.
  await scanAll(250);
  await page.getByText("Almonds: the packet has 0.25 kg, but only 0.17 kg in the shop is left.").waitFor();
  await page.getByText("Cart is empty").waitFor();
  await page.getByText("Not on this bill: 0.25 × Almonds, too little in stock.").waitFor();
  await page.keyboard.press("F7");
  await sell("0.17", 170);
  expect(await places()).toEqual([0, 0]);

  const bills = await stored<SaleOrder[]>(page, "pos_completed_orders");
  const moves = await stored<StockMove[]>(page, "pos_stock_moves");
  const sold = bills.flatMap(({ items }) => items.map((line) => line.quantity));
  const sum = (amounts: readonly number[]) => roundQty(amounts.reduce((all, each) => all + each, 0));
  // Sold are 0.5 + 0.25 + 0.25 + 0.17 = 1.17 kg; with the 0.5 written off, the moves come to
  // -1.67, all there was. roundQty removes the tiny errors of adding decimals.
  expect([sum(sold), sum(moves.map(({ qty }) => qty))]).toEqual([1.17, -1.67]);
  expect(sum(bills.map(({ total }) => total))).toBe(1.17 * 5_200);
});
