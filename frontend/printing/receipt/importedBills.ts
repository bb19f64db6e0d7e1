import { money } from "../../../shared/money/money";
import type { PrintableOrder } from "./receiptData";

type ImportedFields = Pick<PrintableOrder, "externalId" | "invoiceNo" | "subtotal" | "discount" | "tax" | "total">;

const IMPORTED = "candela:tblSales:";
/** Less is the rounding of single lines. */
const SMALLEST_ADJUSTMENT = 0.5;

const isImported = ({ externalId }: Pick<PrintableOrder, "externalId">) => externalId?.startsWith(IMPORTED) ?? false;

/** What the shop's former program added to a bill, or took off it, beside discount and tax. */
export function billAdjustment(order: ImportedFields): number {
  if (!isImported(order)) return 0;
  const difference = money(order.total - (order.subtotal - (order.discount ?? 0) + (order.tax ?? 0)));
  return Number.isFinite(difference) && Math.abs(difference) >= SMALLEST_ADJUSTMENT ? difference : 0;
}

/** The number that the customer's old paper bill carries. */
export function oldInvoiceNumber(order: ImportedFields): string {
  return isImported(order) ? String(order.invoiceNo ?? "").trim() : "";
}
