// @vitest-environment jsdom
import { expect, test } from "vitest";
import { localDay } from "../../../shared/day/businessDay";
import type { SaleOrder } from "../../../shared/records/sale";
import type { SaleReturn } from "../../../shared/records/saleReturn";
import { openRealShop } from "../../core/testing/realShop";
import { cancelExchange, pendingExchangeCredit, settleExchange } from "./exchangeCredit";

const exchanged = { id: "RTN-1", originalOrderId: "INV-1", refundTotal: 1_000, exchangeCredit: 1_000 } as SaleReturn;
const onCredit = { id: "INV-1", paymentMethod: "Credit", customerId: "5" } as SaleOrder;

/** The day on which the credit is used, some days after the return. */
const LATER = { now: new Date("2025-03-11T10:00:00Z"), day: "2025-03-11" };

test.each([
  [700, undefined, { cashRefund: 300 }, []],
  [1_200, undefined, { cashRefund: 0 }, []],
  [
    700,
    onCredit,
    { cashRefund: 0, khataRefund: 300 },
    [{ id: "RTN-1:khata", partyId: "5", credit: 300, date: LATER.day }],
  ],
  [1_200, onCredit, { cashRefund: 0 }, []],
])("a sale of %d leaves of a credit of 1,000, case %#", (total, returnedBill, refund, rows) => {
  const { record, ledger } = settleExchange({ exchanged, returnedBill }, total, LATER, "INV-2");
  expect(record).toMatchObject({
    ...refund,
    exchangeSaleTotal: total,
    exchangeSettled: "INV-2",
    exchangeSettledDate: LATER.day,
  });
  expect(ledger).toMatchObject(rows);
});

test.each([-1, 10.005, Number.NaN])("a sale of %d settles nothing", (total) => {
  expect(() => settleExchange({ exchanged }, total, LATER)).toThrow("Enter a valid replacement sale total.");
});

test("a dropped exchange is paid back once, the way the goods were paid", async () => {
  const time = new Date().toISOString();
  const shop = await openRealShop({
    pos_completed_orders: [{ ...onCredit, items: [], time, total: 1_000 }],
    pos_returns: [{ ...exchanged, items: [], time }],
  });
  expect(pendingExchangeCredit()).toEqual({ returnId: "RTN-1", orderId: "INV-1", amount: 1_000 });
  await cancelExchange("RTN-1");
  expect(pendingExchangeCredit()).toBeNull();
  expect(shop.value("pos_returns")).toMatchObject([{ khataRefund: 1_000, exchangeSettled: "cash-refund" }]);
  expect(shop.value("pos_ledger_txns")).toMatchObject([{ credit: 1_000, date: localDay(new Date()) }]);
  await expect(cancelExchange("RTN-1")).rejects.toThrow("Exchange credit is missing or already used.");
});
