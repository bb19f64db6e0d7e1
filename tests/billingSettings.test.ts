/*
 * Changes the billing settings section by section while a weighed item waits in the cart, then
 * opens that bill and looks for the changes on its receipt. Settings and POS stay open as two work
 * tabs, so the same cart lives through them. The order counts: the first scan has to fail before
 * scale labels are allowed, and the total under the old tax has to be seen before its going can
 * mean anything.
 */
import type { Page } from "playwright-core";
import { beforeEach, expect, test } from "vitest";
import { scan } from "./helper/scanner";
import { openShop } from "./helper/shop";

/** What the scale prints for 1.250 kg of item 00123. */
const SUGAR_LABEL = "2100123012503";
const entries = {
  pos_products: [
    { id: 1, name: "Sugar", category: "Grocery", status: "Active", attributes: { unit: "Kg", loose: "Yes" } },
  ],
  pos_variants: [{ id: 7, productId: 1, sku: "00123", barcode: "00123", price: 160, cost: 140, stock: 40 }],
};

let page: Page;
beforeEach(async () => {
  ({ page } = await openShop({ entries, as: "admin" }));
  await page.getByRole("button", { name: "Remind me at next sign-in" }).click();
  await page.getByRole("button", { name: "POS Sales" }).click();
  await page.getByRole("combobox", { name: "Search or scan a product" }).waitFor();
  // The Control click gives Settings a work tab of its own next to POS; the helpers below switch
  // between the two.
  await page.getByRole("button", { name: "Settings" }).click({ modifiers: ["Control"] });
});

const openWorkTab = (name: string) =>
  page.getByRole("tablist", { name: "Work tabs" }).getByRole("tab", { name, exact: true }).click();

async function openSection(name: string) {
  await openWorkTab("Settings");
  await page.getByRole("tablist", { name: "Settings sections" }).getByRole("tab", { name, exact: true }).click();
}

/**
 * The next section may be opened only after Saved! has appeared, or a change could be left behind.
 */
const save = async () => {
  await page.getByRole("button", { name: "Save Changes" }).click();
  await page.getByRole("button", { name: "Saved!" }).waitFor();
};

const scanSugar = async () => {
  await openWorkTab("POS");
  await scan(page, SUGAR_LABEL);
};

test("the next bill is weighed, taxed, numbered and printed as the settings say", async () => {
  await scanSugar();
  await page.getByText(`Nothing found for ${SUGAR_LABEL}.`).waitFor();
  // Without goods there is no tax to take off: the next customer's bill has it.
  await page.keyboard.press("F5");
  await openSection("Barcode");
  await page.getByRole("checkbox", { name: "Read scale labels" }).click();
  await page.getByText("Scale barcode setting saved").waitFor();
  // The label carries item 00123 and a weight of 01250 grams: 1.25 kg at 160 makes 200, and the
  // tax in force so far adds 10.
  await scanSugar();
  const total = page.locator("[data-work-tab='/pos']").getByText("Rs. 210");
  await total.waitFor();

  await openSection("Tax Settings");
  await page.getByRole("textbox", { name: "Tax rate" }).fill("10");
  await save();
  await openSection("Invoice");
  await page.getByRole("combobox", { name: "Default Receipt Design" }).selectOption("compact");
  await page.getByRole("button", { name: "58mm" }).click();
  await page.getByRole("textbox", { name: "Invoice Prefix" }).fill("KCS-");
  await page.getByRole("textbox", { name: "Starting Number" }).fill("500");
  await page.frameLocator("iframe[title='Receipt preview']").getByText("KCS-500").waitFor();
  await save();
  await openSection("FBR Integration");
  await page.getByRole("switch", { name: "Enable FBR invoicing" }).click();
  await save();

  await openWorkTab("POS");
  // The waiting bill must have taken up the new tax before F12 is pressed. At 10% the 200 becomes
  // 220, as the receipt has to show.
  await total.waitFor({ state: "hidden" });
  await page.keyboard.press("F12");
  const bill = page.getByRole("dialog", { name: "Invoice" });
  await bill.getByText("Paper: 58mm").waitFor();
  const receipt = bill.frameLocator("iframe").locator("body");
  for (const text of ["KCS-500", "1.25 kg", "Tax (10%)", "Rs. 220", "Pending (Sandbox test)"]) {
    await expect.poll(() => receipt.textContent()).toContain(text);
  }
});
