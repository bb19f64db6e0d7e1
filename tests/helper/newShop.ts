import type { Page } from "playwright-core";
import { press } from "./screens";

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
