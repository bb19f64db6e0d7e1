// @vitest-environment jsdom
import { expect, test } from "vitest";
import { performEvent } from "../../frontend/core/store/performEvent";
import { openRealShop } from "../../frontend/core/testing/realShop";
import { pendingExchangeCredit } from "../../frontend/returns/pendingExchangeCredit";
import { localDay } from "../day/businessDay";
import type { LedgerEntry } from "../records/ledger";
import type { SaleOrder } from "../records/sale";
import type { SaleReturn } from "../records/saleReturn";
import { newReturnId } from "../returns/restock";
import { customerDue } from "./customerAccount";
import { cancelExchange, type ExchangeCredit, exchangeLeft, settleExchange } from "./exchange";
import { returnSoldGoods } from "./saleReturn";

/**
 * An exchange whose credit is still open, since it has no exchangeSettled.
 */
const exchanged = { id: "RTN-1", originalOrderId: "INV-1", refundTotal: 1_000, exchangeCredit: 1_000 } as SaleReturn;
/**
 * The goods were bought on the account of customer 5, so what is left of the credit belongs on
 * that account and not in cash.
 */
const onCredit = { id: "INV-1", paymentMethod: "Credit", customerId: "5" } as SaleOrder;

/** The day on which the credit is used, some days after the return. It lasts beyond midnight. */
const LATER = { now: new Date("2025-03-12T01:00:00"), day: "2025-03-11" };

// A sale of 700 leaves 300 of the credit: in cash where no bill on account is given, otherwise as
// a ledger row for customer 5. A sale of 1,200 uses the credit up, so nothing is refunded. The row
// is dated by the business day, 11 March, although the clock already shows the 12th.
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
  // An empty list here demands that no row is written at all, as the lengths must match too.
  expect(ledger).toMatchObject(rows);
});

// A negative total, one with a fraction below two decimals, and one that is no number are refused
// before anything is worked out.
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
  const credit = { returnId: "RTN-1", orderId: "INV-1" };
  await performEvent(cancelExchange, credit);
  // The second call must succeed and write nothing, so that one return and one ledger row of 1,000
  // remain.
  await performEvent(cancelExchange, credit);
  expect(pendingExchangeCredit()).toBeNull();
  // The mark is cash-refund even though the 1,000 went to the account; khataRefund tells where
  // they went.
  expect(shop.value("pos_returns")).toMatchObject([{ khataRefund: 1_000, exchangeSettled: "cash-refund" }]);
  expect(shop.value("pos_ledger_txns")).toMatchObject([{ credit: 1_000, date: localDay(new Date()) }]);

  // The same return, now settled by a sale. Dropping it has to fail here, unlike the repeated call
  // above, because its credit was spent on INV-2.
  shop.changeOutside({ pos_returns: [{ ...exchanged, items: [], time, exchangeSettled: "INV-2" }] });
  await expect(performEvent(cancelExchange, credit)).rejects.toThrow("Exchange credit is missing or already used.");
});

// Here khata is the part of the credit that came from the account. As a rule a sale uses the money
// part first: of 1,500 with 1,000 khata, a sale of 200 leaves 300 in cash and the full 1,000. With
// moneyFirst, money is the first to be given back, so the sale uses the khata part first: 1,200
// takes all of it and 200 of the money, leaving 300 in cash.
test.each<[Parameters<typeof exchangeLeft>[0], number, ReturnType<typeof exchangeLeft>]>([
  [{ amount: 1_000 }, 700, { khata: 0, cash: 300 }],
  [{ amount: 1_000, khata: 1_000 }, 700, { khata: 300, cash: 0 }],
  [{ amount: 1_500, khata: 1_000 }, 200, { khata: 1_000, cash: 300 }],
  [{ amount: 1_500, khata: 1_000 }, 1_500, { khata: 0, cash: 0 }],
  [{ amount: 1_500, khata: 1_000, moneyFirst: true }, 1_200, { khata: 0, cash: 300 }],
  [{ amount: 1_500, khata: 1_000, moneyFirst: true }, 200, { khata: 800, cash: 500 }],
])("of the credit %o a sale of %d leaves %o", (credit, total, left) => {
  expect(exchangeLeft(credit, total)).toEqual(left);
});

