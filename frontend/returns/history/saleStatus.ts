import type { SaleStatus } from "../../../shared/records/sale";
import { isFullyReturned } from "../rules/returnsOfBills";

/** How the lists of sales show what became of one. */
export function saleStatus(status: SaleStatus): { label: string; tone: "good" | "warn" | "bad" } {
  if (isFullyReturned({ status })) return { label: "Returned", tone: "bad" };
  if (status === "partially_returned") return { label: "Partially Returned", tone: "warn" };
  return { label: "Completed", tone: "good" };
}
