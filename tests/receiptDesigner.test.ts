/*
 * Changes a receipt in the designer, saves it as a copy and makes that copy the shop's default.
 * The markup of the designer's preview is kept before saving and compared with the preview in the
 * settings afterwards. The comparison covers the whole body, so anything lost in saving or drawn
 * differently there makes the test fail.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { openShop } from "./helper/shop";

/** What a receipt's picture shows, without the minute in which it was drawn. */
const drawn = async (page: Page, title: string) => {
  // The receipt is drawn in a frame of its own, which is found by its title. Both previews have
  // one, so the same reader serves for both.
  const body = page.frameLocator(`iframe[title='${title}']`).locator("body");
  return (await body.evaluate((receipt) => receipt.outerHTML)).replaceAll(/\d\d:\d\d [AP]M/g, "");
};

test("a shop makes a receipt of its own, and prints it as it was shown", async () => {
  const { page } = await openShop({ entries: { biz_name: "راحت جنرل سٹور", biz_phone: "0300 1234567" }, as: "admin" });
  await page.getByRole("button", { name: "Remind me at next sign-in" }).click();
  await page.getByRole("button", { name: "Settings" }).click();
  await page.getByRole("tab", { name: "Invoice", exact: true }).click();
  await page.getByRole("button", { name: "Redesign this receipt" }).click();

  await page.getByRole("button", { name: "Make my own copy" }).click();
  const row = (name: string) =>
    page.locator("[draggable]", { has: page.getByRole("button", { name: `${name} settings` }) });
  // Dropping the phone number on the shop's name puts it first, which the pattern for the head
  // checks below.
  await row("Phone Number").dragTo(row("Shop Name"));
  await row("Shop Name").getByRole("button").last().click();
  await page.getByRole("spinbutton", { name: "Font size in pixels" }).fill("26");
  await page.getByRole("checkbox", { name: "Compact / custom item rows" }).click();
  await page.getByRole("combobox", { name: "Preview basket size" }).selectOption("5");
  await page.locator("summary", { hasText: "Price" }).click();
  await page.getByRole("textbox", { name: "Price column heading" }).fill("Rate");
  const canvas = page.frameLocator("iframe[title='Receipt designer preview']");
  // The heading was changed last. Once it shows, the preview has caught up, and its picture can be
  // taken.
  await canvas.getByText("Rate", { exact: true }).waitFor();
  expect(await canvas.locator(".head").innerText()).toMatch(/^Telp: 0300-1234567\s+راحت جنرل سٹور/);
  const shown = await drawn(page, "Receipt designer preview");

  await page.getByRole("button", { name: "Save copy" }).first().click();
  await page.getByRole("textbox", { name: "Name", exact: true }).fill("Eid Sale");
  await page.keyboard.press("Enter");
  await page.getByRole("group", { name: "Actions for Eid Sale" }).waitFor();
  // The lists scroll, the window doesn't.
  expect(await page.evaluate(() => document.documentElement.scrollHeight - innerHeight)).toBe(0);

  await page.getByRole("button", { name: "Back to Settings" }).click();
  await page.getByRole("combobox", { name: "Default Receipt Design" }).selectOption("Eid Sale");
  // The preview may still show the former design right after the choice, so it is read until it
  // matches.
  await expect.poll(() => drawn(page, "Receipt preview")).toBe(shown);
});
