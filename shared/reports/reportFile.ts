/** The first and the last day of a period; an empty one leaves that end open. */
export interface ReportPeriod {
  from: string;
  to: string;
}

export type ReportCell = string | number;

/** A report as it is made, row by row: a history can have more of them than a memory holds. */
export interface Table {
  columns: readonly string[];
  rows: Iterable<ReportCell[]>;
}

/** One report as it is saved: the first row holds the titles. */
export interface ReportFile {
  /** Ends with ".csv". */
  filename: string;
  rows: ReportCell[][];
}

/** Narrows a report; an empty field doesn't. */
export interface ReportFilters {
  cashier?: string;
  category?: string;
  /** A variant's id. */
  productId?: string;
  brand?: string;
  unit?: string;
  availability?: "in" | "out";
  supplierId?: string;
  customerId?: string;
}
