/*
 * Sets up a shared shop through its screens, once from two new PCs and once from a PC that has
 * already sold. In both, the server is configured and started, a counter is created, and pair
 * connects a PC to it while the owner's page approves. Once the main PC is paired, changeToOwner
 * replaces its own account with the shared one, a cashier signs in on the second PC, and bills are
 * sold. Later steps rely on the port, counters and accounts of earlier ones, so their order
 * matters.
 */
import type { ChildProcess } from "node:child_process";
import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { testPort } from "../host/shopServer/testPort";
import type { Variant } from "../shared/records/product";
import { PASSWORD } from "./helper/accounts";
import { startHost, stopHost, temporaryFolder } from "./helper/host";
import { finishSale, open, press, putInCart, stored } from "./helper/screens";
import { dropDatabase, signIn } from "./helper/sharedShop";
import { openShop } from "./helper/shop";

const SOAP = "8961014001230";

/**
 * Ties the helpers to one page, so that a test reads as what the owner or the cashier does. see
 * takes the first match, because a text may stand in several places.
 */
const handsOn = (page: Page) => ({
  press: (name: string | RegExp) => press(page, name),
  see: (text: string | RegExp) => page.getByText(text).first().waitFor(),
  open: (name: string) => open(page, name),
});

/** Makes a PC a counter. The owner, who looks at the server's panel, approves it. */
async function pair(page: Page, owner: Page, { counter, port }: { counter: string; port: number }) {
  // The server has to be running and the counter on offer before this. owner has to show the panel
  // that takes the approval code; on the server PC both pages are the same.
  const { press, see } = handsOn(page);
  await page.getByLabel("Shop server address").first().fill(`https://127.0.0.1:${port}`);
  await press(/^Connect( and compare the server code)?$/);
  // The server PC itself compares its own code, and asks nobody.
  if (page !== owner) await press("Yes, the codes match");
  await page.getByLabel("Counter created on the server PC").selectOption(counter);
  await press("Ask the administrator for approval");
  // The PC that asks shows six digits, and the owner types them into the field on the panel.
  const code = await page
    .locator("section", { hasText: "Approval code for" })
    .getByText(/^\d{6}$/)
    .last()
    .innerText();
  await owner.getByRole("textbox", { name: /^Code shown on/ }).fill(code);
  await handsOn(owner).press("Approve");
  await press("Connect this PC");
  // Either text ends the pairing, since a PC may go straight on to its sign-in.
  await see(/Pairing and shop connection setup completed|Enter Credentials/);
}

/** The owner leaves this PC's own account, and comes back with the one of the shared shop. */
async function changeToOwner(page: Page, password: string) {
  const { press } = handsOn(page);
  await press(/^Account menu/);
  await page.getByRole("menuitem", { name: "Logout" }).click();
  // The menu item opens a dialog that asks again, so this press is looked for in there.
  await page.getByRole("dialog").getByRole("button", { name: "Logout" }).click();
  await press(/Administrator/);
  await signIn(page, "owner", password);
  await press("Remind me at next sign-in");
}

async function choosePassword(page: Page) {
  await handsOn(page).see("Choose your own password");
  // No field is clicked: the first has to have the focus already, Tab has to lead to the second,
  // and Enter has to send the form.
  await page.keyboard.type("my-own-secret");
  await page.keyboard.press("Tab");
  await page.keyboard.type("my-own-secret");
  await page.keyboard.press("Enter");
}

/** Answers the number of the bill. */
async function sell(page: Page): Promise<string> {
  await open(page, "POS Sales");
  await putInCart(page, SOAP);
  await page.keyboard.press("F12");
  const receipt = page.getByRole("dialog", { name: "Sale invoice" }).frameLocator("iframe");
  const number = await receipt
    .getByText(/INV-\d/)
    .first()
    .innerText();
  // As on a single PC, where nobody has set a tax either.
  await receipt.getByText("Tax (5%)").waitFor();
  await page.keyboard.press("Escape");
  // Cuts the number out of the text around it, such as INV-2-1 or INV-43. If nothing fits, the
  // whole text is returned, and the caller's comparison shows it.
  return /INV-[\d-]+/.exec(number)?.[0] ?? number;
}

