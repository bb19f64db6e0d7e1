import type { ReportFilters } from "./reportFile";

/** The rankings of articles. */
export const PRODUCT_REPORTS = [
  "Product Performance",
  "Best Selling Products",
  "Least Selling Products",
  "Unsold Products",
  "Product Profitability",
  "Product Returns",
] as const;

export type ProductReport = (typeof PRODUCT_REPORTS)[number];

interface Option {
  /** Reports are offered by groups, in the order in which these first come. */
  group: string;
  name: string;
  /** What the report can be narrowed by, in the order in which it is asked. */
  filters: readonly (keyof ReportFilters)[];
}

const RANKING = ["cashier", "category", "productId"] as const;

/** The reports that a person can choose from. */
export const REPORT_OPTIONS = [
  { group: "Sales", name: "Sales Register", filters: ["cashier"] },
  { group: "Sales", name: "Returns Register", filters: ["cashier"] },
  { group: "Financial", name: "Profit & Loss", filters: [] },
  { group: "Sales", name: "Daily Sales Report", filters: ["cashier"] },
  { group: "Sales", name: "Monthly Sales Report", filters: ["cashier"] },
  { group: "Products", name: "Product Performance", filters: RANKING },
  { group: "Products", name: "Best Selling Products", filters: RANKING },
  { group: "Products", name: "Least Selling Products", filters: RANKING },
  { group: "Products", name: "Unsold Products", filters: RANKING },
  { group: "Products", name: "Product Profitability", filters: RANKING },
  { group: "Products", name: "Product Returns", filters: RANKING },
  { group: "Sales", name: "Sales by Product", filters: ["cashier", "productId"] },
  { group: "Sales", name: "Sales by Category", filters: ["cashier", "category"] },
  { group: "Sales", name: "Payment Methods Report", filters: ["cashier"] },
  { group: "Sales", name: "Sales by Cashier", filters: ["cashier"] },
  { group: "Inventory", name: "Stock Summary", filters: ["productId"] },
  { group: "Inventory", name: "Low Stock Report", filters: ["productId"] },
  { group: "Inventory", name: "Stock Movement", filters: ["productId"] },
  { group: "Purchases", name: "Purchase Summary", filters: ["supplierId"] },
  { group: "Purchases", name: "Purchase by Supplier", filters: ["supplierId"] },
  { group: "Purchases", name: "Purchase Payment Report", filters: ["supplierId"] },
  { group: "Customers", name: "Customer List", filters: ["customerId"] },
  { group: "Customers", name: "Customer Ledger", filters: ["customerId"] },
  { group: "Customers", name: "Outstanding Balances", filters: ["customerId"] },
  { group: "Customers", name: "Collection Report", filters: ["customerId"] },
  { group: "Expenses", name: "Expenses Report", filters: ["category"] },
  {
    group: "Rate List",
    name: "Product Rate List",
    filters: ["category", "brand", "productId", "unit", "availability"],
  },
] as const satisfies readonly Option[];

export type ReportOption = (typeof REPORT_OPTIONS)[number];

/** "Stock Valuation" is not offered by name: only the stock's own screen saves it. */
export type ReportName = ReportOption["name"] | "Stock Valuation";

/** Reports of what is now, whatever the period: they are dated with the day on which they are made. */
export const PRESENT_REPORTS: ReadonlySet<string> = new Set<ReportName>([
  "Product Rate List",
  "Stock Summary",
  "Low Stock Report",
  "Stock Valuation",
  "Customer List",
]);
