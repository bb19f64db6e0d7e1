// @vitest-environment jsdom
import { beforeEach, expect, test } from "vitest";
import { performEvent } from "../../frontend/core/store/performEvent";
import { openRealShop, type RealShop } from "../../frontend/core/testing/realShop";
import { localDay } from "../day/businessDay";
import { dayTotalSummary } from "../day/dayCloseTotals";
import type { LedgerEntry } from "../records/ledger";
import type { CartLine, SaleOrder } from "../records/sale";
import type { SaleReturn } from "../records/saleReturn";
import { dashboardCredit } from "../reports/dashboard/dashboardCredit";
import { paymentTotals } from "../reports/figures/paymentTotals";
import { recordsAtHand } from "../reports/figures/recordsAtHand";
import { summarizeSales } from "../reports/figures/summarizeSales";
import { newReturnId } from "../returns/restock";
import { buildInstallmentPlan, installmentRows } from "../sale/installments";
import { customerDue } from "./customerAccount";
import { cancelExchange, type ExchangeCredit } from "./exchange";
import { sell } from "./sale";
import { returnSoldGoods } from "./saleReturn";

const TODAY = localDay(new Date());
let shop: RealShop;
let bills = 0;
/** What waits for other goods. */
let credit: ExchangeCredit | undefined;

beforeEach(async () => {
  const variant = { productId: 1, sku: "P", barcode: "P", price: 1, cost: 0, discount: 0, lowStockLimit: 0 };
  shop = await openRealShop({ pos_variants: [{ ...variant, id: 1, stock: 100 }], pos_business_day: TODAY });
  [bills, credit] = [0, undefined];
});

async function sale(prices: number[], more: Partial<SaleOrder> = {}): Promise<void> {
  bills += 1;
  const id = `INV-${bills}`;
  const total = prices.reduce((sum, price) => sum + price, 0);
  const items = prices.map((price, place) => ({
    ...{ cartId: String(place), productId: 1, name: "Phone", sku: "P" },
    ...{ quantity: 1, price, cost: 0 },
  })) as CartLine[];
  const order: SaleOrder = {
    ...{ id, cashier: "Ali", items, subtotal: total, discount: 0, tax: 0, total, paymentMethod: "Cash" },
    ...{ time: new Date().toISOString(), businessDate: TODAY, status: "completed", checkoutFingerprint: id },
    ...(credit && { exchange: { ...credit } }),
    ...more,
  };
  credit = undefined;
  await performEvent(sell, { order });
}

const onAccount = (owed: number, advance = 0): Partial<SaleOrder> => ({
  ...{ paymentMethod: "Credit", customerId: "5", payments: { cash: advance, card: 0, bank: 0, easypaisa: 0 } },
  khata: { previous: 0, paid: advance, onKhata: owed, balance: owed },
});

/** Sold in four months, with a markup of 10 %. */
function onInstalments(prices: number[], advance = 0) {
  const total = prices.reduce((sum, price) => sum + price, 0);
  const installment = buildInstallmentPlan(total, advance, 4, 10);
  return sale(prices, { ...onAccount(installment.financed, advance), installment });
}

/** Takes a line of a bill back; for good, or for other goods. */
async function back(bill: number, line = 0, exchanging = false): Promise<void> {
  const request = {
    id: newReturnId(),
    orderId: `INV-${bill}`,
    quantities: { [line]: 1 },
    reason: "Other",
    user: "Ali",
  };
  const saved = await performEvent(returnSoldGoods, { ...request, exchanging });
  if (exchanging) credit = saved;
}

/** Exchanges a line of a bill for one at another price. */
async function swap(bill: number, price: number, more?: Partial<SaleOrder>, line?: number): Promise<void> {
  await back(bill, line, true);
  await sale([price], more);
}

/** Nothing else is taken for what came back. */
async function payBack(): Promise<number> {
  const dropped = credit as ExchangeCredit;
  credit = undefined;
  await performEvent(cancelExchange, dropped);
  return performEvent(cancelExchange, dropped);
}

