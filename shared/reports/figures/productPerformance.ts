import { withOptions } from "../../catalogue/itemTitle";
import type { CartLine } from "../../records/sale";
import type { ReportFilters } from "../reportFile";
import { periodReturns } from "./periodRecords";
import {
  type FigureRecords,
  isCostUnknown,
  itemFinder,
  refundShares,
  reportNumber,
  returnedLines,
} from "./reportRecords";

/** Of an article in the catalogue, what these figures need. */
export interface ReportedItem {
  id: number;
  sku: string;
  name: string;
  /** What tells it from the others of its product. */
  options?: string;
  category: string;
  unit: string;
  stock: number;
  deletedAt?: string | null;
}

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

type Filters = Pick<ReportFilters, "cashier" | "category" | "productId">;
type NamedLine = Pick<CartLine, "productId" | "sku" | "name">;

/** Every article in the catalogue, sold or not, and whatever else was sold or came back. */
export function productPerformance(
  records: FigureRecords,
  products: readonly ReportedItem[],
  filters: Filters = {},
): ProductPerformanceRow[] {
  const rows = new Map<string, ProductPerformanceRow>();
  const itemOf = itemFinder(products);
  /** The row of a line; none when the filters leave it out. */
  const rowOf = (item: ReportedItem | undefined, line?: NamedLine): ProductPerformanceRow | undefined => {
    const category = item?.category || "Other";
    if (filters.productId && String(item?.id ?? line?.productId) !== filters.productId) return undefined;
    if (filters.category && category !== filters.category) return undefined;
    const key = item ? `product:${item.id}` : `sku:${line?.sku || line?.productId || line?.name}`;
    const known = rows.get(key);
    if (known) return known;
    const row = nothingSold(key, category, item, line);
    rows.set(key, row);
    return row;
  };

  for (const item of products) if (!item.deletedAt) rowOf(item);

  for (const goods of records.goodsSold(filters.cashier)) {
    const row = rowOf(itemOf(goods), goods);
    if (!row) continue;
    row.sold += goods.quantity;
    row.revenue += goods.amount;
    row.cost += goods.cost;
    row.missingCost ||= goods.missingCost;
    if (goods.lastSale > row.lastSale) row.lastSale = goods.lastSale;
  }

  for (const { record, sale } of periodReturns(records, filters)) {
    const lines = returnedLines(record, sale);
    const refundOf = refundShares(record, lines);
    for (const line of lines) {
      const row = rowOf(itemOf(line), line);
      if (!row) continue;
      const quantity = reportNumber(line.returnQty);
      row.returned += quantity;
      row.revenue -= refundOf(line);
      row.cost -= reportNumber(line.cost) * quantity;
      if (isCostUnknown(line) && quantity !== 0) row.missingCost = true;
    }
  }
  return [...rows.values()];
}

/** Written out, since there are tens of thousands: an object that is put together from others takes twenty times as long. */
function nothingSold(
  key: string,
  category: string,
  item: ReportedItem | undefined,
  line: NamedLine | undefined,
): ProductPerformanceRow {
  return {
    key,
    sku: item?.sku || line?.sku || "",
    name: withOptions(item?.name || line?.name || "Unknown product", item?.options),
    category,
    unit: item ? item.unit : "pcs",
    stock: item?.stock ?? 0,
    current: item !== undefined && !item.deletedAt,
    sold: 0,
    returned: 0,
    revenue: 0,
    cost: 0,
    missingCost: false,
    lastSale: "",
  };
}
