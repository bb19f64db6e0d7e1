import type { CartLine } from "../../records/sale";
import {
  type FigureRecords,
  itemFinder,
  type ReportedItem,
  type ReportedSale,
  reportDay,
  reportInRange,
  reportNumber,
  returnedLines,
  saleFinder,
} from "./reportRecords";

/** How one article has sold in a period. */
export interface ProductPerformanceRow {
  key: string;
  sku: string;
  name: string;
  category: string;
  unit: string;
  stock: number;
  /** Still in the catalogue. */
  current: boolean;
  sold: number;
  returned: number;
  /** Without tax, less what was refunded. */
  revenue: number;
  cost: number;
  missingCost: boolean;
  /** Empty when nothing was sold in the period. */
  lastSale: string;
}

/** Narrows a report; an empty field doesn't. */
export interface PerformanceFilters {
  cashier?: string;
  category?: string;
  productId?: string;
}

const cashierOf = (sale: ReportedSale | undefined): string => sale?.cashier?.trim() || "Unassigned";

/** Every article in the catalogue, sold or not, and whatever else was sold or came back. */
export function productPerformance(
  records: FigureRecords & { products: readonly ReportedItem[] },
  filters: PerformanceFilters = {},
): ProductPerformanceRow[] {
  const { orders, returns, products } = records;
  const rows = new Map<string, ProductPerformanceRow>();
  const itemOf = itemFinder(products);
  const saleOf = saleFinder(orders);
  const isWanted = (sale: ReportedSale | undefined) => !filters.cashier || cashierOf(sale) === filters.cashier;

  /** The row of a line; none when the filters leave it out. */
  const rowOf = (item: ReportedItem | undefined, line?: CartLine): ProductPerformanceRow | undefined => {
    const category = item?.category || "Other";
    if (filters.productId && String(item?.id ?? line?.productId) !== filters.productId) return undefined;
    if (filters.category && category !== filters.category) return undefined;
    const key = item ? `product:${item.id}` : `sku:${line?.sku || line?.productId || line?.name}`;
    const known = rows.get(key);
    if (known) return known;
    const row = { ...describe(item, line), key, category, ...NOTHING_SOLD };
    rows.set(key, row);
    return row;
  };

  for (const item of products) if (!item.deletedAt) rowOf(item);

  for (const sale of orders) {
    const day = reportDay(sale);
    if (!reportInRange(day, records) || !isWanted(sale)) continue;
    const share = keptShare(sale);
    for (const line of sale.items ?? []) {
      const row = rowOf(itemOf(line), line);
      if (!row) continue;
      const quantity = reportNumber(line.quantity);
      row.sold += quantity;
      row.revenue += reportNumber(line.price) * quantity * share;
      addCost(row, line, quantity);
      if (quantity > 0 && day > row.lastSale) row.lastSale = day;
    }
  }

  for (const record of returns) {
    if (!reportInRange(reportDay(record), records)) continue;
    const sale = saleOf(record);
    if (!isWanted(sale)) continue;
    const lines = returnedLines(record, sale);
    const worthOf = (line: (typeof lines)[number]) => reportNumber(line.price) * reportNumber(line.returnQty);
    const value = lines.reduce((total, line) => total + worthOf(line), 0);
    const refund = Math.max(0, reportNumber(record.refundTotal) - reportNumber(record.returnedTax));
    for (const line of lines) {
      const row = rowOf(itemOf(line), line);
      if (!row) continue;
      const quantity = reportNumber(line.returnQty);
      row.returned += quantity;
      if (value !== 0) row.revenue -= (refund * worthOf(line)) / value;
      addCost(row, line, -quantity);
    }
  }
  return [...rows.values()];
}

const NOTHING_SOLD = { sold: 0, returned: 0, revenue: 0, cost: 0, missingCost: false, lastSale: "" };

function describe(item: ReportedItem | undefined, line: CartLine | undefined) {
  return {
    sku: item?.sku || line?.sku || "",
    name: item?.name || line?.name || "Unknown product",
    unit: item ? item.unit : "pcs",
    stock: item?.stock ?? 0,
    current: item !== undefined && !item.deletedAt,
  };
}

/** What the discount on the whole bill leaves of each line's price. */
function keptShare(sale: ReportedSale): number {
  const subtotal = reportNumber(sale.subtotal);
  return subtotal > 0 ? Math.max(0, 1 - reportNumber(sale.discount) / subtotal) : 1;
}

function addCost(row: ProductPerformanceRow, { cost }: CartLine, quantity: number): void {
  row.cost += reportNumber(cost) * quantity;
  if (cost == null && quantity !== 0) row.missingCost = true;
}
