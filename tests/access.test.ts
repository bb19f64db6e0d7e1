/*
 * Drives a running shop through the browser, from the administrator's settings to what a cashier
 * can then see and do. The first test is one long story in which later steps rest on earlier ones:
 * the account and the permissions set at the start decide what the cashier finds after signing in,
 * and the activity log then has to tell of both. The second covers signing in by keyboard, the way
 * back to the login address and the loss of the host. `exported` and `signOut` hold the steps that
 * need a certain order.
 */
import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { PASSWORD } from "./helper/accounts";
import { openShop } from "./helper/shop";

test("the administrator adds a cashier and says what cashiers may open", async () => {
  const { page, origin } = await openShop({ as: "admin" });
  const sidebar = page.getByRole("navigation", { name: "Pages" });
  await page.getByRole("button", { name: "Remind me at next sign-in" }).click();
  await sidebar.getByRole("button", { name: "Settings" }).click();

  await page.getByRole("tab", { name: "User Management" }).click();
  await page.getByRole("button", { name: "Add User" }).click();
  await page.getByLabel("Full Name").fill("Zara Kiran");
  await page.getByLabel("Username").fill("ADMIN");
  // The notice has to come while the name is merely typed; nothing has been sent yet, and the next
  // name replaces this one.
  await page.getByText("This username is already in use.").waitFor();
  await page.getByLabel("Username").fill("zara");
  await page.getByLabel("Temporary password").fill("till-22");
  await page.getByRole("button", { name: "Add User" }).click();
  await page.getByRole("row", { name: /Zara Kiran.*Temporary password/ }).waitFor();

  await page.getByRole("tab", { name: "Roles & Permissions" }).click();
  await page.getByRole("button", { name: /^Cashier/ }).click();
  // One right after the other: both have to land.
  await page.getByRole("switch", { name: "Activity Log" }).click();
  await page.getByRole("switch", { name: "Appearance" }).click();
  // Waits until the second switch shows as on before signing out. That the first press landed too
  // shows later, when the cashier opens the Activity Log.
  await page.getByRole("switch", { name: "Appearance", checked: true }).waitFor();
  await signOut(page);

  await page.getByRole("button", { name: /^Sign in as Cashier/ }).click();
  await page.getByLabel("Username", { exact: true }).fill("zara");
  await page.getByLabel("Password", { exact: true }).fill("till-22");
  await page.getByRole("button", { name: "Sign In" }).click();
  // From the keyboard alone.
  await page.getByText("Choose your own password").waitFor();
  // Nothing is clicked before typing, so the first field must have the focus by itself, Tab must
  // lead to the second and Enter must send the form.
  await page.keyboard.type("my-own-secret");
  await page.keyboard.press("Tab");
  await page.keyboard.type("my-own-secret");
  await page.keyboard.press("Enter");

  await sidebar.getByRole("button", { name: "Settings" }).click();
  // Reading the tabs doesn't wait for them to appear, hence the poll. The whole list is compared,
  // so one tab too many fails as well.
  await expect.poll(() => page.getByRole("tab").allTextContents()).toEqual(["Appearance"]);

  await sidebar.getByRole("button", { name: "Activity Log" }).click();
  // This entry must be seen before the filter is set; otherwise its absence below would also hold
  // for a list that hasn't loaded.
  await page.getByText("Signed out of POS").waitFor();
  await page.getByLabel("Activity", { exact: true }).selectOption("settings-changed");
  await page.getByText("Signed out of POS").waitFor({ state: "detached" });
  await page
    .getByRole("row", { name: /Amina Khan.*Zara Kiran/ })
    .getByRole("button", { name: "View details" })
    .click();
  const details = page.getByRole("dialog", { name: "Settings" });
  // Once this cell is there the details are filled in; an empty dialog would pass the next check
  // without proving anything.
  await details.getByRole("cell", { name: "zara", exact: true }).waitFor();
  expect(await details.textContent()).not.toMatch(/password|hash|redacted|till-22/i);
  await details.getByRole("button", { name: "Close", exact: true }).click();

  const history = await exported(page, async () => {
    await page.getByRole("button", { name: "Export" }).click();
    await page.getByRole("menuitem", { name: "CSV" }).click();
  });
  expect(history).toMatchObject({ name: "activity-log.csv" });
  expect(history.content).toMatch(/^"Time","User","Role","Action","Record","Changes"\r\n/);
  // A host without a display can't ask where to save: the browser does. That it worked is only said for a moment.
  const said = page.getByText("PDF saved.").waitFor();
  // After the CSV export the focus is still on the Export button, so Enter opens the menu again.
  const paper = await exported(page, async () => {
    // From the first entry up to the last one.
    for (const key of ["Enter", "ArrowUp", "Enter"]) await page.keyboard.press(key);
  });
  // The wait began before the export, so a message that has vanished by now still counts.
  await said;
  expect(paper).toMatchObject({ name: "Activity Log.pdf" });
  // A4, lying on its side.
  expect(paper.content).toMatch(/^%PDF-.*\/Title \(Activity Log\).*\/MediaBox \[0 0 841\.\d+ 59\d\.\d+\]/s);

  // The host guards what the screens only hide.
  const users = JSON.stringify([{ id: "x", name: "X", username: "x", role: "Manager", status: "Active" }]);
  // The list is handed over as an argument because the function runs in the page and can't reach
  // variables of the test. Were the bridge missing, the result would be undefined and the check
  // below would fail, not pass.
  const write = await page.evaluate((value) => window.posData?.request({ op: "set", key: "users_list", value }), users);
  expect(write).toMatchObject({ ok: false });
  // The address asks for a tab that this cashier doesn't have, and must end at the one allowed.
  await page.goto(`${origin}/settings?tab=users`);
  await page.getByRole("tab", { name: "Appearance", selected: true }).waitFor();
});

