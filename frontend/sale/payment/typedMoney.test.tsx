// @vitest-environment jsdom
import { act } from "react";
import { expect, test, vi } from "vitest";
import type { SaleOrder } from "../../../shared/records/sale";
import { stockOf } from "../../catalogue/testing/goods";
import { DraftStore, TabDrafts } from "../../core/posDrafts";
import { openScreen } from "../../core/testing/openScreen";
import { saleIn } from "../draft/saleDraft";
import { POSSales } from "../screen/POSSales";
import { endStop } from "../screen/stop";

// jsdom can't lay a receipt out.
vi.mock("../receipt/ReceiptDialogBody", () => ({ ReceiptDialogBody: () => null }));

/**
 * The same customer as the stored one with id 1. Tests spread this object to turn credit on or
 * fill in what is paid.
 */
const bilal = { customerId: "1", name: "Bilal", phone: "0300", credit: false, paid: "", creditLimit: 0 };

/**
 * Opens the whole sale screen on stored data and scans one product, so each test starts with a
 * single line of 900 in the cart. The variant is spread last and can override the product's
 * fields.
 */
async function openTill(variant = {}) {
  const drafts = new DraftStore();
  const till = await openScreen(
    <TabDrafts value={drafts}>
      <POSSales />
    </TabDrafts>,
    {
      stored: {
        ...stockOf({ id: 1, name: "Urea", price: 900, ...variant }).stored,
        pos_customers: [{ id: 1, name: "Bilal", phone: "0300" }],
        pos_ledger_txns: [
          { id: "L", party: "customer", partyId: "1", date: "2026-01-02", type: "sale", debit: 5000, credit: 0 },
        ],
        pos_tax_enabled: false,
      },
      posPermissions: {
        canEditCart: true,
        canDeleteCartItem: true,
        canClearCart: true,
        canCompleteSale: true,
        canSplitPayment: true,
        canHoldOrder: true,
        canCreditSale: true,
      },
    },
  );
  // Reads and writes the same draft store that the screen was given, so a test can set what would
  // take many presses and check what the screen has kept.
  const sale = saleIn(drafts);
  await till.type("Search or scan a product", "1001");
  await till.key("Enter", till.field("Search or scan a product"));
  return { ...till, sale };
}

test("money that was typed under Receive keeps its customer on the screen, however somebody wants to go on", async () => {
  const { sale, type, press, key, notices, texts, until } = await openTill();
  // Wrapped in act so that the screen has rendered the account before the test types into its
  // Receive field.
  await act(async () => sale.set("account", bilal));
  await type("Receive", "2000");
  await press("Remove customer");
  await press("Clear");
  // A discount of 9,999 on goods of 900 makes Complete Sale ask about the discount, and holding is
  // then tried from that dialog.
  await act(async () => sale.set("discountInput", "9999"));
  await press("Complete Sale");
  await until(() => expect(texts("[role=dialog] h2")).toEqual([expect.stringMatching(/^Enter a discount/)]));
  // Waits in real time, so that the dialog has been open for 750 ms before its button is pressed.
  await new Promise((rested) => setTimeout(rested, 750));
  await press("Put on hold");
  expect([sale.get("receiving")?.amount, sale.get("account"), sale.get("cart").length]).toEqual(["2000", bilal, 1]);
  const stopped = 'Rs. 2,000 stands under "Receive". Press Receive to take it, or empty the field.';
  // One notice each for removing the customer, clearing and holding. Complete Sale opened the
  // dialog instead.
  expect(notices).toEqual([stopped, stopped, stopped]);
  await type("Receive", "");
  // With the field empty the same sale can be cleared, which shows that only the typed money had
  // held it.
  await key("F7");
  expect([sale.get("account"), sale.get("cart")]).toEqual([null, []]);
});

