/*
 * Takes a new shop from its first question to the finished setup with key presses and typed text,
 * and has the last step refused once. Before the keys of a step are sent, the test waits for that
 * step's heading, because keys act on whatever has the focus. What was typed stays in the page
 * after the refusal, so the second pass confirms the steps instead of filling them in again.
 */
import { expect, test } from "vitest";
import { openShop } from "./helper/shop";

test("an owner sets up a new shop with the keyboard alone, also after a refusal", async () => {
  const { page } = await openShop({ isNew: true });
  const press = async (...keys: string[]) => {
    // One after the other, because a press can move the focus that the next one acts on.
    for (const key of keys) await page.keyboard.press(key);
  };
  const type = (text: string) => page.keyboard.type(text);
  const heading = (name: string) => page.getByRole("heading", { name }).waitFor();

  await heading("How will this PC be used?");
  await press("Enter");
  await heading("Start a new shop");
  await press("Enter");

  // With nothing filled in, the keyboard goes to the first thing that is missing: the kind of shop.
  await heading("Business Information");
  await press("Enter");
  await page.getByText("Shop name is required").waitFor();
  await press("ArrowRight", "Enter", "Tab", "Space", "Tab");
  await type("rahat Shoes");
  await press("Tab");
  await type("amina Khan");
  await press("Tab", "ArrowDown");
  await type("britain");
  await press("Enter");
  await type("07911 123456");
  await press("Enter");

  await heading("Business Details");
  await type("amina@example.com");
  await press("Tab", "Enter", "Tab", "Tab", "Enter", "Tab");
  // One more than the 80 characters allowed. The step lets it pass, and the refusal comes after
  // Backup Location.
  await type("9".repeat(81));
  await press("Tab");
  await type("1234567-8");
  await press("Tab");
  await type("token");
  await press("Enter");

  await heading("Admin Account");
  await type("Amina");
  await press("Tab");
  await type("secret");
  await press("Tab");
  await type("secret");
  // The same key does not wave the warning through.
  await press("Enter", "Enter");
  await heading("Weak Password");
  await press("Tab", "Tab", "Enter");

  await heading("Backup Location");
  await press("Enter");
  await page
    .getByRole("alert")
    .filter({ hasText: "The FBR POS registration number can have 80 characters at most." })
    .waitFor();
  // count() doesn't wait, so the alert has to be there first.
  expect(await page.getByText("Done", { exact: true }).count()).toBe(0);
  await press("Tab", "Enter");

  await heading("Business Details");
  await press("Tab", "Tab", "Enter");
  for (const step of ["Business Details", "Admin Account", "Backup Location"]) {
    await heading(step);
    await press("Enter");
    // The weak password brings its warning up again on the second pass.
    if (step === "Admin Account") await press("Tab", "Tab", "Enter");
  }
  await page.getByText(/Setup Complete!.*Automatic backups are off until you choose their times/).waitFor();
  // Only an administrator who is signed in is asked this.
  await page.getByRole("dialog", { name: "Create your recovery code" }).waitFor();
  expect(await page.getByText("Rahat Shoes").first().isVisible()).toBe(true);
});
