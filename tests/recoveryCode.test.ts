/*
 * Creates a recovery code as the administrator, signs out, and uses the code to set a new
 * password. It then shows that the old password is refused and the new one accepted. The code is
 * read from the screen while its dialog is open, and the later steps depend on that text.
 */
import { expect, it } from "vitest";
import { PASSWORD } from "./helper/accounts";
import { openShop } from "./helper/shop";

it("the administrator writes a recovery code down and later gets in with it", async () => {
  const { page } = await openShop({ as: "admin" });
  const button = (name: string) => page.getByRole("button", { name, exact: true });
  const dialog = (name: string) => page.getByRole("dialog", { name });

  // Put off, it stays away until the next sign-in, but not out of the menu.
  await button("Remind me at next sign-in").click();
  await page.reload();
  await button("Account menu (recovery code missing)").click();
  // `count` doesn't wait, so it comes after the menu has opened, when the reloaded page is surely
  // there.
  expect(await dialog("Create your recovery code").count()).toBe(0);
  await page.getByRole("menuitem", { name: "Create recovery code" }).click();
  await button("Create recovery code").click();
  const code = await page.getByText(/^([0-9A-Z]{5}-){3}[0-9A-Z]{5}$/).innerText();
  await page.keyboard.press("Escape");
  // Escape must not close the dialog before the code is confirmed as written down, or it would be
  // lost.
  expect(await button("Done").isDisabled()).toBe(true);
  await page.getByLabel("I have written this recovery code down.").check();
  await button("Done").click();

  await button("Account menu").click();
  await page.getByRole("menuitem", { name: "Logout" }).click();
  await dialog("Logout").getByRole("button", { name: "Logout", exact: true }).click();
  await page.getByRole("button", { name: /Administrator/ }).click();
  await button("Forgot Password?").click();
  // The code is shown in capitals, but somebody typing it from paper may use small letters.
  await page.getByLabel("Recovery code or reset code").fill(code.toLowerCase());
  await page.getByLabel("New password", { exact: true }).fill("new-owner");
  await page.getByLabel("Confirm new password").fill("new-owner");
  await button("Save new password").click();
  await button("Sign in").click();

  expect(await page.getByLabel("Username", { exact: true }).inputValue()).toBe("admin");
  await page.getByLabel("Password", { exact: true }).fill(PASSWORD);
  await button("Sign In").click();
  await page.getByText("Invalid username or password for this role.").waitFor();
  await page.getByLabel("Password", { exact: true }).fill("new-owner");
  await button("Sign In").click();
  // The dialog is back although a code had been made: once used, it no longer counts as one.
  await dialog("Create your recovery code").waitFor();
});