test("money that is typed under Receive while the bill is stored is still there for the customer after it", async () => {
  const { sale, shop, type, press, until } = await openTill();
  await act(async () => sale.set("account", bilal));
  const store = window.posData as NonNullable<typeof window.posData>;
  const { requestAsync } = store;
  let goOn: () => void = () => undefined;
  // A promise runs its executor at once, so goOn already releases the requests by the time the
  // test calls it.
  const isTyped = new Promise<void>((done) => {
    goOn = done;
  });
  vi.spyOn(store, "requestAsync").mockImplementation(async (request) => {
    await isTyped;
    return requestAsync(request);
  });
  await press("Complete Sale");
  await type("Receive", "2000");
  // Proves that the amount was typed while the bill was still waiting to be stored.
  expect(shop.value("pos_completed_orders")).toBeNull();
  goOn();
  // The emptied cart is the sign that the sale went through. The typed 2,000 and its customer must
  // outlast that.
  await until(() => expect(sale.get("cart")).toEqual([]));
  expect([sale.get("receiving")?.amount, sale.get("account")?.name]).toEqual(["2000", "Bilal"]);
});

test("what is paid now and is no number is put right where it stands, and not under Receive", async () => {
  const { sale, type, key, field, until, texts } = await openTill();
  await act(async () => sale.set("account", { ...bilal, credit: true }));
  await type("Paid now (cash)", "5k");
  await key("F12");
  await until(() => expect(texts("[role=dialog] h2").join()).toContain("is no number"));
  // Going back from the question must put the keyboard into the field that holds "5k".
  await act(async () => endStop({ way: "back" }));
  await until(() => expect(document.activeElement).toBe(field("Paid now (cash)")));
});

test("what was typed under Split isn't sold as cash because its block was closed", async () => {
  const { shop, type, press, texts, until } = await openTill();
  const bills = () => (shop.value("pos_completed_orders") ?? []) as SaleOrder[];
  await press("Split");
  await type("EasyPaisa", "240");
  await press("Close split payment");
  await press("Complete Sale");
  // The first press stores no bill and opens the closed block again, so the 240 is in sight before
  // anyone agrees to it.
  expect([bills(), texts("[aria-label='Split payment']").length]).toEqual([[], 1]);
  await new Promise((rested) => setTimeout(rested, 750));
  await press("Sell so");
  // Of the 900, 240 goes to EasyPaisa and cash takes the other 660.
  await until(() => expect(bills()).toMatchObject([{ payments: { cash: 660, easypaisa: 240 } }]));
  // The block that has opened for the question is nothing that somebody types for the next customer.
  await until(() => expect(texts("[role=dialog] h2")).toEqual(["Invoice"]));
});

test("who is told to pay with an advance reads how much dearer the goods are on credit", async () => {
  // The credit price is 200 above the cash price of 900, so ten pieces cost 2,000 more on credit.
  const { sale, page, shop } = await openTill({ attributes: { udhaar_price: "1100" } });
  const paid = {
    id: "P",
    party: "customer",
    partyId: "1",
    date: "2026-01-02",
    type: "receipt",
    debit: 0,
    credit: 9000,
  };
  await act(async () => {
    // Replaces the ledger, and with it the 5,000 owed: what remains is an advance of 9,000,
    // exactly the cash price of ten pieces.
    shop.changeOutside({ pos_ledger_txns: [paid] });
    sale.set("account", bilal);
    sale.set("cart", (lines) => lines.map((line) => ({ ...line, quantity: 10 })));
  });
  expect(page.textContent).toContain("tick Credit to pay with it, which makes the bill Rs. 2,000 more.");
  // Found with "Credit", he has it ticked from the start.
  await act(async () => sale.set("account", { ...bilal, credit: true }));
  expect(page.textContent).toContain("At credit rates: Rs. 2,000 more than in cash.");
});

test("money that is typed for a bill without goods isn't taken for a payment on the account", async () => {
  const { sale, page } = await openTill();
  const isSaid = () => page.textContent?.includes("Not taken: no goods are on the bill.");
  // With goods on the bill, the 500 counts as paid towards it and no warning shows.
  await act(async () => sale.set("account", { ...bilal, credit: true, paid: "500" }));
  expect(isSaid()).toBe(false);
  // Only the lines go. The account and its 500 stay in the draft, and the screen has to say that
  // this money was not taken.
  await act(async () => sale.set("cart", []));
  expect(isSaid()).toBe(true);
});
