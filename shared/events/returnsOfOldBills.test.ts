// @vitest-environment jsdom
import { expect, test } from "vitest";
import { performEvent } from "../../frontend/core/store/performEvent";
import { openRealShop } from "../../frontend/core/testing/realShop";
import { localDay } from "../day/businessDay";
import { newReturnId } from "../returns/restock";
import { editSnapshot } from "../sale/billEdits";
import { editBill } from "./billEdit";
import { cancelExchange } from "./exchange";
import { returnSoldGoods } from "./saleReturn";

const line = { cartId: "1-", productId: 1, name: "Rice", sku: "R-1", quantity: 3, price: 100 };
const bill = {
  ...{ id: "INV-1", cashier: "Sana", items: [line], subtotal: 300, discount: 0, tax: 0, total: 300 },
  ...{ paymentMethod: "Cash", status: "completed", time: new Date().toISOString() },
};
const rice = { id: 1, productId: 7, sku: "R-1", barcode: "", price: 100, cost: 80, discount: 0, stock: 10 };
const legacy = { sourceTable: "SALES", columns: { Clerk: "7" } };

/** As they stand in shops: by an import, from a shop server that this PC has left, and from the first versions. */
const BILLS: Record<string, object> = {
  imported: {
    ...{
      ...bill,
      legacy,
      legacyImport: true,
      externalId: "dbf:7",
      legacyFlags: ["invoiceTotalMismatch"],
      total: "300.004",
    },
    items: [{ ...line, id: "l-1", legacy, quantity: "3.000", price: "100.00", discount: undefined }],
  },
  "of another counter": { ...bill, mirrored: true, counterId: "Till 2", serverCreditRequestId: "r-1" },
  "edited at the shop server": { ...bill, billEdits: [{ id: "edit-01", before: {} }], serverBillEditRequestId: "r-2" },
  "without most fields": {
    id: "INV-1",
    items: [{ cartId: "1-", productId: 1, name: "Rice", quantity: 3, price: 100 }],
    total: 300,
    paymentMethod: "Cash",
  },
};

// Each bill has three pieces at 100, which come back one at a time. The shapes differ in what
// surrounds that: numbers stored as text, extra marks, or no status and subtotal at all.
test.each(Object.entries(BILLS))("goods come back on a bill that is %s, bit by bit", async (_kind, stored) => {
  const shop = await openRealShop({ pos_variants: [rice] });
  const texts = { pos_completed_orders: JSON.stringify([stored]) };
  // The bill goes in as JSON text through the import, in the shape given above. `transaction` only
  // returns a function, so the last pair of brackets is what runs it.
  shop.database.importConnection.transaction(() => shop.database.restoreImport(texts, () => undefined))();
  shop.changeOutside({ pos_tax_enabled: false });
  // Every call makes a new id, so that equal requests count as separate returns and not as one
  // that is repeated.
  const giveBack = (quantity: number, exchanging = false) => {
    const request = {
      id: newReturnId(),
      orderId: "INV-1",
      quantities: { "1-": quantity },
      reason: "Torn",
      user: "Sana",
    };
    return performEvent(returnSoldGoods, { ...request, exchanging });
  };
  await giveBack(1);
  expect(shop.value("pos_completed_orders")).toMatchObject([{ status: "partially_returned" }]);
  // The second piece first comes back for credit, and its answer tells `cancelExchange` which
  // exchange to call off.
  await performEvent(cancelExchange, await giveBack(1, true));
  await giveBack(1);
  // The called-off exchange still counts as a return, so one more piece completes the three. The
  // total stays that of the sale, and the imported "300.004" has become the number 300.
  expect(shop.value("pos_completed_orders")).toMatchObject([{ status: "fully_returned", total: 300 }]);
  // The second refund was credit at first; calling off the exchange has turned it into cash.
  expect(shop.value("pos_returns")).toMatchObject([{ cashRefund: 100 }, { cashRefund: 100 }, { cashRefund: 100 }]);
  // 10 and the three pieces: calling off the exchange doesn't take its piece out of stock again.
  expect(shop.value("pos_variants")).toMatchObject([{ stock: 13 }]);
});

test("a bill is edited between two returns, as before", async () => {
  const shop = await openRealShop({
    pos_business_day: localDay(new Date()),
    pos_variants: [rice],
    pos_completed_orders: [{ ...bill, items: [{ ...line, quantity: 5 }], subtotal: 500, total: 500 }],
  });
  // The bill is read back from the shop, so that the snapshot in `expected` is made from what is
  // stored.
  const [order] = shop.value("pos_completed_orders") as [typeof bill];
  const edit = {
    id: "edit-01",
    expected: editSnapshot(order as never, []),
    items: [{ ...line, quantity: 4 }],
    reason: "One less",
    user: "Sana",
  };
  await performEvent(editBill, { bill: order as never, request: { ...edit, time: new Date().toISOString() } });
  const request = { orderId: "INV-1", reason: "Torn", user: "Sana" };
  await performEvent(returnSoldGoods, { ...request, id: newReturnId(), quantities: { "1-": 1 } });
  // The edit brings five pieces down to four, 400 in all. Returning one of them changes the status
  // but neither the total nor the record of the edit.
  expect(shop.value("pos_completed_orders")).toMatchObject([
    { status: "partially_returned", total: 400, billEdits: [{}] },
  ]);
});