// Two new PCs become one shop, by what their screens say alone.
test("an owner sets up the main server, and a cashier sells on a second PC", async () => {
  const port = testPort();
  const [main, second] = await Promise.all([openShop({ isNew: true }), openShop({ isNew: true })]);
  dropDatabase(main);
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
  await main.page.getByLabel("Private HTTPS port").fill(String(port));
  await owner.press("Verify and save");
  await owner.see("Verified server settings saved");
  await owner.press("Open this step");
  await main.page.getByLabel("Owner username").fill("owner");
  await main.page.getByLabel("New owner password").fill("Green-kettle-7");
  await owner.press("Prepare initial shop owner");
  await owner.see("Initial shop owner created.");
  await owner.press("Use certificate files instead…");
  // The address that pair uses, too, because a certificate holds for the address it was made for.
  await main.page.getByLabel("This PC's network address").fill("127.0.0.1");
  await owner.press("Create shop certificate");
  // Whoever has done a step finds the keyboard at the next one.
  const goOn = (name: string) =>
    main.page.locator(":focus").and(main.page.getByRole("button", { name })).press("Enter");
  // The locator fits a button only while that button has the focus. If the focus stayed behind,
  // the press would wait and then fail.
  await goOn("Start shop server");
  await owner.see("Status: Running");
  await goOn("Open this step");

  // The server PC is its own first counter, so here one page both asks and approves.
  await pair(main.page, main.page, { counter: "Main PC", port });
  await main.page.getByLabel("New counter name").fill("Counter 2");
  await owner.press("Create counter");
  await owner.see("Created · waiting for a PC");
  await second.page.getByText("Additional Counter").click();
  await cashier.press("Continue");
  await pair(second.page, main.page, { counter: "Counter 2", port });

  // From now on the owner works with the shared shop.
  await changeToOwner(main.page, "Green-kettle-7");
  await owner.open("Settings");
  await main.page.getByRole("tab", { name: "System" }).click();
  // The cashier belongs to Counter 2 and gets a temporary password, which is why choosePassword
  // follows the first sign-in.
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
  await choosePassword(second.page);
  // Counter 2 numbers its bills in a series of its own, from 1.
  expect(await sell(second.page)).toBe("INV-2-1");

  await owner.open("Orders");
  await owner.see("INV-2-1");
});

/**
 * The records of a shop that worked on one PC, with fractions in stock and amounts that must
 * survive the transfer. One order of 2 × 140.35 = 280.70 went on credit and stands in the ledger
 * as the customer's debit; a supplier has a credit of 1000.01. The last bill is INV-41 and the
 * counter stands at 42, the number for the next one.
 */
const OLD_SHOP = {
  pos_products: [{ id: 1, name: "Lux Soap", category: "Personal", status: "Active" }],
  pos_variants: [
    {
      id: 1,
      productId: 1,
      sku: "LS",
      barcode: SOAP,
      price: 140.35,
      cost: 118.35,
      stock: 12.5,
      godownStock: 4,
      attributes: {},
    },
  ],
  pos_customers: [{ id: 1, name: "Ahmed Raza", phone: "03001234567", creditLimit: 5000 }],
  pos_suppliers: [{ id: 1, name: "Meadow Traders", phone: "" }],
  pos_completed_orders: [
    {
      ...{
        id: "INV-41",
        cashier: "Sana Malik",
        subtotal: 280.7,
        discount: 0,
        tax: 0,
        total: 280.7,
        status: "completed",
      },
      items: [{ cartId: "1", productId: 1, name: "Lux Soap", quantity: 2, price: 140.35 }],
      ...{ paymentMethod: "Credit", customerId: 1, time: "2026-03-09T10:00:00.000Z", businessDate: "2026-03-09" },
    },
  ],
  pos_ledger_txns: [
    {
      id: "L1",
      party: "customer",
      partyId: 1,
      date: "2026-03-09",
      type: "sale",
      refNo: "INV-41",
      debit: 280.7,
      credit: 0,
    },
    {
      id: "L2",
      party: "supplier",
      partyId: 1,
      date: "2026-03-09",
      type: "opening",
      refNo: "",
      debit: 0,
      credit: 1000.01,
    },
  ],
  pos_invoice_counter: "42",
  pos_categories: ["Personal", "Eid specials"],
};

