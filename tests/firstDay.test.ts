import { once } from "node:events";
import { expect, test } from "vitest";
import { startHost } from "./helper/host";
import { openShop } from "./helper/shop";

test("a shop that was set up today has its cashier again after the power was cut", async () => {
  const { page, folder, host } = await openShop({ isNew: true });
  const press = (name: string | RegExp) => page.getByRole("button", { name }).first().click();

  await press("Continue");
  await press("Get Started");
  await press(/^Grocery/);
  await page.getByRole("checkbox", { name: "Yes, my business is Grocery" }).check();
  await page.getByLabel("Shop / Business Name").fill("Rahat General Store");
  await page.getByLabel("Owner Name").fill("Amina Khan");
  await page.getByPlaceholder("Phone number").fill("3001234567");
  await press("Continue");
  await page.getByLabel("Email Address").fill("amina@example.com");
  await press("Continue");
  await page.getByLabel("Admin Username").fill("amina");
  await page.getByLabel("Password", { exact: false }).first().fill("Blue-kettle-41");
  await page.getByLabel("Confirm Password").fill("Blue-kettle-41");
  await press("Continue");
  await press("Begin Installation");

  await press("Remind me at next sign-in");
  const sidebar = page.getByRole("navigation", { name: "Pages" });
  await sidebar.getByRole("button", { name: "Settings" }).click();
  await page.getByRole("tab", { name: "User Management" }).click();
  await press("Add User");
  await page.getByLabel("Full Name").fill("Zara Kiran");
  await page.getByLabel("Username").fill("zara");
  await page.getByLabel("Temporary password").fill("till-22");
  await press("Add User");
  await page.getByRole("row", { name: /Zara Kiran/ }).waitFor();

  host.kill("SIGKILL");
  await once(host, "exit");
  await page.goto(await startHost(folder).ready);

  await press(/^Sign in as Cashier/);
  await page.getByLabel("Username", { exact: true }).fill("zara");
  await page.getByLabel("Password", { exact: true }).fill("till-22");
  await press("Sign In");
  await page.getByText("Choose your own password").waitFor();
  await page.keyboard.type("my-own-secret");
  await page.keyboard.press("Tab");
  await page.keyboard.type("my-own-secret");
  await page.keyboard.press("Enter");

  await page
    .getByRole("button", { name: /^Account menu/ })
    .filter({ hasText: "Zara Kiran" })
    .waitFor();
  expect(await page.getByText("Rahat General Store").first().isVisible()).toBe(true);
  expect(await sidebar.getByRole("button", { name: "Activity Log" }).count()).toBe(0);
});
