/*
 * Changes the shop's settings as an admin and checks that open pages follow at once and that the
 * settings pages fit a small screen. Before each test a fresh shop is opened with a sale already
 * under way in one work tab and Settings in another. The tests then work in Settings, and the
 * first one switches between the two tabs to see the effect on the sale.
 */
import type { Locator, Page } from "playwright-core";
import { beforeEach, expect, test } from "vitest";
import { scan } from "./helper/scanner";
import { openShop } from "./helper/shop";

const BARCODE = "8961000000007";
/**
 * The trade and the large text are set from the start: the first test depends on what this trade
 * shows at the counter, the last on the size of the text.
 */
const entries = {
  biz_type: "agri",
  pos_textsize: "large",
  pos_products: [
    { id: 1, name: "Sona Urea", category: "Urea", status: "Active", attributes: { product_kind: "Khaad" } },
  ],
  pos_variants: [{ id: 7, productId: 1, sku: "7", barcode: BARCODE, price: 4500, cost: 4000, stock: 40 }],
  pos_tax_enabled: false,
};
/** One dot. */
const LOGO = "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==";

let page: Page;
let sections: Locator;
beforeEach(async () => {
  ({ page } = await openShop({ entries, as: "admin" }));
  // A locator looks for its elements when it is used, so it can be set here, before Settings is
  // open.
  sections = page.getByRole("tablist", { name: "Settings sections" }).getByRole("tab");
  await page.getByRole("button", { name: "Remind me at next sign-in" }).click();
  await page.getByRole("button", { name: "POS Sales" }).click();
  await page.getByRole("combobox", { name: "Search or scan a product" }).waitFor();
  await scan(page, BARCODE);
  // The Control click opens Settings in a work tab of its own, and the sale with the scanned
  // article stays open beside it.
  await page.getByRole("button", { name: "Settings" }).click({ modifiers: ["Control"] });
  await sections.first().waitFor();
});

const openWorkTab = (name: string) =>
  page.getByRole("tablist", { name: "Work tabs" }).getByRole("tab", { name, exact: true }).click();

test("a sale that is open follows the settings", async () => {
  // Narrows the search to the sale's own tab, so that a like-named element in Settings can't be
  // taken for one of the counter's.
  const sale = page.locator("[data-work-tab='/pos']");
  const shown = {
    "a trade offer": sale.getByRole("columnheader", { name: "Trade Offer" }),
    "the customer": sale.getByText("Walk-in customer"),
    "the godown": sale.getByRole("button", { name: /^Godown/ }),
    "the Kissan Card": sale.getByRole("button", { name: "Kissan Card" }),
  };
  // Looks at the counter and comes back to Settings, where the next clicks are made. isVisible
  // answers at once without waiting, so the callers poll and the round trip is repeated until the
  // list is right. Names come in the order of `shown`.
  const seen = async () => {
    await openWorkTab("POS");
    const names = [];
    for (const [name, place] of Object.entries(shown)) if (await place.isVisible()) names.push(name);
    await openWorkTab("Settings");
    return names;
  };
  await sections.filter({ hasText: "POS Settings" }).click();
  await expect.poll(seen).toEqual(["a trade offer", "the customer"]);
  // Four clicks turn each setting round: the two things seen before must go, and the two that were
  // missing must appear.
  await page.getByRole("switch", { name: "Enable Trade Offer" }).click();
  await page.getByRole("switch", { name: "Show customer selection in cart" }).click();
  await page.getByRole("checkbox", { name: "Keep godown stock separately" }).click();
  await page.getByRole("switch", { name: "Kissan Card payments" }).click();
  await expect.poll(seen).toEqual(["the godown", "the Kissan Card"]);

  await sections.filter({ hasText: "Shortcut Keys" }).click();
  await page.getByRole("button", { name: "Change key for Focus product search" }).click();
  await page.keyboard.press("F10");
  await page.getByRole("button", { name: "Save Changes" }).click();
  await openWorkTab("POS");
  // Puts the cursor on another element first, so that finding it in the search box afterwards is
  // the work of F10.
  await page.getByRole("button", { name: "Complete Sale" }).focus();
  await page.keyboard.press("F10");
  const search = page.getByRole("combobox", { name: "Search or scan a product" });
  await expect.poll(() => search.evaluate((field) => field === document.activeElement)).toBe(true);
});