test("a cashier signs in from the keyboard, stays in whatever the address says, and hears when the shop is gone", async () => {
  const { page, origin, host } = await openShop();
  await page.getByRole("button", { name: /^Sign in as Cashier/ }).click();
  // Both texts go to whatever has the focus, so Enter after the username must lead on to the
  // password.
  for (const typed of ["cashier", PASSWORD]) {
    await page.keyboard.type(typed);
    await page.keyboard.press("Enter");
  }
  await page.waitForURL(`${origin}/`);
  const pages = page.getByRole("navigation", { name: "Pages" });
  await pages.getByRole("button", { name: "POS Sales" }).waitFor();

  // As the way back through a browser's history would.
  await page.evaluate(() => {
    // Replacing the address fires no event by itself, so the page is told of it by hand.
    history.replaceState(null, "", "/login");
    window.dispatchEvent(new PopStateEvent("popstate"));
  });
  await page.waitForURL(`${origin}/`);
  await pages.getByRole("button", { name: "POS Sales" }).waitFor();
  // Counting doesn't wait, so it comes after the sales page is known to be there.
  expect(await page.getByText("Who is logging in?").count()).toBe(0);

  // SIGKILL leaves the host no time to say goodbye; the page has to notice the loss by itself.
  host.kill("SIGKILL");
  await page.getByText("The shop isn't connected").waitFor();
});

async function exported(page: Page, choose: () => Promise<void>): Promise<{ name: string; content: string }> {
  // The wait starts before the choice, or a quick download could be over before anyone listens.
  const saved = page.waitForEvent("download");
  await choose();
  const download = await saved;
  // latin1 makes one character of each byte, so a PDF can be searched as text too.
  return { name: download.suggestedFilename(), content: await readFile(await download.path(), "latin1") };
}

async function signOut(page: Page): Promise<void> {
  await page.getByRole("button", { name: /^Account menu/ }).click();
  await page.getByRole("menuitem", { name: "Logout" }).click();
  // Looked for inside the dialog, as the menu entry that opens it has the same name.
  await page.getByRole("dialog", { name: "Logout" }).getByRole("button", { name: "Logout" }).click();
}
