import { rm } from "node:fs/promises";
import { dirname, join } from "node:path";
import type { Page } from "playwright-core";
import { test } from "vitest";
import { postgresHome } from "../host/shopServer/database/postgresHome";
import { atEnd } from "./helper/host";
import { scan } from "./helper/scanner";
import { openShop } from "./helper/shop";

const SOAP = "8961014001230";
const PORT = 40_000 + (process.pid % 20_000);

const handsOn = (page: Page) => ({
  press: (name: string | RegExp) => page.getByRole("button", { name }).first().click(),
  see: (text: string | RegExp) => page.getByText(text).first().waitFor(),
  open: (name: string) =>
    page.getByRole("navigation", { name: "Pages" }).getByRole("button", { name, exact: true }).click(),
});

async function signIn(page: Page, username: string, password: string) {
  await page.getByLabel("Username", { exact: true }).fill(username);
  await page.getByLabel("Password", { exact: true }).fill(password);
  await page.getByRole("button", { name: "Sign In" }).click();
}

// Two new PCs become one shop, by what their screens say alone: long beside the other journeys.
test("an owner sets up the main server, and a cashier sells on a second PC", { timeout: 240_000 }, async () => {
  const [main, second] = await Promise.all([openShop({ isNew: true }), openShop({ isNew: true })]);
  const database = dirname(postgresHome(join(main.folder, "shop-server")).data);
  atEnd(() => rm(database, { recursive: true, force: true }));
  const owner = handsOn(main.page);
  const cashier = handsOn(second.page);

  await main.page.getByText("Main Server + Counter").click();
  await owner.press("Continue");
  await owner.press("Yes, this is the Main Server");
  await owner.press("Get Started");
  await owner.press(/^Grocery/);
  await main.page.getByRole("checkbox", { name: "Yes, my business is Grocery" }).check();
  await main.page.getByLabel("Shop / Business Name").fill("Rahat General Store");
  await main.page.getByLabel("Owner Name").fill("Amina Khan");
  await main.page.getByPlaceholder("Phone number").fill("3001234567");
  await owner.press("Continue");
  await main.page.getByLabel("Email Address").fill("amina@example.com");
  await owner.press("Continue");
  await main.page.getByLabel("Admin Username").fill("amina");
  await main.page.getByLabel("Password").first().fill("Blue-kettle-41");
  await main.page.getByLabel("Confirm Password").fill("Blue-kettle-41");
  await owner.press("Continue");
  await owner.press("Begin Installation");
  await owner.press("Remind me at next sign-in");

  // The guide leads from step to step.
  await owner.open("Settings");
  await main.page.getByRole("tab", { name: "System" }).click();
  await owner.press("Open this step");
  await main.page.getByLabel("Private HTTPS port").fill(String(PORT));
  await owner.press("Verify and save");
  await owner.see("Verified server settings saved");
  await owner.press("Open this step");
  await main.page.getByLabel("Owner username").fill("owner");
  await main.page.getByLabel("New owner password").fill("Green-kettle-7");
  await owner.press("Prepare initial shop owner");
  await owner.see("Initial shop owner created.");
  await owner.press("Use certificate files instead…");
  await main.page.getByLabel("This PC's network address").fill("127.0.0.1");
  await owner.press("Create shop certificate");
  await owner.press("Start shop server");
  await owner.see("Status: Running");

  /** Connects a PC to the server and has the owner approve it. */
  const pair = async (page: Page, connect: string) => {
    const { press, see } = handsOn(page);
    await page.getByLabel("Shop server address").first().fill(`https://127.0.0.1:${PORT}`);
    await press(connect);
    await press("Yes, the codes match");
    await press("Ask the administrator for approval");
    const code = await page
      .locator("section", { hasText: "Approval code for" })
      .getByText(/^\d{6}$/)
      .last()
      .innerText();
    await main.page.getByRole("textbox", { name: /^Code shown on/ }).fill(code);
    await owner.press("Approve");
    await press("Connect this PC");
    await see(/Pairing and shop connection setup completed|Enter Credentials/);
  };
  await pair(main.page, "Connect and compare the server code");
  await main.page.getByLabel("New counter name").fill("Counter 2");
  await owner.press("Create counter");
  await owner.see("Created · waiting for a PC");
  await second.page.getByText("Additional Counter").click();
  await cashier.press("Continue");
  await pair(second.page, "Connect");

  // From now on the owner works with the shared shop.
  await owner.press(/^Account menu/);
  await main.page.getByRole("menuitem", { name: "Logout" }).click();
  await main.page.getByRole("dialog").getByRole("button", { name: "Logout" }).click();
  await owner.press(/Administrator/);
  await signIn(main.page, "owner", "Green-kettle-7");
  await owner.press("Remind me at next sign-in");
  await owner.open("Settings");
  await main.page.getByRole("tab", { name: "System" }).click();
  await main.page.getByLabel("Cashier username").fill("zara");
  await main.page.getByLabel("Temporary password", { exact: true }).fill("till-22");
  await main.page.getByLabel("Counter", { exact: true }).selectOption("Counter 2");
  await owner.press("Add cashier");
  await owner.see("Cashier “zara” added.");
  await owner.open("Products");
  await owner.press("Add Product");
  await main.page.getByLabel("Product Name").fill("Lux Soap");
  await main.page.getByRole("combobox", { name: "Category" }).click();
  await main.page.keyboard.type("Personal");
  await main.page.keyboard.press("Enter");
  await main.page.getByLabel("Barcode").fill(SOAP);
  await main.page.getByLabel("Cost").fill("118");
  await main.page.getByLabel("Selling Price").fill("140");
  await main.page.getByLabel("Stock, row 1", { exact: true }).fill("12");
  await main.page.keyboard.press("F12");
  await owner.see("Product added");

  await signIn(second.page, "zara", "till-22");
  await cashier.see("Choose your own password");
  await second.page.keyboard.type("my-own-secret");
  await second.page.keyboard.press("Tab");
  await second.page.keyboard.type("my-own-secret");
  await second.page.keyboard.press("Enter");
  await cashier.open("POS Sales");
  await cashier.see("Cart is empty");
  await scan(second.page, SOAP);
  await second.page.keyboard.press("F12");
  const invoice = second.page.getByRole("dialog", { name: "Sale invoice" });
  await invoice.frameLocator("iframe").getByText("Rs. 140").first().waitFor();

  await owner.open("Orders");
  await owner.see("INV-2-1");
});
