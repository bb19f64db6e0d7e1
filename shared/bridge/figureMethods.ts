import type { AnalysisDimension, ClaimRow, PesticideSaleRow, SalesAnalysisRow, TraceRow } from "../agri/registerRows";
import type { SoldArticle } from "../agri/soldArticles";
import type { Expense } from "../records/cash";
import type { SaleStatus } from "../records/sale";
import type { StockValue } from "../reports/figures/stockValuation";
import type { SalesSummary } from "../reports/figures/summarizeSales";
import type { ReportCell, ReportFilters, ReportPeriod } from "../reports/reportFile";
import type { ReportName } from "../reports/reportOptions";

/** Which part of a long table is wanted. Pages count from 1; after the last one comes the last one again. */
export interface PageAsked {
  page: number;
  pageSize: number;
}

/** One page of a long table. */
export interface RowsPage<Row> {
  rows: readonly Row[];
  /** How many rows the whole table has. */
  count: number;
}

/** Some days of a period, as one group of bars. */
export interface ChartBucket extends ReportPeriod {
  /** Its first day, as "5 May". */
  day: string;
  sales: number;
  profit: number;
}

/** A part of the net sales, in rupees and in percent from 0 on. */
export interface Share {
  name: string;
  amount: number;
  percent: number;
}

export interface Overview {
  /** Of the whole period; what stands on the other tabs too is here. */
  summary: SalesSummary;
  /** Twelve at most. */
  chart: readonly ChartBucket[];
  payments: readonly Share[];
}

export interface ExpenseFigures {
  total: number;
  average: number;
  expenses: readonly Expense[];
}

export interface InventoryFigures {
  value: StockValue;
  lowStock: number;
  outOfStock: number;
  /** Batches in stock that expire soon or have expired; missing in a shop without dated goods. */
  expiring?: number;
  /** Percent of the stock's cost that lies in the shop; the rest lies in the godown. */
  shopShare: number;
}

export interface PurchaseSummary {
  receivedCount: number;
  receivedValue: number;
  pendingCount: number;
  pendingValue: number;
  supplierCount: number;
  /** The highest total first. */
  receivedBySupplier: readonly { id: string; name: string; count: number; total: number }[];
}

export interface PurchaseRow {
  id: string;
  date: string;
  invoice: string;
  supplier: string;
  quantity: number;
  totalCost: number;
  status: string;
}

export interface SizeRow {
  size: string;
  sold: number;
  revenue: number;
  /** Whole percent of all that was sold. */
  share: number;
  stock: number;
}

export interface SizeFigures {
  rows: readonly SizeRow[];
  sold: number;
  /** Three at most, the best first. */
  bestSellers: readonly string[];
}

export interface PrescriptionRow {
  /** As "05 May 2026, 09:07 pm". */
  date: string;
  invoice: string;
  patient: string;
  doctor: string;
  ref: string;
  medicines: string;
}

export interface ReportPage extends RowsPage<readonly ReportCell[]> {
  columns: readonly string[];
  /** How many rows the report has without the search. */
  total: number;
}

export interface Choice {
  value: string;
  label: string;
}

/** What a report can be narrowed to, by the names of its filters. */
export type ReportChoices = Readonly<Record<keyof ReportFilters, readonly Choice[]>>;

/** What the shop has done today, in rupees. */
export interface DashboardFigures {
  /** When a day was closed on today's date, in milliseconds: then only what came after it counts. */
  closedSince: number | null;
  rangeTotal: number;
  orderCount: number;
  /** Percent against yesterday; null when there was nothing yesterday. */
  salesChange: number | null;
  ordersChange: number | null;
  creditAmount: number;
  creditBillCount: number;
  returnCount: number;
  /** By the hour, from 9 in the morning to 9 in the evening. */
  chartData: readonly { time: string; sales: number }[];
  /** Six at most. */
  categoryData: readonly { name: string; value: number }[];
  categoryTotal: number;
  /** The latest first. */
  recentSales: readonly RecentSale[];
}

export interface RecentSale {
  id: string;
  customerName: string;
  /** How many goods the customer has kept, by their quantities. */
  itemCount: number;
  /** ISO 8601. */
  time: string;
  /** After returns. */
  total: number;
  status: SaleStatus;
}

export interface StockRegisterLine {
  id: string;
  name: string;
  label: string;
  opening: number;
  received: number;
  /** "Engro #4711; Fatima #12" */
  receivedFrom: string;
  sold: number;
  returned: number;
  adjusted: number;
  closing: number;
}

export interface BatchTrace extends RowsPage<TraceRow> {
  /** Articles in the catalogue with this batch. */
  packs: number;
  received: number;
  sold: number;
  buyers: number;
}

