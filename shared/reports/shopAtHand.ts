/*
 * Serves the report figures from plain lists that the caller hands over through `list`. Products,
 * orders, returns, sizes and the sales per customer are taken once, when the shop is made, and
 * shared by the methods. The remaining lists are asked for again on each call, and stock moves not
 * before `moves` itself is called. Both `today` values come from the `now` given at the start, so
 * they don't move on at midnight.
 */
import { itemOptions } from "../catalogue/itemTitle";
import { localDay } from "../day/businessDay";
import { sameId } from "../ids";
import type { ListKey, Stored } from "../records/stored";
import { recordsAtHand } from "./figures/recordsAtHand";
import { reportDay, reportInRange } from "./figures/reportRecords";
import { movementsAtHand } from "./movements/stockMovement";
import { reportedItems } from "./reportedItems";
import type { ReportPeriod } from "./reportFile";
import type { ShopRecords } from "./shopRecords";

/** A small shop, all of whose lists are at hand. */
export function shopAtHand(list: <Key extends ListKey>(key: Key) => Stored<Key>, now: number): ShopRecords {
  const products = reportedItems(list("pos_products"), list("pos_variants"));
  const orders = list("pos_completed_orders");
  const returns = list("pos_returns");
  const customerSales = new Map<string, number>();
  // Sums over all orders, whatever the period: two of 300 and 200 by one customer give 500. Orders
  // without a customer are passed over.
  for (const { customerId, total } of orders) {
    if (customerId) customerSales.set(customerId, (customerSales.get(customerId) ?? 0) + total);
  }

  return {
    today: localDay(now),
    sizes: list("pos_sizes"),
    data: (period: ReportPeriod) => ({
      today: localDay(now),
      ...recordsAtHand({ ...period, orders, returns, expenses: list("pos_expenses") }),
      givenBack: returns,
      products,
      articles: products.map((item) => ({ ...item, options: itemOptions(item) })),
      purchases: list("pos_purchases"),
      customers: list("pos_customers"),
      suppliers: list("pos_suppliers"),
      ledger: list("pos_ledger_txns"),
      cash: list("pos_cash_txns"),
      moves: (_fields, productId) =>
        list("pos_stock_moves").filter(
          (move) => reportInRange(reportDay(move), period) && (!productId || sameId(move.productId, productId)),
        ),
      customerSales,
    }),
    dashboard: () => ({
      closes: list("pos_day_closes"),
      orders,
      returns,
      txns: list("pos_ledger_txns"),
      items: products,
    }),
    movements: () => movementsAtHand({ orders, returns, moves: list("pos_stock_moves"), articles: products }),
    // The key goes unused, since nothing is held here: each call makes the table anew. Spreading
    // the rows gives an array, which has a length and can be sliced.
    table(_key, make) {
      const { head, rows } = make();
      return { head, rows: [...rows] };
    },
  };
}
