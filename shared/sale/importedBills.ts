import { money } from "../money/money";
import type { SaleOrder } from "../records/sale";

/** Bills that were taken over from the shop's former program kept their number there beside the new one. */
export interface ImportedBill {
  externalId?: string;
  /** Of a bill from a spreadsheet, whose number is the external id itself. */
  importSignature?: string;
  invoiceNo?: string | number;
  numberOnPaper?: string;
}

type BillSums = Pick<SaleOrder, "subtotal" | "total"> & Partial<Pick<SaleOrder, "discount" | "tax">>;

const IMPORTED = "candela:tblSales:";
const FROM_A_PROGRAM = /^(candela|foxpro|generic):/;
/** Less is the rounding of single lines. */
const SMALLEST_ADJUSTMENT = 0.5;

const isOfFormerProgram = ({ externalId }: ImportedBill) => externalId?.startsWith(IMPORTED) ?? false;

/** Whether a bill was sold with another program. */
export function isImported(order: Pick<SaleOrder, "imported" | "legacyImport" | "legacy" | "externalId">): boolean {
  const hasMark = order.imported || order.legacyImport || order.legacy;
  return Boolean(hasMark) || String(order.externalId ?? "").startsWith("candela:");
}

/** What the shop's former program added to a bill, or took off it, beside discount and tax. */
export function billAdjustment(order: ImportedBill & BillSums): number {
  if (!isOfFormerProgram(order)) return 0;
  const difference = money(order.total - (order.subtotal - (order.discount ?? 0) + (order.tax ?? 0)));
  return Number.isFinite(difference) && Math.abs(difference) >= SMALLEST_ADJUSTMENT ? difference : 0;
}

/** The number that the customer's old paper bill carries. */
export function oldInvoiceNumber(order: ImportedBill): string {
  if (order.numberOnPaper) return order.numberOnPaper;
  if (order.importSignature) return order.externalId ?? "";
  return FROM_A_PROGRAM.test(order.externalId ?? "") ? String(order.invoiceNo ?? "").trim() : "";
}
