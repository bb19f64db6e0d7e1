import type { Page } from "playwright-core";
import { PASSWORD } from "./accounts";
import { press } from "./screens";
import { signIn } from "./sharedShop";

/** Sets up a grocer's shop on an empty PC, as its owner does, who is signed in then. */
export async function setUpShop(page: Page, name: string): Promise<void> {
  await press(page, "Continue");
  await press(page, "Get Started");
  await press(page, /^Grocery/);
  await page.getByRole("checkbox", { name: "Yes, my business is Grocery" }).check();
  await page.getByLabel("Shop / Business Name").fill(name);
  await page.getByLabel("Owner Name").fill("Amina Khan");
  await page.getByPlaceholder("Phone number").fill("3001234567");
  await press(page, "Continue");
  await page.getByLabel("Email Address").fill("amina@example.com");
  await press(page, "Continue");
  await page.getByLabel("Admin Username").fill("amina");
  await page.getByLabel("Password", { exact: false }).first().fill("Blue-kettle-41");
  await page.getByLabel("Confirm Password").fill("Blue-kettle-41");
  await press(page, "Continue");
  await press(page, "Begin Installation");
  await press(page, "Remind me at next sign-in");
}

/** Restores the shop whose backup the PC's dialogs choose, on an empty PC that is to be its server, and signs its owner in. */
export async function restoreOnFirstPage(page: Page): Promise<void> {
  await page.getByText("Main Server + Counter").first().click();
  await press(page, "Continue");
  await press(page, "Yes, this is the Main Server");
  await press(page, /^Restore my shop from a backup/);
  await press(page, /^Choose a/);
  // Until then the backups that lie on this PC are shown, also those of other tests.
  await page.getByText(/^Showing backups in/).waitFor();
  await press(page, "Open this backup");
  await press(page, "Restore this shop");
  await press(page, "Continue to login");
  await press(page, /^Sign in as Administrator/);
  await signIn(page, "admin", PASSWORD);
  await press(page, /^Remind me/);
}