test("the shop's name and logo stand over every page as soon as they are saved", async () => {
  await sections.filter({ hasText: "Business Information" }).click();
  await page
    .locator("input[type=file]")
    .setInputFiles({ name: "logo.png", mimeType: "image/png", buffer: Buffer.from(LOGO, "base64") });
  await page.getByRole("img", { name: "Shop logo" }).waitFor();
  const name = page.getByRole("textbox", { name: "Business Name" });
  await name.fill("Malik Traders");
  // Unsaved, it is asked about.
  await sections.filter({ hasText: "POS Settings" }).click();
  await page.getByRole("button", { name: "Cancel and stay on this page" }).click();
  await name.press("Enter");
  // Text is matched here, not the content of a text box, so the name has to be on the page outside
  // the field it was typed in.
  await page.getByText("Malik Traders").waitFor();
  const pictures = page.locator("img[src^='/media/']");
  await expect.poll(() => pictures.count()).toBe(2);
});

test("an option gets another name from the keyboard, which then goes on from there", async () => {
  await sections.filter({ hasText: "Product Options" }).click();
  await page.getByRole("tab", { name: "Departments" }).click();
  const rename = page.getByRole("button", { name: /^Rename/ }).first();
  // Read before the change, since the expected label is built from it: the cursor must open at the
  // end of the name for " 2" to be added to it.
  const old = await rename.getAttribute("aria-label");
  await rename.press("Enter");
  await page.keyboard.type(" 2");
  await page.keyboard.press("Enter");
  const next = page.getByRole("button", { name: `${old} 2` });
  // After the rename, the focus has to be on the button with the new label, or someone working by
  // keyboard would lose their place.
  await expect.poll(() => next.evaluate((button) => button === document.activeElement)).toBe(true);
});

test("every section fits an old laptop at 125 % with the large text, its Save button in sight", async () => {
  // A screen of 1366 × 768 at 125 % leaves 1366 / 1.25 ≈ 1093 by 768 / 1.25 ≈ 614.
  await page.setViewportSize({ width: 1093, height: 614 });
  const panel = page.locator("[data-work-tab='/settings']");
  const inSight: string[] = [];
  // Faults are collected and compared at the end, so that one run names every section that fails
  // and not just the first.
  const faults: string[] = [];
  // A key press first puts the browser in keyboard mode; the clicks that follow must still leave
  // the tabs without a focus ring.
  await sections.first().press("End");
  for (const section of await sections.all()) {
    await section.click();
    const name = (await section.textContent()) ?? "";
    if (await section.evaluate((tab) => tab.matches(":focus-visible")))
      faults.push(`${name} shows the keyboard's ring`);
    await panel.getByRole("tabpanel", { name, exact: true }).locator("section, form").first().waitFor();
    for (const save of await panel.getByRole("button", { name: /^Save/ }).all()) {
      const isInSight = await save.evaluate((button) => {
        const { x, y, width, height } = button.getBoundingClientRect();
        // Asks which element lies at the middle of the button. If something covers it, another
        // element is found; if it is outside the window, the answer is null, and contains(null) is
        // false.
        return button.contains(document.elementFromPoint(x + width / 2, y + height / 2));
      });
      (isInSight ? inSight : faults).push(name);
    }
    if (await panel.evaluate(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth)) {
      faults.push(`${name} scrolls sideways`);
    }
  }
  expect(faults).toEqual([]);
  // Sections without a Save button pass the loop unnoticed, so these three are named to prove that
  // buttons were found at all.
  expect(inSight).toEqual(expect.arrayContaining(["Business Information", "Appearance", "Product Options"]));
});
