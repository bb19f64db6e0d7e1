import type { SizeFigures } from "../../bridge/figureMethods";
import { money } from "../../money/money";
import { roundQty } from "../../money/quantities";
import { netQuantity } from "../../returns/netSale";
import { NOTHING_GIVEN_BACK, returnsByBill } from "../../returns/returnsOfBills";
import { periodReturns } from "../figures/periodRecords";
import type { ReportData } from "../reportData";

const BEST_SELLERS = 3;

/** A line of a bill writes shade, pack and batch behind its size: "30ml · Plum · Batch B1". */
const sizeOf = (text: string): string => text.split(" · ", 1)[0] ?? text;

/** What customers have kept of each size, and what is left of it. `sizes` are the shop's in their order. */
export function sizeFigures(data: ReportData, sizes: readonly string[]): SizeFigures {
  const rows = new Map<string, { size: string; sold: number; revenue: number; stock: number }>();
  const rowOf = (size: string) => {
    const known = rows.get(size);
    if (known) return known;
    const row = { size, sold: 0, revenue: 0, stock: 0 };
    rows.set(size, row);
    return row;
  };
  const returns = returnsByBill(data.givenBack);
  const sizeById = new Map(data.products.map(({ id, size }) => [id, size]));
  for (const sale of data.sales([], ["cartId", "productId", "size", "quantity", "price"], "size")) {
    for (const line of sale.items ?? []) {
      // What stands there for goods without a size is their pack.
      if (!line.size || sizeById.get(line.productId ?? 0) === "") continue;
      const kept = netQuantity(line, returns.get(String(sale.id)) ?? NOTHING_GIVEN_BACK);
      const row = rowOf(sizeOf(line.size));
      row.sold += kept;
      row.revenue += kept * line.price;
    }
  }
  // Of what came back without a bill, nobody knows which sale it was of: it counts on its own day.
  for (const { record } of periodReturns(data)) {
    for (const line of record.noReceipt ? record.items : []) {
      const size = sizeById.get(line.productId ?? 0);
      if (!size) continue;
      const row = rowOf(size);
      row.sold -= line.returnQty;
      row.revenue -= line.returnQty * line.price;
    }
  }
  for (const { size, stock, deletedAt } of data.products)
    if (size && !deletedAt) rowOf(size).stock += Math.max(0, stock);

  const all = [...rows.values()];
  const sold = roundQty(all.reduce((sum, row) => sum + row.sold, 0));
  // More can have come back of a size than was sold: it has no share, and takes none from the others.
  const shared = all.reduce((sum, row) => sum + Math.max(0, row.sold), 0);
  const placeOf = (size: string) => (sizes.includes(size) ? sizes.indexOf(size) : sizes.length);
  const sorted = all
    .sort((a, b) => placeOf(a.size) - placeOf(b.size) || a.size.localeCompare(b.size, undefined, { numeric: true }))
    .map((row) => ({
      size: row.size,
      sold: roundQty(row.sold),
      revenue: money(row.revenue),
      share: row.sold > 0 ? Math.round((100 * row.sold) / shared) : 0,
      stock: roundQty(row.stock),
    }));
  const best = sorted.filter((row) => row.sold > 0).sort((a, b) => b.sold - a.sold);
  return { rows: sorted, sold, bestSellers: best.slice(0, BEST_SELLERS).map(({ size }) => size) };
}
