/*
 * Gathers the fixed texts of the audit screens: page name, statuses, and the choices for a new
 * audit. The `satisfies` clauses tie them to the stored session type, so a value that the session
 * doesn't know fails to compile.
 */
import type { StockAuditSession } from "../../../shared/records/stock";

/**
 * Serves both as the key of the permission check and as the name in the refusal, so changing it
 * changes who gets in.
 */
export const PAGE = "Stock Audit";

/**
 * The Record demands an entry for each status, so a new one can't be left without a label.
 */
export const STATUSES = {
  draft: { label: "Draft", tone: "neutral" },
  in_progress: { label: "In Progress", tone: "accent" },
  completed: { label: "Completed", tone: "good" },
  cancelled: { label: "Cancelled", tone: "bad" },
} as const satisfies Record<StockAuditSession["status"], unknown>;

export const AUDIT_TYPES = [
  { value: "standard", label: "Standard", note: "System stock visible" },
  { value: "blind", label: "Blind", note: "System stock hidden" },
] as const satisfies readonly { value: StockAuditSession["auditType"]; label: string; note: string }[];

export const COUNT_METHODS = [
  { value: "manual", label: "Manual", note: "Type quantity" },
  { value: "scanner", label: "Scanner", note: "Scan = +1" },
  { value: "scan_qty", label: "Scan + Qty", note: "Scan, then qty" },
] as const satisfies readonly { value: StockAuditSession["countMethod"]; label: string; note: string }[];

const METHOD_NAMES = { manual: "Manual Entry", scanner: "Barcode Scanner", scan_qty: "Scan + Qty" };

/** "SA-2026-0004 · Blind Count · Barcode Scanner". */
export function auditLine({ ref, auditType, countMethod }: StockAuditSession): string {
  // Whatever is not blind is called a standard count.
  return [ref, auditType === "blind" ? "Blind Count" : "Standard Count", METHOD_NAMES[countMethod]].join(" · ");
}
