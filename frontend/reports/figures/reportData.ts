import type { CashEntry } from "../../../shared/records/cash";
import type { LedgerEntry } from "../../../shared/records/ledger";
import type { Customer, Supplier } from "../../../shared/records/party";
import type { Purchase } from "../../../shared/records/purchase";
import type { StockMove } from "../../../shared/records/stock";
import type { PerformanceFilters } from "../../../shared/reports/figures/productPerformance";
import type { FigureRecords } from "../../../shared/reports/figures/reportRecords";
import type { CatalogueItem } from "../../catalogue";

/** Everything that a report of a period is made of. Removed articles are among the products: old bills name them. */
export interface ReportData extends FigureRecords {
  products: readonly CatalogueItem[];
  purchases: readonly Purchase[];
  customers: readonly Customer[];
  suppliers: readonly Supplier[];
  ledger: readonly LedgerEntry[];
  cash: readonly CashEntry[];
  moves: readonly StockMove[];
  /** What each customer has bought, by the customer's id. */
  customerSales?: ReadonlyMap<string, number>;
}

/** One report as it is shown and saved: the first row holds the titles. */
export interface ReportFile {
  /** Ends with ".csv". */
  filename: string;
  rows: (string | number)[][];
}

/** Narrows a report; an empty field doesn't. */
export interface ReportFilters extends PerformanceFilters {
  brand?: string;
  unit?: string;
  availability?: "in" | "out";
  supplierId?: string;
  customerId?: string;
}
