/*
 * Follows a customer's debt through the screens that show it: the sale, the customer list, the
 * ledger, the receipt and the day close. Both tests start from an opening debt in the ledger and
 * change it by sales, payments and, in the second, an adjustment. The running balances in the
 * ledger are then compared row by row, so a wrong amount and a wrong order are both noticed. Tax
 * is off, which keeps each sum to plain prices and payments.
 */
import { expect, test } from "vitest";
import { PASSWORD } from "./helper/accounts";
import { scan } from "./helper/scanner";
import { answerStop, open, press } from "./helper/screens";
import { openShop } from "./helper/shop";

/**
 * The debt comes from the opening entry alone: 1,020, as the customer record itself holds no
 * balance. The one article costs 340.
 */
const entries = {
  pos_tax_enabled: false,
  pos_products: [{ id: 1001, name: "Soap", status: "Active", attributes: {} }],
  pos_variants: [{ id: 1, productId: 1001, sku: "89610001", price: 340, cost: 290, stock: 5, status: "Active" }],
  pos_customers: [{ id: 1, name: "Bilal Khan", phone: "03001234567", status: "Active", creditLimit: 0 }],
  pos_ledger_txns: [
    { id: "L", party: "customer", partyId: "1", type: "opening", date: "2026-01-02", debit: 1020, credit: 0 },
  ],
};

test("what a customer owes is the same on every screen and on the receipt, also after a payment in another tab", async () => {
  const { page } = await openShop({ as: "admin", entries });
  await page.getByRole("button", { name: "Remind me at next sign-in" }).click();
  // A click with Control, or Command on a Mac, opens the page in a further tab of the program and
  // leaves the sale in its own.
  const openTab = (name: string) =>
    page.getByRole("button", { name, exact: true }).click({ modifiers: ["ControlOrMeta"] });
  await openTab("POS Sales");
  await page.getByRole("combobox", { name: "Search or scan a product" }).click();
  await page.keyboard.type("89610001");
  await page.keyboard.press("Enter");
  await page.getByRole("button", { name: /^Walk-in customer/ }).press("Enter");
  await page.keyboard.type("bilal");
  await page.keyboard.press("Enter");
  await page.getByRole("checkbox", { name: "Credit (on account)" }).press("Space");
  await page.getByText("owes Rs. 1,020").waitFor();

  await openTab("Customers");
  await page.getByRole("row", { name: "Bilal Khan" }).getByText("Rs. 1,020").waitFor();
  await page.getByPlaceholder("Search by name, phone, or ID — Enter: Receive Payment").press("Enter");
  await page.getByText("Outstanding").waitFor();
  await page.keyboard.type("20");
  await page.keyboard.press("Enter");
  // The payment of 20 lowers 1,020 to 1,000. The open sale in the other tab was loaded before
  // that, and must show the new figure when it is returned to.
  await page.getByRole("row", { name: "Bilal Khan" }).getByText("Rs. 1,000").waitFor();

  await page.getByRole("tab", { name: "POS" }).click();
  await page.getByText("owes Rs. 1,000").waitFor();
  await page.keyboard.press("F12");
  const receipt = page.getByRole("dialog", { name: "Sale invoice" }).frameLocator("iframe");
  // The debt after the sale, 1,000 + 340. With the figure from before the payment it would read
  // 1,360.
  await receipt.getByText("Rs. 1,340").waitFor();
  await page.keyboard.press("Enter");

  await page.getByRole("tab", { name: "Customers" }).first().click();
  await page.getByRole("row", { name: "Bilal Khan" }).getByText("Rs. 1,340").waitFor();
  await page.getByRole("link", { name: "Ledger" }).click();
  await page.getByText("Rs. 1,340 DR").waitFor();
  // Takes the last cell of each row, as the cells of a row are parted by tabs in its text, and
  // leaves out the first row, which is the heading.
  const balances = async () => {
    const rows = await page.getByRole("table", { name: "Transaction History" }).getByRole("row").allInnerTexts();
    return rows.slice(1).map((row) => row.split("\t").at(-1));
  };
  await expect.poll(balances).toEqual(["Rs. 1,020", "Rs. 1,000", "Rs. 1,340"]);
});