/** One change of the stock, by whatever made it. */
export interface MovementRow {
  id: string;
  /** In milliseconds. */
  date: number;
  productName: string;
  /** What tells it from the others of its product, as its bill says. */
  variant: string;
  /** The article of a movement without a bill. */
  productId?: number;
  sku: string;
  type: string;
  ref: string;
  /** The customer, or who did it. */
  party: string;
  /** Positive into stock, negative out of it. */
  qty: number;
  /** What was there of the chosen product after it. */
  running?: number;
}

/** Empty texts don't narrow the list. The days are calendar days. */
export interface MovementsAsked extends ReportPeriod, PageAsked {
  product: string;
  type: string;
  search: string;
  /** Leaves out what came after this moment, so that nothing moves while page after page is read. */
  until?: number;
}

export interface MovementPage extends RowsPage<MovementRow> {
  totals: { stockIn: number; stockOut: number; net: number };
  /** Names of products on old bills that no article has any more. */
  otherNames: readonly string[];
  /** Nothing has ever changed the stock. */
  isEmpty: boolean;
}

/** Everything that the figures can be asked, and what they answer. Amounts are rupees. */
export interface Figures {
  overview: { asked: ReportPeriod; answer: Overview };
  /** The highest amount first. */
  categories: { asked: ReportPeriod; answer: readonly Share[] };
  expenses: { asked: ReportPeriod; answer: ExpenseFigures };
  inventory: { asked: object; answer: InventoryFigures };
  /** The latest purchase first. */
  purchases: { asked: ReportPeriod; answer: PurchaseSummary & { purchases: readonly PurchaseRow[] } };
  sizes: { asked: ReportPeriod; answer: SizeFigures };
  prescriptions: { asked: ReportPeriod & PageAsked; answer: RowsPage<PrescriptionRow> };
  /** One of the named reports, as it is looked at. */
  report: { asked: ReportAsked & PageAsked; answer: ReportPage };
  reportChoices: { asked: ReportPeriod; answer: ReportChoices };
  dashboard: { asked: { today: string }; answer: DashboardFigures };
  pesticideRegister: { asked: ReportPeriod & PageAsked; answer: RowsPage<PesticideSaleRow> };
  stockRegister: { asked: ReportPeriod; answer: readonly StockRegisterLine[] };
  /** Of all sales and purchases ever made. */
  batchTrace: { asked: { batch: string } & PageAsked; answer: BatchTrace };
  companyClaims: { asked: ReportPeriod; answer: readonly ClaimRow[] };
  inspectorSamples: { asked: ReportPeriod; answer: readonly ClaimRow[] };
  /** Everything that changed the stock, the newest first. */
  stockMovement: { asked: MovementsAsked; answer: MovementPage };
  /** The same for a file: it isn't given up when the screen asks for something else meanwhile. */
  stockMovementFile: { asked: MovementsAsked; answer: MovementPage };
  /** What was sold of each article, for each of the periods. */
  soldArticles: { asked: { periods: readonly ReportPeriod[] }; answer: readonly (readonly SoldArticle[])[] };
  /** The highest value first. */
  salesAnalysis: { asked: ReportPeriod & { dimension: AnalysisDimension }; answer: readonly SalesAnalysisRow[] };
}

export type FigureName = keyof Figures;
export type FigureAsked<Name extends FigureName> = Figures[Name]["asked"];
export type FigureAnswer<Name extends FigureName> = Figures[Name]["answer"];

/** A named report; `search` leaves only the rows that have the text in one of their cells. */
export interface ReportAsked extends ReportPeriod {
  name: ReportName;
  filters?: ReportFilters;
  search?: string;
}

/** A table that can be saved and printed whole. */
export type FileAsked =
  | ReportAsked
  | (ReportPeriod & { name: "Sales by Size" | "Prescription Register" })
  | (ReportPeriod & { name: "Pesticide Sales Register" | "Stock Register" | "Company Claims" | "Inspector Samples" })
  | (ReportPeriod & { name: "Batch Trace"; batch: string })
  | (ReportPeriod & { name: "Sales Analysis"; dimension: AnalysisDimension });

/** Some rows of a table on its way to a file. */
export interface FilePiece {
  /** With the period in it, and ".csv" at its end. */
  filename: string;
  /** With the period, for a page's heading. */
  title: string;
  columns: readonly string[];
  rows: readonly ReportCell[][];
  /** Asks for the rows that follow; missing with the last ones. */
  next?: string;
}

/** What the shop has sold, earned and has in stock. Screens ask with `useFigures` and `exportReport` (`frontend/reports`). */
export interface FigureMethods {
  /** Asked again for the same figures with something else, the host gives up the older question. */
  figures<Name extends FigureName>(name: Name, asked: FigureAsked<Name>): Promise<FigureAnswer<Name>>;
  /** The rows of a table as it was when the first piece was asked for. Needs the right to export. */
  reportFile(asked: FileAsked | { next: string }): Promise<FilePiece>;
}
