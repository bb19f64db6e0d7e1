/*
 * Turns a shop's sales, returns, day closes and ledger entries into the figures of one business
 * day. dashboardFigures first gathers the returns by bill, so that sales totals, item counts and
 * category amounts can be taken net of them, then narrows the sales to the day; the chart, the
 * categories, the credit and the recent sales all start from that narrowed list. SHOWN and
 * SHOWN_LINE feed the type ShownSale, so a figure that needs another field of a sale or a line
 * must have it added there.
 */
import type { DashboardFigures } from "../../bridge/figureMethods";
import { dayBefore } from "../../day/businessDay";
import { money } from "../../money/money";
import type { DayCloseRecord } from "../../records/dayClose";
import type { LedgerEntry } from "../../records/ledger";
import type { CartLine, SaleOrder } from "../../records/sale";
import type { SaleReturn } from "../../records/saleReturn";
import { netItems, netQuantity, netTotal } from "../../returns/netSale";
import { type GivenBack, NOTHING_GIVEN_BACK, returnsByBill } from "../../returns/returnsOfBills";
import { itemFinder, type ReadSale, sumOf } from "../figures/reportRecords";
import { dashboardCredit } from "./dashboardCredit";
import { closedOn, dashboardOrders, dashboardReturnCount, topRecent } from "./dashboardOrders";
import { topSalesCategories } from "./topSalesCategories";

/** What these figures read of a sale and of its lines. */
export const SHOWN = [
  "time",
  "status",
  "total",
  "customerId",
  "customerName",
  "paymentMethod",
  "payments",
  "khata",
  "exchange",
  "installment",
] as const satisfies (keyof SaleOrder)[];
export const SHOWN_LINE = ["cartId", "productId", "sku", "price", "quantity"] as const satisfies (keyof CartLine)[];
export type ShownSale = ReadSale<(typeof SHOWN)[number], (typeof SHOWN_LINE)[number]>;

/** What the figures of a day are made of. */
export interface DashboardRecords {
  /**
   * Read only to find a close after midnight in the early hours of the day; closedOn passes over
   * all others, so closes of other days do no harm here.
   */
  closes: readonly DayCloseRecord[];
  /** At least those of the day and of the day before. */
  orders: readonly ShownSale[];
  /** At least those of the day, and what ever came back of these sales. */
  returns: readonly SaleReturn[];
  /** At least the accounts of those who have bought on credit. */
  txns: readonly LedgerEntry[];
  /** At least the articles on these sales, removed ones too. */
  items: readonly { id: number; sku: string; category: string }[];
}

/**
 * The bars run from hour 9 to hour 20. A sale at 20:59 falls in the last one, while one at 8:30 or
 * 21:00 counts in the day's total but in no bar.
 */
const OPENS_AT = 9;
const HOURS = 12;
const RECENT = 5;

/**
 * Names no time zone, so it uses that of the runtime, as do getHours and the Date made for each
 * bar. A zone set here alone would shift the labels against their sales.
 */
const hourName = new Intl.DateTimeFormat("en-PK", { hour: "numeric", hour12: true });

/** In percent with one decimal; null when there was nothing before. */
const change = (now: number, before: number): number | null =>
  before > 0 ? Math.round(((now - before) / before) * 1_000) / 10 : null;

/** What the shop has done today. */
export function dashboardFigures(records: DashboardRecords, today: string): DashboardFigures {
  const { closes, orders, returns, txns, items } = records;
  // Not narrowed to the day: goods that come back later still lower the bill that they were sold
  // on.
  const givenBack = returnsByBill(returns);
  const backOf = ({ id }: ShownSale): GivenBack => givenBack.get(String(id)) ?? NOTHING_GIVEN_BACK;
  const netOrderTotal = (order: ShownSale) => netTotal(order, backOf(order));

  // Given to the sales and to the return count alike, so that both start at the same moment. After
  // a close at 01:30, a bill of 01:10 is in neither.
  const closedSince = closedOn(today, closes);
  const rangeOrders = dashboardOrders(orders, today, closedSince);
  const yesterday = dashboardOrders(orders, dayBefore(today));
  const rangeTotal = money(sumOf(rangeOrders, netOrderTotal));
  // Takes the bills as they were sold and subtracts the returns itself; with net totals they would
  // come off twice.
  const credit = dashboardCredit(rangeOrders, returns, txns);
  const categoryData = topSalesCategories(categoryTotals(rangeOrders, backOf, items));
  return {
    closedSince,
    rangeTotal,
    orderCount: rangeOrders.length,
    salesChange: change(rangeTotal, money(sumOf(yesterday, netOrderTotal))),
    ordersChange: change(rangeOrders.length, yesterday.length),
    creditAmount: credit.amount,
    creditBillCount: credit.count,
    returnCount: dashboardReturnCount(returns, today, closedSince),
    chartData: Array.from({ length: HOURS }, (_, index) => {
      const hour = OPENS_AT + index;
      const sold = rangeOrders.filter(({ time }) => new Date(time).getHours() === hour);
      return {
        time: hourName.format(new Date(2000, 0, 1, hour)).toUpperCase(),
        sales: money(sumOf(sold, netOrderTotal)),
      };
    }),
    categoryData,
    categoryTotal: money(sumOf(categoryData, ({ value }) => value)),
    recentSales: topRecent(rangeOrders, RECENT).map((order) => ({
      id: order.id,
      customerName: order.customerName ?? "",
      itemCount: netItems(order, backOf(order)),
      time: order.time,
      total: netOrderTotal(order),
      status: order.status,
    })),
  };
}

/**
 * Adds up line price times the quantity that is left after returns. Discount, tax and markup of
 * the bill aren't read, so the sum can differ from the day's total.
 */
function categoryTotals(
  orders: readonly ShownSale[],
  backOf: (order: ShownSale) => GivenBack,
  items: DashboardRecords["items"],
): Map<string, number> {
  const itemOf = itemFinder(items);
  const totals = new Map<string, number>();
  for (const order of orders) {
    for (const line of order.items ?? []) {
      // An empty category counts as missing too, hence || and not ??.
      const name = itemOf(line)?.category || "Other";
      totals.set(name, money((totals.get(name) ?? 0) + line.price * netQuantity(line, backOf(order))));
    }
  }
  return totals;
}
