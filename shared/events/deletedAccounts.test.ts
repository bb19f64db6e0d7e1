// @vitest-environment jsdom
import { afterEach, expect, test, vi } from "vitest";
import { showToast } from "../../frontend/core/showToast";
import { performEvent } from "../../frontend/core/store/performEvent";
import { openRealShop } from "../../frontend/core/testing/realShop";
import { localDay } from "../day/businessDay";
import type { Customer, Supplier } from "../records/party";
import type { Purchase } from "../records/purchase";
import type { CartLine, SaleOrder } from "../records/sale";
import type { SaleReturn } from "../records/saleReturn";
import { editSnapshot } from "../sale/billEdits";
import { editBill } from "./billEdit";
import { cancelPayment } from "./customerPayment";
import { cancelExchange } from "./exchange";
import { savePurchase } from "./purchase";
import { returnSoldGoods } from "./saleReturn";

/**
 * The one business day used throughout: it is the shop's open day and dates the records below, so
 * the events act on bills and purchases of the current day.
 */
const TODAY = localDay(new Date());
const NOW = new Date().toISOString();
/**
 * Three at 300 make the 900 of the bill. The cartId is the key by which the return further down
 * says how many come back.
 */
const soap: CartLine = { cartId: "1-", productId: 1, name: "Soap", sku: "S", quantity: 3, price: 300, taxRate: 0 };
const bill: SaleOrder = {
  ...{ id: "INV-1", cashier: "Ali", items: [soap], subtotal: 900, discount: 0, tax: 0, total: 900, time: NOW },
  ...{ paymentMethod: "Credit", customerId: "5", khata: { paid: 0, onKhata: 900, balance: 900 } },
  ...{ businessDate: TODAY, status: "completed" },
};
/**
 * Two at 200, all on credit, make the 400 that the ledger row p-1 holds against the supplier.
 */
const purchase: Purchase = {
  ...{ id: "p-1", supplierId: 7, supplier: "Madina Traders", invoice: "1", supplierInvoice: "", date: TODAY },
  ...{ paymentMode: "Credit", status: "Received", totalCost: 400 },
  items: [{ productId: 1, name: "Soap", sku: "S", qty: 2, cost: 200 }],
};
/**
 * Its credit of 300 is still open, as no exchangeSettled is set. INV-0 is not among the stored
 * bills, so khataCredit is what names customer 5 here.
 */
const exchange = {
  ...{ id: "RTN-1", originalOrderId: "INV-0", type: "partial", items: [], refundTotal: 300, exchangeCredit: 300 },
  ...{ cashRefund: 0, khataCredit: { customerId: "5", amount: 300 }, time: NOW, businessDate: TODAY },
} as SaleReturn;
/**
 * Both sides are zero, so a ledger row below only has to name the one side that it moves.
 */
const row = { date: TODAY, refNo: "", description: "", debit: 0, credit: 0 };

async function openShop() {
  // The lines of the bill and of the purchase name the soap by 1, the id of this variant, and not
  // by 1001, the id of its product.
  const variant = { id: 1, productId: 1001, sku: "S", barcode: "", price: 300, cost: 200, discount: 0, stock: 20 };
  // Both deleted accounts start at exactly zero: 900 - 100 - 800 for customer 5, and 400 - 400 for
  // supplier 7. Any balance in a notice therefore comes from the event alone. Customer 6 has the
  // same name and phone but is not deleted, so putting back the right one depends on the id.
  const shop = await openRealShop({
    pos_products: [{ id: 1001, name: "Soap" }],
    pos_variants: [variant],
    pos_business_day: TODAY,
    pos_completed_orders: [bill],
    pos_purchases: [purchase],
    pos_returns: [exchange],
    pos_customers: [
      { id: 5, name: "Zubair Khan", phone: "03001234567", deletedAt: NOW },
      { id: 6, name: "Zubair Khan", phone: "03001234567" },
    ],
    pos_suppliers: [{ id: 7, name: "Madina Traders", deletedAt: NOW }],
    // What was open went to the other account before these were deleted.
    pos_ledger_txns: [
      { ...row, id: "INV-1:khata:sale", party: "customer", partyId: "5", type: "sale", debit: 900 },
      { ...row, id: "RCV-1", party: "customer", partyId: "5", type: "receipt", credit: 100 },
      { ...row, id: "moved", party: "customer", partyId: "5", type: "adjustment", credit: 800 },
      { ...row, id: "p-1", party: "supplier", partyId: "7", type: "purchase", credit: 400 },
      { ...row, id: "paid", party: "supplier", partyId: "7", type: "payment", debit: 400 },
    ],
  });
  const isDeleted = (key: "pos_customers" | "pos_suppliers", id: number) =>
    (shop.value(key) as (Customer | Supplier)[]).some((party) => party.id === id && Boolean(party.deletedAt));
  // A function, so that the lists are read after the event has happened. The order is customer,
  // then supplier, as in the pairs of the table.
  return { shop, deleted: () => [isDeleted("pos_customers", 5), isDeleted("pos_suppliers", 7)] };
}

