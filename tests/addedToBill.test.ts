/*
 * Sells one product on account, reopens the stored bill from Orders and adds two more goods by
 * scanner. The added goods must take the customer's credit price instead of the counter price, and
 * the one that needs a prescription must hold up saving until its details are recorded. The last
 * step reads the bill back from the store rather than from the screen.
 */
import { expect, test } from "vitest";
import type { SaleOrder } from "../shared/records/sale";
import { scan } from "./helper/scanner";
import { answerStop, finishSale, open, press, putInCart, stored } from "./helper/screens";
import { openShop } from "./helper/shop";

const DAP = "8961014001230";
const UREA = "8961014001247";
const SYRUP = "8961014001254";
/**
 * The place in the list joins a product to its variant: the second name gets product 1002, and the
 * second barcode gets variant 2 with productId 1002. Both lists must therefore keep the same
 * order.
 */
const entries = {
  pos_tax_enabled: false,
  pos_products: ["DAP", "Urea", "Cough Syrup"].map((name, place) => ({
    ...{ id: 1001 + place, name, status: "Active" },
    attributes: name === "Cough Syrup" ? { rx_required: "Yes" } : {},
  })),
  pos_variants: [DAP, UREA, SYRUP].map((barcode, place) => ({
    ...{ id: 1 + place, productId: 1001 + place, sku: barcode, barcode, price: 4_600, cost: 60, stock: 50 },
    ...{ lowStockLimit: 0, attributes: { udhaar_price: "5000" } },
  })),
  pos_customers: [{ id: 1, name: "Bilal", phone: "03001234567", status: "Active", creditLimit: 0 }],
};

test("what a customer fetches for his saved bill costs the credit price on account, and needs its prescription", async () => {
  const { page } = await openShop({ as: "manager", entries });
  await open(page, "POS Sales");
  await putInCart(page, DAP);
  await press(page, /^Walk-in customer/);
  await page.keyboard.type("bilal");
  await page.keyboard.press("Enter");
  await page.getByRole("checkbox", { name: "Credit (on account)" }).check();
  await page.keyboard.press("F12");
  await finishSale(page);

  await open(page, "Orders");
  await press(page, /^INV-1/);
  await press(page, "Edit Bill");
  await page.getByLabel(/^Cart item /).waitFor();
  await scan(page, UREA);
  // Each added line counts at udhaar_price 5,000, not at price 4,600, so the account grows by
  // 5,000 and then by 10,000. With the 5,000 of the first sale the bill ends at 15,000.
  await page.getByText("Account change: Rs. 5,000").waitFor();
  await scan(page, SYRUP);
  await page.getByText("Account change: Rs. 10,000").waitFor();
  await page.keyboard.press("F12");
  await answerStop(page, "Prescription required: Cough Syrup", "Escape");
  // The cursor stands where the patient is missing.
  await page.keyboard.type("Nadia");
  await page.getByLabel("Doctor name").fill("Imran");
  await page.keyboard.press("Enter");
  await page.getByText("Prescription recorded ✓").waitFor();
  await page.keyboard.press("F12");
  await page.getByText("Customer account increases by Rs. 10,000").waitFor();
  // Nobody has read it sooner: such a press counts for nothing.
  await page.waitForTimeout(750);
  await press(page, "Confirm & save bill");
  await finishSale(page);

  const [bill] = await stored<SaleOrder[]>(page, "pos_completed_orders");
  expect(bill).toMatchObject({ total: 15_000, items: [{}, { price: 5_000 }, { rxInfo: { patient: "Nadia" } }] });
});
