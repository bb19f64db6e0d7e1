/*
 * Drives the frame around the pages: the navigation, the work tabs, popups and the way to pages
 * that can't be shown. The tests leave something behind on a page, such as a date, a scroll
 * position or an unsaved change, move away by a certain road and look whether it is still there.
 * Popups are checked by where the focus goes after each key.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { openShop } from "./helper/shop";

/**
 * Searches only the navigation, because tabs and headings carry the same names as its entries.
 */
const entry = (page: Page, name: string) =>
  page.getByRole("navigation", { name: "Pages" }).getByRole("button", { name, exact: true });

test("pages stay as they were left, and unsaved changes are asked about", async () => {
  const { page } = await openShop({ as: "admin" });
  const question = page.getByRole("dialog", { name: "Unsaved Changes" });
  const unsaved = page.getByText("You have unsaved shortcut changes.");
  await page.getByRole("button", { name: "Remind me at next sign-in" }).click();
  await entry(page, "Activity Log").click();
  // This date marks the page: as long as it is there, the page was kept and not built anew.
  await page.getByLabel("From date").fill("01/03/2026");

  // With the modifier key the page opens in a second work tab, and Activity Log stays behind it as
  // it is.
  await entry(page, "Settings").click({ modifiers: ["ControlOrMeta"] });
  await page.getByRole("tab", { name: "Shortcut Keys" }).click();
  await page.getByTitle("Disable shortcut").last().click();
  const area = page.locator('[data-work-tab="/settings"]');
  // Reads the position back, since the browser limits it to what the page can scroll. On a short
  // page it may be less than 60.
  const scrolled = await area.evaluate((element) => {
    element.scrollTop = 60;
    return element.scrollTop;
  });

  // That page is open already, and this one stays.
  await entry(page, "Activity Log").click();
  expect(await page.getByLabel("From date").inputValue()).toBe("01/03/2026");
  await page.getByRole("tab", { name: "Settings" }).click();
  await unsaved.waitFor();
  await expect.poll(() => area.evaluate((element) => element.scrollTop)).toBe(scrolled);

  // With its tab closed, Activity Log has to open in place of Settings, which would lose the
  // change. That is why the question comes now and didn't before.
  await page.getByRole("button", { name: "Close Activity Log tab" }).click();
  await entry(page, "Activity Log").click();
  await question.getByText("Cancel", { exact: true }).click();
  await unsaved.waitFor();
  await entry(page, "Activity Log").click();
  await question.getByRole("button", { name: "Save changes" }).click();
  await page.getByRole("heading", { name: "Activity Log" }).waitFor();
  // The page was built anew after its tab was closed, so the date of the beginning is gone.
  expect(await page.getByLabel("From date").inputValue()).toBe("");

  // From a form, its own entry leads back to the list.
  await entry(page, "Products").click();
  await page.getByRole("button", { name: "Add Product" }).click();
  await page.getByRole("heading", { name: "Add New Product" }).waitFor();
  await entry(page, "Products").click();
  await page.getByRole("heading", { name: "Products" }).waitFor();
});

test("what lies on top keeps the keyboard, and Escape closes nothing else", async () => {
  const { page, origin } = await openShop({ as: "admin" });
  await page.getByRole("button", { name: "Remind me at next sign-in" }).click();
  await page.goto(`${origin}/settings?tab=shortcuts`);
  await page.getByRole("button", { name: "Add Shortcut" }).click();
  await page.getByLabel("1. Choose a screen").click();
  const list = page.getByRole("listbox");
  await list.waitFor();

  // Closes only the list. The popup stays, and the focus returns to the field that had opened the
  // list.
  await page.keyboard.press("Escape");
  await list.waitFor({ state: "detached" });
  const popup = page.getByRole("dialog", { name: "Add Shortcut" });
  await popup.locator(":focus").and(page.getByLabel("1. Choose a screen")).waitFor();
  // Two steps back from that field must still end inside the popup, on its Cancel, and not on the
  // page behind it.
  await page.keyboard.press("Shift+Tab");
  await page.keyboard.press("Shift+Tab");
  await popup.locator(":focus", { hasText: "Cancel" }).waitFor();
  await page.keyboard.press("Escape");
  await popup.waitFor({ state: "detached" });

  const notifications = page.getByRole("group", { name: "Notifications" });
  await page.getByRole("button", { name: "Notifications" }).press("Enter");
  await notifications.waitFor();
  // The next Tab must lead into the open panel, not on to whatever follows the button.
  await page.keyboard.press("Tab");
  await page.locator(":focus", { hasText: "See all" }).waitFor();
  await page.keyboard.press("Escape");
  await notifications.waitFor({ state: "detached" });
});

test("somebody who may not open a page lands on the first one that is theirs", async () => {
  const { page, origin } = await openShop({ as: "cashier" });
  // One page that the cashier may not open and one that doesn't exist: both must end on the first
  // page.
  for (const path of ["/settings", "/nowhere"]) {
    await page.goto(`${origin}${path}`);
    await page.waitForURL(`${origin}/`);
  }
  await page.getByRole("heading", { name: "Dashboard" }).waitFor();
  // Counting doesn't wait, so it is done after the heading has shown that the page stands; before
  // that, zero would prove nothing.
  expect(await entry(page, "Settings").count()).toBe(0);
});

test("a page whose code cannot be fetched says so, and opens at the second try", async () => {
  const { page } = await openShop({ as: "admin" });
  await page.getByRole("button", { name: "Remind me at next sign-in" }).click();
  // Fails the first fetch only, so the second try gets the real code. It has to be set before the
  // click that fetches it.
  await page.route("**/assets/Settings-*.js", (route) => route.abort(), { times: 1 });
  await entry(page, "Settings").click();
  await page.getByText("This page could not be opened.").waitFor();
  await page.getByRole("button", { name: "Try again" }).click();
  await page.getByRole("heading", { name: "Settings" }).waitFor();
});
