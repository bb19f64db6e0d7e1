import type { SaleOrder } from "../../records/sale";
import {
  cashierOf,
  type DayCost,
  type DaySales,
  type GoodsSold,
  isCostUnknown,
  reportDay,
  reportNumber,
} from "./reportRecords";

/** The sums that the store else makes by itself, for sales that are at hand. All of them are to be of the period. */

/** The groups of some rows in the order in which they first come. */
function grouped<Row, Group>(
  rows: Iterable<Row>,
  keyOf: (row: Row) => string,
  begin: (row: Row) => Group,
  add: (group: Group, row: Row) => void,
): Group[] {
  const groups = new Map<string, Group>();
  for (const row of rows) {
    const key = keyOf(row);
    const group = groups.get(key) ?? begin(row);
    groups.set(key, group);
    add(group, row);
  }
  return [...groups.values()];
}

export const salesByDay = (sales: Iterable<SaleOrder>): DaySales[] =>
  grouped(
    sales,
    reportDay,
    (sale) => ({ day: reportDay(sale), sales: 0, total: 0, tax: 0, markup: 0 }),
    (sums, { total, tax, installment }) => {
      sums.sales += 1;
      sums.total += reportNumber(total);
      sums.tax += reportNumber(tax);
      sums.markup += reportNumber(installment?.markup);
    },
  );

export const costByDay = (sales: Iterable<SaleOrder>): DayCost[] =>
  grouped(
    sales,
    reportDay,
    (sale): DayCost => ({ day: reportDay(sale), cost: 0, missingCost: false }),
    (sums, { items = [], total }) => {
      if (items.length === 0 && reportNumber(total) !== 0) sums.missingCost = true;
      for (const line of items) {
        sums.cost += reportNumber(line.cost) * reportNumber(line.quantity);
        if (isCostUnknown(line)) sums.missingCost = true;
      }
    },
  );

/** The sales of one cashier, or all where none is named. */
export const soldBy = (sales: readonly SaleOrder[], cashier: string | undefined): readonly SaleOrder[] =>
  cashier ? sales.filter((sale) => cashierOf(sale) === cashier) : sales;

export const goodsSold = (sales: readonly SaleOrder[]): GoodsSold[] =>
  grouped(
    sales.flatMap((sale) => (sale.items ?? []).map((line) => ({ line, sale }))),
    ({ line: { productId, sku, name } }) => JSON.stringify([productId, sku, productId == null && !sku && name]),
    ({ line: { productId, sku, name } }): GoodsSold => ({
      productId,
      sku: sku ?? "",
      name: name ?? "",
      quantity: 0,
      amount: 0,
      cost: 0,
      missingCost: false,
      lastSale: "",
    }),
    (goods, { line, sale }) => {
      const quantity = reportNumber(line.quantity);
      goods.quantity += quantity;
      goods.amount += reportNumber(line.price) * quantity * keptShare(sale);
      goods.cost += reportNumber(line.cost) * quantity;
      if (isCostUnknown(line) && quantity !== 0) goods.missingCost = true;
      if (quantity > 0 && reportDay(sale) > goods.lastSale) goods.lastSale = reportDay(sale);
    },
  );

/** What the discount on a whole bill leaves of the price of each line. */
function keptShare({ subtotal, discount }: SaleOrder): number {
  const full = reportNumber(subtotal);
  return full > 0 ? Math.max(0, 1 - reportNumber(discount) / full) : 1;
}
