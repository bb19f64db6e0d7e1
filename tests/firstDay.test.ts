/*
 * Takes one shop from its setup to its first day close, through the screens as people use them. A
 * first bill is saved, the host is killed and started again on the same folder, and a new cashier
 * signs in and sells a second bill. The administrator then takes that second bill's goods back and
 * closes the day. The steps build on each other: the return needs the number of the second bill,
 * and the counted cash is the sum of all that went before.
 */
import { once } from "node:events";
import { expect, test } from "vitest";
import { startHost } from "./helper/host";
import { setUpShop } from "./helper/newShop";
import { scan } from "./helper/scanner";
import { openShop } from "./helper/shop";

const SOAP = "8961014001230";

test("a new shop sells, loses its power, takes goods back and closes its day", async () => {
  const { page, folder, host } = await openShop({ isNew: true });
  const press = (name: string | RegExp) => page.getByRole("button", { name }).first().click();

  await setUpShop(page, "Rahat General Store");
  // Locators are looked up anew at each use, so this one still works after the restart and for
  // another user.
  const sidebar = page.getByRole("navigation", { name: "Pages" });
  const open = (name: string) => sidebar.getByRole("button", { name }).click();
  await open("Products");
  await press("Add Product");
  await page.getByLabel("Product Name").fill("Lux Soap");
  await page.getByRole("combobox", { name: "Category" }).click();
  await page.keyboard.type("Personal");
  await page.keyboard.press("Enter");
  await page.getByLabel("Barcode").fill(SOAP);
  await page.getByLabel("Cost").fill("118");
  await page.getByLabel("Selling Price").fill("140");
  await page.getByLabel("Stock, row 1", { exact: true }).fill("12");
  await page.keyboard.press("F12");
  await page.getByText("Product added").waitFor();

  await open("Settings");
  await page.getByRole("tab", { name: "User Management" }).click();
  await press("Add User");
  await page.getByLabel("Full Name").fill("Zara Kiran");
  await page.getByLabel("Username").fill("zara");
  // A temporary password, which is why the first sign-in below stops to ask for one of her own.
  await page.getByLabel("Temporary password").fill("till-22");
  await press("Add User");
  await page.getByRole("row", { name: /Zara Kiran/ }).waitFor();

  await open("POS Sales");
  // A scan arrives as key presses, so the sales screen has to be there before the first one.
  await page.getByText("Cart is empty").waitFor();
  await scan(page, SOAP);
  await scan(page, SOAP);
  await page.keyboard.press("F12");
  const invoice = page.getByRole("dialog", { name: "Sale invoice" });
  // Two soaps at 140 make 280, and 5 percent tax brings the bill to 294.
  await invoice.frameLocator("iframe").getByText("Rs. 294").waitFor();

  // SIGKILL leaves the host no chance to finish or tidy up, as in a power cut. The goods, the user
  // and the bill must already be on the disk.
  host.kill("SIGKILL");
  // The kill merely sends the signal. The new host must not open the folder while the old process
  // still holds it.
  await once(host, "exit");
  await page.goto(await startHost(folder).ready);

  await press(/^Sign in as Cashier/);
  await page.getByLabel("Username", { exact: true }).fill("zara");
  await page.getByLabel("Password", { exact: true }).fill("till-22");
  await press("Sign In");
  await page.getByText("Choose your own password").waitFor();
  // Typed without naming a field: the dialog must have put the cursor into the first one, and Tab
  // must lead to the second.
  await page.keyboard.type("my-own-secret");
  await page.keyboard.press("Tab");
  await page.keyboard.type("my-own-secret");
  await page.keyboard.press("Enter");

  const account = page.getByRole("button", { name: /^Account menu/ });
  await account.filter({ hasText: "Zara Kiran" }).waitFor();
  expect(await page.getByText("Rahat General Store").first().isVisible()).toBe(true);
  // Counting doesn't wait, so it comes after the account menu has shown that the cashier's screen
  // is there.
  expect(await sidebar.getByRole("button", { name: "Activity Log" }).count()).toBe(0);
  await open("POS Sales");
  await page.getByText("Cart is empty").waitFor();
  // One soap this time, 147 with tax, as the second bill of the shop.
  await scan(page, SOAP);
  await page.keyboard.press("F12");
  await invoice.waitFor();
  await page.keyboard.press("Enter");

  await account.click();
  await page.getByRole("menuitem", { name: "Logout" }).click();
  await page.getByRole("dialog", { name: "Logout" }).getByRole("button", { name: "Logout" }).click();
  await press(/^Sign in as Administrator/);
  await page.getByLabel("Username", { exact: true }).fill("amina");
  await page.getByLabel("Password", { exact: true }).fill("Blue-kettle-41");
  await press("Sign In");
  await press("Remind me at next sign-in");

  await open("POS Sales");
  await page.getByText("Cart is empty").waitFor();
  await page.keyboard.press("F11");
  await page.getByRole("dialog", { name: "Return an item" }).waitFor();
  // The number of the bill is scanned like a barcode. It is the cashier's bill, so the return
  // takes back her one soap.
  await scan(page, "INV-2");
  await page.getByRole("dialog", { name: "Return order" }).waitFor();
  await scan(page, SOAP);
  await page.keyboard.press("F12");
  await page.getByRole("dialog", { name: "Confirm return" }).waitFor();
  await page.keyboard.press("Enter");
  await page.getByRole("dialog", { name: "Return saved" }).waitFor();
  await page.keyboard.press("Escape");

  await open("Day Close");
  // The first bill brought 294, the second 147, and the return paid 147 out again, so 294 must lie
  // in the drawer.
  await page.getByLabel("Counted cash").fill("294");
  await press("Close day");
  // A shop that is set up after midnight begins with the new day, and is asked before it closes that one so early.
  if (new Date().getHours() < 4) await press("Close anyway");
  await page.getByRole("row", { name: /Amina Khan/ }).waitFor();
});