// Puts the real warning back after each case, so that the next one counts only its own calls.
afterEach(() => void vi.restoreAllMocks());

/**
 * One soap instead of three takes the bill from 900 to 300, which leaves the customer 600 in
 * advance.
 */
const edited = { id: "edit-01", items: [{ ...soap, quantity: 1 }], reason: "Fewer", user: "Ali", time: NOW };
const ZUBAIR = "Zubair Khan was deleted and is in the list again, with";
// Each case has the event, the exact warning and who is still deleted afterwards. A cancelled
// receipt of 100 takes its credit away, so 900 - 800 leaves 100 due, while the other changes end
// in an advance. The last case changes only the supplier's invoice number: the balance stays zero,
// so nobody returns to the list and nothing is said.
test.each<[string, (stored: SaleOrder) => Promise<unknown>, string, boolean[]]>([
  [
    "goods of an old bill come back",
    () =>
      performEvent(returnSoldGoods, { id: "RTN-2", orderId: "INV-1", quantities: { "1-": 2 }, reason: "x", user: "" }),
    `${ZUBAIR} Rs. 600 advance.`,
    [false, true],
  ],
  [
    "a bill is edited",
    (stored) => performEvent(editBill, { bill, request: { ...edited, expected: editSnapshot(stored, []) } }),
    `${ZUBAIR} Rs. 600 advance.`,
    [false, true],
  ],
  [
    "an exchange is dropped",
    () => performEvent(cancelExchange, { returnId: "RTN-1", orderId: "INV-0" }),
    `${ZUBAIR} Rs. 300 advance.`,
    [false, true],
  ],
  [
    "a payment is cancelled",
    () => performEvent(cancelPayment, { id: "RCV-1" }),
    `${ZUBAIR} Rs. 100 due.`,
    [false, true],
  ],
  [
    "a purchase goes back",
    () => performEvent(savePurchase, { purchase, operation: "return" }),
    "Madina Traders was deleted and is in the list again, with Rs. 400 advance.",
    [true, false],
  ],
  [
    "a correction leaves the account as it is",
    () => performEvent(savePurchase, { purchase: { ...purchase, supplierInvoice: "77" } }),
    "",
    [true, true],
  ],
])("whoever was deleted stands in the list again where %s", async (_what, happens, notice, stillDeleted) => {
  // Set before the shop opens, so a warning given while opening would fail the case too.
  const said = vi.spyOn(showToast, "warning");
  const { shop, deleted } = await openShop();
  // The edit sends a snapshot of the bill as it is stored, so it has to be read from the open shop
  // first.
  const [stored = bill] = shop.value("pos_completed_orders") as SaleOrder[];
  await happens(stored);
  // Compares the whole list of warnings: the same notice given twice fails, and so does any
  // warning where none is expected.
  expect(said.mock.calls.map(([text]) => text)).toEqual(notice ? [notice] : []);
  expect(deleted()).toEqual(stillDeleted);
});
