import type { ReportChoices } from "../../../shared/bridge/figureMethods";

/** What each filter of a report asks for, and its choice that leaves everything. */
export const filterLabels: Readonly<Record<keyof ReportChoices, { label: string; all: string }>> = {
  cashier: { label: "Salesperson / cashier", all: "All salespeople" },
  category: { label: "Category", all: "All categories" },
  productId: { label: "Product", all: "All products" },
  brand: { label: "Brand", all: "All brands" },
  unit: { label: "Sale unit", all: "All units" },
  availability: { label: "Availability", all: "All stock" },
  supplierId: { label: "Supplier", all: "All suppliers" },
  customerId: { label: "Customer", all: "All customers" },
};
