/*
 * Reduces the purchases of a period to totals and a list of rows, both drawn from the same
 * selection. The list keeps every status, while the totals look at Received and Pending only.
 * Suppliers are counted over both of these but broken down for received goods alone, so the count
 * can be higher than the number of entries in the breakdown.
 */
import type { FigureAnswer, PurchaseSummary } from "../../bridge/figureMethods";
import { money } from "../../money/money";
import type { Purchase } from "../../records/purchase";
import { reportNumber, sumOf } from "../figures/reportRecords";
import type { ReportPeriod } from "../reportFile";
import { purchaseDay, purchasedQuantity, purchasesOf } from "../tables/purchaseTables";

type Bought = Pick<Purchase, "supplierId" | "supplier" | "status" | "totalCost">;

/** What has come in and what is still to come. Called-off purchases count nowhere. */
function summarizePurchases(purchases: readonly Bought[]): PurchaseSummary {
  // A negative total counts as 0, so it cannot lower the sums; the rows below still show the
  // figure as recorded.
  const worthOf = ({ totalCost }: Bought) => Math.max(0, reportNumber(totalCost));
  // The id goes before the name, so a renamed supplier stays one and two of the same name stay
  // apart.
  const supplierOf = ({ supplierId, supplier }: Bought) => String(supplierId || supplier || "unknown");
  const received = purchases.filter(({ status }) => status === "Received");
  const pending = purchases.filter(({ status }) => status === "Pending");

  const suppliers = new Map<string, PurchaseSummary["receivedBySupplier"][number]>();
  for (const purchase of received) {
    const id = supplierOf(purchase);
    // The name is taken from the first purchase met for a supplier; later ones add only to count
    // and total.
    const { name, count, total } = suppliers.get(id) ?? {
      name: purchase.supplier?.trim() || "Unknown supplier",
      count: 0,
      total: 0,
    };
    suppliers.set(id, { id, name, count: count + 1, total: money(total + worthOf(purchase)) });
  }
  return {
    receivedCount: received.length,
    receivedValue: money(sumOf(received, worthOf)),
    pendingCount: pending.length,
    pendingValue: money(sumOf(pending, worthOf)),
    supplierCount: new Set([...received, ...pending].map(supplierOf)).size,
    receivedBySupplier: [...suppliers.values()].sort((a, b) => b.total - a.total),
  };
}

/** The purchases of a period. */
export function purchaseFigures(all: readonly Purchase[], period: ReportPeriod): FigureAnswer<"purchases"> {
  const purchases = purchasesOf(all, period);
  const rows = purchases.map((purchase) => ({
    id: String(purchase.id),
    date: purchaseDay(purchase),
    invoice: purchase.invoice || String(purchase.id),
    supplier: purchase.supplier || "Unknown supplier",
    quantity: purchasedQuantity(purchase),
    totalCost: reportNumber(purchase.totalCost),
    status: purchase.status,
  }));
  // Newest first: "2026-05-01" against "2026-05-03" gives 1 and goes behind. Equal dates give zero
  // and keep their order.
  return {
    ...summarizePurchases(purchases),
    purchases: rows.sort((a, b) => (a.date < b.date ? 1 : -Number(a.date > b.date))),
  };
}
