import { cents } from "../../../shared/events/customerAccount";
import type { Purchase } from "../../../shared/records/purchase";

type Bought = Pick<Purchase, "supplierId" | "status" | "totalCost">;

/**
 * What was received from each supplier, in rupees, by the supplier's id as text. Who stands only on purchases that have
 * not arrived has a total of 0.
 */
export function supplierPurchaseTotals(purchases: readonly Bought[]): Map<string, number> {
  const totals = new Map<string, number>();
  for (const { supplierId, status, totalCost } of purchases) {
    if (!supplierId) continue;
    const id = String(supplierId);
    totals.set(id, (totals.get(id) ?? 0) + (status === "Received" ? cents(totalCost) : 0));
  }
  for (const [id, paisa] of totals) totals.set(id, paisa / 100);
  return totals;
}
