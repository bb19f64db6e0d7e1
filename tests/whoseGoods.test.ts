/*
 * Serves one customer after another at the same till, with nearly every button double-clicked, and
 * checks that nothing chosen for one slips onto the bill of the next. That concerns the customer
 * on account, the wholesale rates, a card payment and the credit of an exchange. The till asks
 * before it completes such a bill, and the test answers once with the next customer and once with
 * the same. Bills and ledger are read from the store after each answer. The newest bill comes
 * first, and later steps count on those made earlier.
 */
import type { Locator, Page } from "playwright-core";
import { expect, test } from "vitest";
import type { LedgerEntry } from "../shared/records/ledger";
import type { SaleOrder } from "../shared/records/sale";
import { scan } from "./helper/scanner";
import { answerStop, finishSale, open, putInCart, sell, stored } from "./helper/screens";
import { openShop } from "./helper/shop";

/**
 * The soap has a wholesale price of 0 and therefore gets no such attribute below; the phones
 * differ by 10,000 between the two rates.
 */
const PHONE = { barcode: "8961014001230", price: 250_000, wholesale: 240_000 };
const OTHER_PHONE = { ...PHONE, barcode: "8961014001247" };
const SOAP = { barcode: "8961014001254", price: 770, wholesale: 0 };
const goods = [PHONE, OTHER_PHONE, SOAP];
const entries = {
  pos_tax_enabled: false,
  pos_products: goods.map((_, place) => ({
    ...{ id: 1001 + place, name: ["White Phone", "Black Phone", "Soap"][place], status: "Active" },
  })),
  pos_variants: goods.map(({ barcode, price, wholesale }, place) => ({
    ...{ id: 1 + place, productId: 1001 + place, sku: barcode, barcode, price, cost: 60, stock: 50, lowStockLimit: 0 },
    attributes: wholesale ? { wholesale_price: String(wholesale) } : {},
  })),
  pos_customers: [{ id: 1, name: "Bilal", phone: "03001234567", status: "Active", creditLimit: 0 }],
  pos_ledger_txns: [
    { ...{ id: "old", date: "2026-02-03", party: "customer", partyId: "1", type: "sale" }, debit: 5_000, credit: 0 },
  ],
};

/** As whoever double-clicks everything. */
const press = (place: Page | Locator, name: string | RegExp) =>
  place.getByRole("button", { name }).first().dblclick({ delay: 40 });

test("a cashier who double-clicks everything puts nobody's goods on another customer's bill", async () => {
  const { page } = await openShop({ as: "manager", entries });
  const bills = () => stored<SaleOrder[]>(page, "pos_completed_orders");
  const summary = page.getByRole("region", { name: "Order summary" });
  const question = page.getByRole("dialog", { name: "Still the same customer?" });
  // The dialog lists what was chosen before these goods came into the cart, so an exact list also
  // proves that nothing else is asked about.
  const chosen = () => question.getByRole("listitem").allInnerTexts();
  await open(page, "POS Sales");
  await sell(page, SOAP.barcode);

  // Bilal pays something on his account, and leaves.
  await press(summary, "Credit");
  await page.keyboard.type("bilal");
  await press(summary, /Bilal/);
  const onAccount = summary.getByRole("checkbox", { name: "Credit (on account)" });
  expect(await onAccount.isChecked()).toBe(true);
  await summary.getByLabel("Receive", { exact: true }).fill("200");
  await press(summary, /^Receive$/);
  await page.getByText("Rs. 200 received from Bilal").waitFor();
  const entriesOf = async () => (await stored<LedgerEntry[]>(page, "pos_ledger_txns")).length;
  // The old debt and one payment make 2. A second click on Receive that counted would make 3.
  expect(await entriesOf()).toBe(2);

  await putInCart(page, SOAP.barcode);
  await press(summary, /^Complete Sale/);
  expect(await chosen()).toEqual(["Customer Bilal, on account"]);
  // The second click on Complete Sale must not answer the question that the first one opened. The
  // test therefore reads the question, waits, and answers only then.
  await page.waitForTimeout(750);
  await press(question, "Next customer");
  // "Next customer" just takes the account off the bill. The sale needs another F12, so there is
  // still the first bill alone.
  expect(await bills()).toHaveLength(1);
  await answerStop(page, "Taken off the bill. It comes to Rs. 770 now.", "F12");
  await finishSale(page);
  expect(await bills()).toMatchObject([{ total: 770, paymentMethod: "Cash" }, {}]);
  // The soap was paid in cash: the bill names no customer, and his ledger hasn't grown.
  expect([(await bills())[0]?.customerId, await entriesOf()]).toEqual([undefined, 2]);

  // A shopkeeper takes the black one instead, at his rates and by card.
  await putInCart(page, PHONE.barcode);
  await summary.getByRole("checkbox", { name: "Wholesale rates" }).check();
  await summary.getByRole("button", { name: "Split" }).click();
  await summary.getByLabel("Card").fill("100000");
  await press(page, "Remove White Phone");
  // Removing the white phone emptied the cart, but rates and card amount stayed. With the next
  // goods they could belong to somebody else, so the till asks.
  await putInCart(page, OTHER_PHONE.barcode);
  await press(summary, /^Complete Sale/);
  expect(await chosen()).toEqual(["Wholesale rates", "Card payment of Rs. 100,000"]);
  await page.waitForTimeout(750);
  await press(question, "Same customer");
  await finishSale(page);
  // At the wholesale rate of 240,000, the card pays 100,000 and the remaining 140,000 is cash. The
  // empty objects fix the number of bills at three.
  expect(await bills()).toMatchObject([{ total: 240_000, payments: { card: 100_000, cash: 140_000 } }, {}, {}]);

  // Somebody exchanges soap while the next customer's phone lies on the counter.
  await putInCart(page, PHONE.barcode);
  await page.keyboard.press("F11");
  await page.getByRole("dialog", { name: "Return an item" }).waitFor();
  // The last in the list is the oldest bill, the soap sold at the very beginning.
  await scan(page, String((await bills()).at(-1)?.id));
  await page.getByRole("dialog", { name: "Return order" }).waitFor();
  await scan(page, SOAP.barcode);
  await press(page, "Return & Exchange");
  const used = summary.getByRole("checkbox", { name: "Use for this sale" });
  await used.waitFor();
  // The phone was in the cart before the exchange, so the credit is offered but not ticked, and no
  // bill has come of it.
  expect([await used.isChecked(), (await bills()).length]).toEqual([false, 3]);

  // Its owner goes to the shelf, and the credit waits.
  await press(summary, "Clear");
  await page.getByText("Cart is empty").waitFor();
  await used.check();
  // The tick set by hand doesn't outlast F7 either, though the credit stays on offer. The next
  // soap is thus charged in full, 770, with no exchange on its bill.
  await page.keyboard.press("F7");
  await expect.poll(() => used.isChecked()).toBe(false);
  await sell(page, SOAP.barcode);
  const [last] = await bills();
  expect([last?.total, last?.exchange]).toEqual([770, undefined]);
  expect(await used.isVisible()).toBe(true);
});
