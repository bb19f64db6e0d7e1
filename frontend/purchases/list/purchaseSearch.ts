import { purchaseNumber } from "../../../shared/events/purchaseNumber";
import type { Purchase } from "../../../shared/records/purchase";
import { foundOrWithin } from "../../core/text/recordSearcher";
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

/** Whether a purchase fits the text of a box. */
const FITS: Readonly<Record<keyof PurchaseSearch, (purchase: Purchase, text: string) => boolean>> = {
  supplier: ({ supplier }, text) => matchesTextPrefix(supplier, text),
  query: ({ items }, text) => !text.trim() || items.some(({ name, sku }) => matchesRecordSearch(text, name, sku)),
  purchase: ({ invoice }, text) => [purchaseNumber(invoice), invoice].some((number) => matchesTextPrefix(number, text)),
  supplierInvoice: ({ supplierInvoice }, text) => matchesTextPrefix(supplierInvoice, text),
  amount: ({ totalCost }, text) => matchesAmountSearch(totalCost, text),
};

/** The purchases that fit every box; where none begins with the text of one, those that have it anywhere inside. */
export function foundPurchases(purchases: readonly Purchase[], search: PurchaseSearch): readonly Purchase[] {
  return SEARCH_BOXES.reduce(
    (left, { key }) => foundOrWithin((text) => left.filter((purchase) => FITS[key](purchase, text)), search[key]),
    purchases,
  );
}