/** What the customer owes, what of it stands in the instalments, and the markup that the shop has earned. */
function figures(): [owed: number, unpaid: number, markup: number] {
  const list = <Row>(key: Parameters<RealShop["value"]>[0]) => (shop.value(key) ?? []) as Row[];
  const orders = list<SaleOrder>("pos_completed_orders");
  const [returns, ledger] = [list<SaleReturn>("pos_returns"), list<LedgerEntry>("pos_ledger_txns")];
  const owed = customerDue(ledger, "5");
  const records = recordsAtHand({ orders, returns, expenses: [], from: TODAY, to: TODAY });
  const day = dayTotalSummary(TODAY, orders, returns);
  const account = paymentTotals(records).find(({ method }) => method === "Credit account");
  const { markup } = summarizeSales(records);
  expect(dashboardCredit(orders, returns, ledger).amount).toBe(Math.max(0, owed));

  // The day and the reports say the same as the account.
  expect([day.credit - day.returnedKhata - day.returnedMarkup, account?.net ?? 0]).toEqual([owed, owed]);
  expect(day.markup - day.returnedMarkup).toBe(markup);
  const unpaid = installmentRows(orders, ledger, returns).reduce((sum, row) => sum + row.unpaid, 0);
  return [owed, unpaid, markup];
}

test.each<[string, () => Promise<unknown>, ReturnType<typeof figures>]>([
  ["is swapped", () => swap(1, 40_000), [44_000, 44_000, 4_000]],
  ["waits for the new one", () => back(1, 0, true), [44_000, 44_000, 4_000]],
  ["is swapped for a cheaper one", () => swap(1, 30_000), [34_000, 34_000, 4_000]],
  ["is swapped for a dearer one", () => swap(1, 50_000), [44_000, 44_000, 4_000]],
  ["is swapped for a dearer one on credit", () => swap(1, 50_000, onAccount(10_000)), [54_000, 44_000, 4_000]],
])("a phone on instalments that %s keeps its markup, and loses it once", async (_what, exchange, expected) => {
  await onInstalments([40_000]);
  await exchange();
  expect(figures()).toEqual(expected);
  // Once more, and the last one comes back for good.
  if (credit) await sale([40_000]);
  await swap(2, 30_000);
  expect(figures()[2]).toBe(4_000);
  await back(3);
  expect(figures()).toEqual([0, 0, 0]);
});

test("the markup comes off with an exchange credit that is paid back, and the screens learn of it", async () => {
  await onInstalments([40_000]);
  await back(1, 0, true);
  expect([await payBack(), figures()]).toEqual([4_000, [0, 0, 0]]);

  await onInstalments([40_000]);
  await swap(2, 40_000);
  await back(3, 0, true);
  expect(figures()).toEqual([44_000, 44_000, 4_000]);
  expect([await payBack(), figures()]).toEqual([4_000, [0, 0, 0]]);

  // What the last phone was cheaper by has paid for it: the markup alone is still owed.
  await onInstalments([40_000]);
  await swap(4, 60_000, { customerId: "5" });
  await swap(5, 20_000);
  expect(figures()).toEqual([4_000, 4_000, 4_000]);
  await back(6, 0, true);
  expect([await payBack(), figures()]).toEqual([4_000, [0, 0, 0]]);
});

test("what was bought with a phone has no say in the markup, whichever comes back first", async () => {
  // The cover didn't fit the new phone, which then comes back too.
  await onInstalments([40_000, 1_000]);
  await swap(1, 40_000);
  expect(figures()).toEqual([45_100, 45_100, 4_100]);
  await back(1, 1);
  expect(figures()).toEqual([44_100, 44_100, 4_100]);
  await back(2);
  expect(figures()).toEqual([0, 0, 0]);

  // The phone isn't swapped after all, and is paid off with its cover.
  await onInstalments([40_000, 30_000]);
  await back(3, 0, true);
  expect([await payBack(), figures()]).toEqual([0, [37_000, 37_000, 7_000]]);
  await back(3, 1);
  expect(figures()).toEqual([0, 0, 0]);

  // A new phone that was bought with a cover comes back without it: the advance has paid for that.
  await onInstalments([40_000], 5_000);
  await back(4, 0, true);
  await sale([39_000, 1_000]);
  await back(5);
  expect(figures()).toEqual([-4_000, 0, 0]);
});