test("a family buys on account, pays more than the bill and is let off a part, and ledger, list, papers and drawer agree", async () => {
  const MILK = "89610002";
  // Both names begin alike and the shorter one is listed second. Typing it in full must pick that
  // customer, whose debt of 4,000 tells the two apart.
  const family = (id: number, name: string) => ({ id, name, phone: "", status: "Active", creditLimit: 0 });
  const { page } = await openShop({
    as: "cashier",
    entries: {
      pos_tax_enabled: false,
      pos_products: [{ id: 1002, name: "Milk", status: "Active", attributes: {} }],
      pos_variants: [{ id: 2, productId: 1002, sku: MILK, price: 290, cost: 250, stock: 5, status: "Active" }],
      pos_customers: [family(1, "Ali Raza"), family(2, "Ali")],
      pos_ledger_txns: [
        { id: "L", party: "customer", partyId: "2", type: "opening", date: "2026-01-02", debit: 4000, credit: 0 },
      ],
    },
  });
  const notice = (text: string) => page.locator(".toasts li", { hasText: text }).waitFor();

  await open(page, "POS Sales");
  await page.getByText("Cart is empty").waitFor();
  await scan(page, MILK);
  await press(page, /^Walk-in customer/);
  await page.keyboard.type("ali", { delay: 90 });
  await page.keyboard.press("Enter");
  await page.getByText("owes Rs. 4,000").waitFor();
  await page.getByRole("checkbox", { name: "Credit (on account)" }).press("Space");
  // The bill is 290, so 2,000 is 1,710 too much. The sale is stopped, and the surplus has to be
  // entered apart as a payment on the debt.
  await page.getByLabel("Paid now (cash)").fill("2000");
  await page.keyboard.press("F12");
  await answerStop(page, "Paid now is Rs. 1,710 more than the bill.", "Escape");
  await page.getByLabel("Paid now (cash)").fill("290");
  await page.getByLabel("Receive", { exact: true }).fill("1710");
  await page.getByLabel("Receive", { exact: true }).press("Enter");
  await notice("Rs. 1,710 received from Ali");
  await page.keyboard.press("F12");
  const receipt = page.getByRole("dialog", { name: "Sale invoice" }).frameLocator("iframe");
  // The debt after the payment, 4,000 − 1,710 = 2,290. The bill itself is paid in full and leaves
  // it as it was.
  await receipt.getByText("Rs. 2,290").last().waitFor();
  await page.keyboard.press("Enter");

  // Used twice, first by the cashier and then by the administrator. The first save doesn't go
  // through, because an adjustment can raise or lower a debt: the page explains the credit, which
  // is then chosen before saving again.
  const letOff = async () => {
    await open(page, "Customers");
    await page.getByRole("link", { name: "Ledger of Ali", exact: true }).click();
    await press(page, "Add Transaction");
    await page.getByRole("combobox", { name: "Type" }).selectOption("Adjustment");
    await page.getByLabel("Description").fill("Let off for Eid");
    await page.getByLabel("Amount (Rs.)").fill("290");
    await press(page, "Save Transaction");
    await page.getByText("a credit lowers what the customer owes").waitFor();
    await press(page, "Credit (Receipt)");
    await press(page, "Save Transaction");
  };
  await letOff();
  await notice("Only a manager or the administrator can lower a debt without money.");
  // The refused form is still open and has to be closed before the account menu is used.
  await press(page, "Cancel");

  await press(page, /^Account menu/);
  await page.getByRole("menuitem", { name: "Logout" }).click();
  await page.getByRole("dialog", { name: "Logout" }).getByRole("button", { name: "Logout" }).click();
  await press(page, /^Sign in as Administrator/);
  await page.getByLabel("Username", { exact: true }).fill("admin");
  await page.getByLabel("Password", { exact: true }).fill(PASSWORD);
  await press(page, "Sign In");
  await press(page, "Remind me at next sign-in");
  await letOff();
  // The same adjustment is accepted from the administrator: 2,290 − 290 = 2,000.
  await page.getByText("Rs. 2,000 DR").waitFor();

  // The print styles are switched on to check the paper version, whose heading and rows are read
  // as they would be printed, and switched off again before the next screen is used.
  await page.emulateMedia({ media: "print" });
  await page.getByRole("heading", { name: "Customer Ledger — Ali" }).waitFor();
  const rows = await page.getByRole("table", { name: "Transaction History" }).getByRole("row").allInnerTexts();
  const balances = rows.slice(1).map((row) => row.split("\t").at(-1));
  // Five rows: the opening debt, minus 1,710 received, plus the bill of 290, minus the 290 paid
  // for it, minus the 290 let off. The cashier's refused attempt has left no row.
  expect(balances).toEqual(["Rs. 4,000", "Rs. 2,290", "Rs. 2,580", "Rs. 2,290", "Rs. 2,000"]);
  await page.emulateMedia({ media: "screen" });

  await open(page, "Customers");
  await page.getByRole("row", { name: /C002 Ali .*Rs\. 2,000/ }).waitFor();
  // The customer with the similar name must still owe nothing, which shows that no entry went to
  // the wrong account.
  await page.getByRole("row", { name: /C001 Ali Raza .*Rs\. 0/ }).waitFor();
  await open(page, "Day Close");
  // The drawer holds 1,710 + 290 = 2,000. The amount let off brought no money and must not count.
  // That the remaining debt is also 2,000 is a coincidence of the figures.
  await page.getByText("Expected cash").locator("..").getByText("Rs. 2,000").waitFor();
});