test("a shop that sold on one PC moves to the server by the panels, and two counters sell on", async () => {
  const port = testPort();
  const answer = join(await temporaryFolder(), "answer");
  await writeFile(answer, await temporaryFolder());
  const main = await openShop({ entries: OLD_SHOP, as: "admin", dialogs: answer });
  dropDatabase(main);
  const { page } = main;
  const owner = handsOn(page);
  // Whatever network the tests run in.
  await page.evaluate(() => window.posCounter?.serverTls({ op: "generate", host: "127.0.0.1" }));

  await owner.press("Remind me at next sign-in");
  await owner.open("POS Sales");
  // This bill stays on hold through the whole upgrade and is sold after it.
  await putInCart(page, SOAP);
  await owner.press("Hold");
  await owner.see("Cart is empty");
  const openSystem = async () => {
    await owner.open("Settings");
    await page.getByRole("tab", { name: "System" }).click();
  };
  /** The program is closed, and opened again by somebody who takes the new account for the present one. */
  const openAgain = async (host: ChildProcess) => {
    // The new host works on the same folder, so what was done so far has to come from there.
    await stopHost(host);
    const next = startHost(main.folder);
    await page.goto(await next.ready);
    await owner.press(/Administrator/);
    // The new account isn't accepted yet, and the message says to sign in as before; the old one
    // then works.
    await signIn(page, "owner", "Green-kettle-7");
    await owner.see("Until this PC is connected (step 5), sign in as before.");
    await signIn(page, "admin", PASSWORD);
    await owner.press("Remind me at next sign-in");
    await openSystem();
    // The next call has to stop this process, since main.host has ended.
    return next.process;
  };
  await openSystem();
  await owner.press("Start upgrade");
  await owner.see("1 bill is on hold. It can be sold again after the upgrade.");
  await owner.press("Yes, start upgrade");
  await page.getByLabel("Private HTTPS port").fill(String(port));
  await owner.press("Verify and save");
  await owner.see("Step 2: enter the owner username");
  // Her old name stands there already, and the keyboard with it: typing replaces it, also after a press of the mouse.
  await page.locator(":focus").and(page.getByLabel("Owner username")).click();
  // Waits until the old name is selected. Typed any sooner, the new name could be added to it.
  await expect.poll(() => page.evaluate(() => getSelection()?.toString())).toBe("admin");
  await page.keyboard.type("owner");
  await owner.see("You will sign in as owner.");
  await page.getByLabel("New owner password", { exact: true }).fill("Green-kettle-7");
  await page.getByLabel("Confirm new owner password").fill("Green-kettle-7");
  await owner.press("Prepare initial shop owner");
  // The same line is looked for after the owner is made and again after both restarts, as proof
  // that the step was kept.
  const hasOwner = () => owner.see("Server administrator: owner, with the password given when it was made");
  await hasOwner();
  await owner.press("Next: preview transfer →");
  await page.getByRole("heading", { name: "Transfer review" }).waitFor();

  const host = await openAgain(main.host);
  expect(await page.getByText("on hold").count()).toBe(0);
  await owner.press("← Back");
  await hasOwner();
  await owner.press("Next: preview transfer →");
  await page.getByRole("checkbox", { name: "Sana Malik (cashier → Cashier)" }).check();
  // Choosing the cashier alone isn't enough: the permissions have to be reviewed with a temporary
  // password, and the review ticked, before the transfer.
  await owner.see("First press “Review shared cashier permissions”");
  await page.getByLabel("New temporary password").fill("till-11");
  await owner.press("Review shared cashier permissions");
  await page.getByRole("checkbox", { name: /^I reviewed/ }).check();
  await owner.press("Transfer and verify");
  // The text would also fit a section around this one, so the last match is taken.
  const sums = page.locator("section", { hasText: "Verified counts and totals" }).last();
  await sums.waitFor();
  // The figures follow from OLD_SHOP: stock 12.5, godown 4, twice 280.70, which is both the
  // order's total and the customer's debit, and the supplier's credit of 1000.01.
  expect((await sums.locator("dd").allInnerTexts()).join()).toBe(
    ["12.500", "4.000", "PKR 280.70", "PKR 280.70", "PKR 1,000.01"].join(),
  );
  await owner.press("Confirm switch to Server + Main PC");
  await owner.see("Start the shop server below");

  await openAgain(host);
  await hasOwner();
  await owner.press("Start server");
  await owner.see("Status: Running");
  await page.getByLabel("New counter name").fill("Counter 2");
  await owner.press("Create counter");
  await owner.press("Next: pair this PC →");
  // Nobody is led past the last press of the pairing.
  expect(await page.getByRole("button", { name: "Next: verify connection →" }).isDisabled()).toBe(true);
  await pair(page, page, { counter: "Main PC", port });
  await owner.press("Close, continue later");
  // With this PC paired, the account that was refused in openAgain is accepted.
  await changeToOwner(page, "Green-kettle-7");
  await owner.open("Settings");
  await page.getByRole("tab", { name: "System" }).click();
  await owner.press("Next: pair this PC →");
  await owner.press("Next: verify connection →");
  await owner.press("Verify this PC connection and finish");
  await owner.see("The shop server is set up.");

  await owner.open("POS Sales");
  await owner.press(/^Hold/);
  // Enter takes up the held bill. Its line has to be in the cart before F12 can sell it.
  await page.keyboard.press("Enter");
  await page
    .getByLabel(/^Cart item /)
    .first()
    .waitFor();
  await page.keyboard.press("F12");
  await finishSale(page);
  // pair needs the owner's panel in view to approve the second PC.
  await openSystem();

  // The next morning: somebody sells on a second PC, and somebody on the old one.
  const second = await openShop({ isNew: true });
  await second.page.getByText("Additional Counter").click();
  await handsOn(second.page).press("Continue");
  await pair(second.page, page, { counter: "Counter 2", port });
  await page.getByLabel("Cashier username").fill("zara");
  await page.getByLabel("Temporary password", { exact: true }).fill("till-22");
  await page.getByLabel("Counter", { exact: true }).selectOption("Counter 2");
  await owner.press("Add cashier");
  await owner.see("Cashier “zara” added.");
  await signIn(second.page, "zara", "till-22");
  await choosePassword(second.page);
  expect(await sell(second.page)).toBe("INV-2-1");
  // The old PC goes on with its old series: 41 was sold before the upgrade, and the held bill took
  // 42.
  expect(await sell(page)).toBe("INV-43");
  const stockOn = async ({ page }: { page: Page }) => (await stored<Variant[]>(page, "pos_variants"))[0]?.stock;
  // Three bills of one soap each: 12.5 − 3 = 9.5. Polled, because a sale reaches the other PC a
  // little later.
  await expect.poll(() => Promise.all([stockOn(main), stockOn(second)])).toEqual([9.5, 9.5]);

  await handsOn(second.page).open("POS Sales");
  await handsOn(second.page).press(/^Browse/);
  // No product has this category, so it can be chosen only if the list of categories was
  // transferred too.
  await second.page.getByLabel("Category").selectOption("Eid specials");
});
