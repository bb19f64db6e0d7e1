/*
 * Names a work tab from its path alone: a prefix rule for product editing, then a table, then the
 * bare path.
 */
import { NAV_DEF } from "../house/navigation";

/**
 * These entries follow the menu's, so on an equal path they win.
 */
const LABELS = new Map([
  ...NAV_DEF.map(({ path, page }) => [path, page] as const),
  ["/pos", "POS"],
  ["/products/add", "Add Product"],
  ["/inventory/adjustment", "Stock Adjustment"],
  ["/purchases/new", "New Purchase"],
  ["/recent-sales", "Recent Sales"],
  ["/data-import", "Data Import"],
  ["/backup", "Backup"],
  ["/barcode-designer", "Barcode Designer"],
  ["/receipt-designer", "Receipt Designer"],
]);

/** What a work tab is called. */
export function labelFor(path: string): string {
  if (path.startsWith("/products/edit/")) return "Edit Product";
  return LABELS.get(path) ?? path.split("/").filter(Boolean).join(" / ");
}
