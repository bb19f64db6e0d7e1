/** What the shop has sold, earned and has in stock. */
export { buildProductReport, PRODUCT_REPORTS, type ProductReport } from "./figures/productReport";
export type { ReportData, ReportFile, ReportFilters } from "./figures/reportData";
export { type StockValue, stockValuation } from "./figures/stockValuation";