// The three refunds are those after the return of the 700 cloth, the second exchange and the last
// return. In both cases they add up to 1,000 on the account and 500 in cash; only the order
// differs. Somebody else gets 500 + 0 + 0 in cash while the account gets 200 + 550 + 250. The
// debtor's account gets 700 + 300 first, and the cash follows as 250 + 250.
test.each<[string, string | undefined, number, Partial<SaleReturn>[]]>([
  // Whoever was given the goods has paid 500 for better ones, and gets that back before the giver owes less.
  [
    "somebody else",
    undefined,
    800,
    [{ cashRefund: 500, khataRefund: 200 }, { khataRefund: 550 }, { khataRefund: 250 }],
  ],
  [
    "their debtor",
    "5",
    300,
    [{ cashRefund: 0, khataRefund: 700 }, { khataRefund: 300, cashRefund: 250 }, { cashRefund: 250 }],
  ],
])(
  "goods on account that %s exchanges go back to the account, not out of the drawer",
  async (...[, customerId, khata, refunds]) => {
    const time = new Date().toISOString();
    const line = (cartId: string, price: number) => ({
      cartId,
      productId: null,
      name: "Cloth",
      sku: "",
      quantity: 1,
      price,
    });
    const bill = (id: string, items: { price: number }[], more: object) => {
      const total = items.reduce((sum, { price }) => sum + price, 0);
      return { id, items, subtotal: total, discount: 0, tax: 0, total, status: "completed", time, ...more };
    };
    const onAccount = bill("INV-1", [line("a", 1_000)], { paymentMethod: "Credit", customerId: "5" });
    const shop = await openRealShop({ pos_completed_orders: [onAccount] });
    // Every return gets a new id, since a request with a known id counts as a repetition and would
    // write nothing.
    const giveBack = (orderId: string, cartId: string, exchanging = false) =>
      performEvent(returnSoldGoods, {
        id: newReturnId(),
        orderId,
        quantities: { [cartId]: 1 },
        reason: "Other",
        user: "Ali",
        exchanging,
      });
    // Stands in for the replacement sale: it settles the stored return and stores the new bill,
    // the settled return and the ledger rows together. The bill carries the credit, which lets a
    // later return of its goods tell the account's part from the money.
    const use = (credit: ExchangeCredit, next: ReturnType<typeof bill>) => {
      const exchanged = (shop.value("pos_returns") as SaleReturn[]).find(({ id }) => id === credit.returnId);
      const { record, ledger } = settleExchange({ exchanged }, next.total, LATER, next.id);
      const orders = [{ ...next, exchange: credit }, ...(shop.value("pos_completed_orders") as SaleOrder[])];
      // Takes out the open form of the return, so that only the settled one remains under that id.
      const others = (shop.value("pos_returns") as SaleReturn[]).filter(({ id }) => id !== record.id);
      const account = [...((shop.value("pos_ledger_txns") ?? []) as LedgerEntry[]), ...ledger];
      shop.changeOutside({ pos_completed_orders: orders, pos_returns: [record, ...others], pos_ledger_txns: account });
    };

    // The newest return comes first, and the settled one is put there as well, so this also reads
    // the refund of an exchange just used.
    const lastReturn = () => (shop.value("pos_returns") as SaleReturn[])[0];

    // The cloth for 1,000 on account becomes some for 1,500, of which 500 are paid.
    const credit = await giveBack("INV-1", "a", true);
    expect(credit).toMatchObject({ amount: 1_000, khata: 1_000 });
    use(credit, bill("INV-2", [line("b", 700), line("c", 800)], { paymentMethod: "Cash", customerId }));
    await giveBack("INV-2", "b");
    expect(lastReturn()).toMatchObject(refunds[0] ?? {});

    // What is left of it is exchanged once more, for cloth of 250.
    const second = await giveBack("INV-2", "c", true);
    // After the first return, 800 of the bill are left. For somebody else all of it is the
    // account's, as the 500 in money are paid back already; for the debtor only 300 are, as 700
    // went to the account.
    expect(second).toMatchObject({ amount: 800, khata });
    use(second, bill("INV-3", [line("d", 250)], { paymentMethod: "Cash", customerId }));
    expect(lastReturn()).toMatchObject(refunds[1] ?? {});
    await giveBack("INV-3", "d");
    expect(lastReturn()).toMatchObject(refunds[2] ?? {});
    // The ledger held no row for the first bill, so the due is the sum of the refunds alone: the
    // account got back the 1,000 of the goods, no more and no less.
    expect(customerDue(shop.value("pos_ledger_txns") as LedgerEntry[], "5")).toBe(-1_000);
  },
);
