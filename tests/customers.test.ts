import { expect, test } from "vitest";
import { openShop } from "./helper/shop";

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
  await page.getByRole("row", { name: "Bilal Khan" }).getByText("Rs. 1,000").waitFor();

  await page.getByRole("tab", { name: "POS" }).click();
  await page.getByText("owes Rs. 1,000").waitFor();
  await page.keyboard.press("F12");
  const receipt = page.getByRole("dialog", { name: "Sale invoice" }).frameLocator("iframe");
  await receipt.getByText("Rs. 1,340").waitFor();
  await page.keyboard.press("Enter");

  await page.getByRole("tab", { name: "Customers" }).first().click();
  await page.getByRole("row", { name: "Bilal Khan" }).getByText("Rs. 1,340").waitFor();
  await page.getByRole("link", { name: "Ledger" }).click();
  await page.getByText("Rs. 1,340 DR").waitFor();
  const balances = async () => {
    const rows = await page.getByRole("table", { name: "Transaction History" }).getByRole("row").allInnerTexts();
    return rows.slice(1).map((row) => row.split("\t").at(-1));
  };
  await expect.poll(balances).toEqual(["Rs. 1,020", "Rs. 1,000", "Rs. 1,340"]);
});
