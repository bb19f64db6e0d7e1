import type { SaleOrder } from "../../records/sale";
import { type FigureRecords, reportDay, reportInRange } from "./reportRecords";
import { costByDay, goodsSold, salesByDay, soldBy } from "./salesSums";

interface AtHand extends Pick<FigureRecords, "from" | "to" | "returns" | "expenses"> {
  /** At least those of the period, and older ones that goods came back of. */
  orders: readonly SaleOrder[];
}

/** Figures of records that are at hand. */
export function recordsAtHand({ orders, ...records }: AtHand): FigureRecords {
  const sales = orders.filter((sale) => reportInRange(reportDay(sale), records));
  const byId = new Map(orders.map((sale) => [String(sale.id), sale]));
  return {
    ...records,
    sales: () => sales,
    salesByDay: () => salesByDay(sales),
    costByDay: () => costByDay(sales),
    goodsSold: (cashier) => goodsSold(soldBy(sales, cashier)),
    paidSales: (cashier) => soldBy(sales, cashier),
    saleOf: ({ originalOrderId }) => byId.get(String(originalOrderId)),
  };
}
