import { purchaseNumber } from "../../../shared/events/purchaseNumber";
import type { Purchase } from "../../../shared/records/purchase";
import { matchesAmountSearch, matchesRecordSearch, matchesTextPrefix } from "../../core/text/searchMatching";

/** The search boxes of the purchases list. Those that are filled combine. */
export const SEARCH_BOXES = [
  { key: "supplier", label: "Supplier", placeholder: "Supplier name" },
  { key: "query", label: "Item / Barcode", placeholder: "Product name or scan barcode" },
  { key: "purchase", label: "Purchase #", placeholder: "e.g. 1" },
  { key: "supplierInvoice", label: "Supplier Invoice #", placeholder: "Supplier bill number" },
  { key: "amount", label: "Total (Rs)", placeholder: "e.g. =250 / 200-300" },
] as const;

export type PurchaseSearch = Readonly<Record<(typeof SEARCH_BOXES)[number]["key"], string>>;

export const NO_SEARCH: PurchaseSearch = { supplier: "", query: "", purchase: "", supplierInvoice: "", amount: "" };

export function matchesPurchaseSearch(purchase: Purchase, search: PurchaseSearch): boolean {
  const { supplier, invoice, supplierInvoice, totalCost, items } = purchase;
  return (
    matchesTextPrefix(supplier, search.supplier) &&
    (!search.query.trim() || items.some(({ name, sku }) => matchesRecordSearch(search.query, name, sku))) &&
    [purchaseNumber(invoice), invoice].some((number) => matchesTextPrefix(number, search.purchase)) &&
    matchesTextPrefix(supplierInvoice, search.supplierInvoice) &&
    matchesAmountSearch(totalCost, search.amount)
  );
}
