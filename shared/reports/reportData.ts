import type { CatalogueItem } from "../catalogue/catalogueItem";
import type { CashEntry } from "../records/cash";
import type { LedgerEntry } from "../records/ledger";
import type { Customer, Supplier } from "../records/party";
import type { Purchase } from "../records/purchase";
import type { SaleReturn } from "../records/saleReturn";
import type { StockMove } from "../records/stock";
import type { ReportedItem } from "./figures/productPerformance";
import type { FigureRecords } from "./figures/reportRecords";
import type { LongTable } from "./longTable";

/** Reads the same of each movement, of one article alone where its id is given. */
export type MovesReader = <Field extends keyof StockMove>(
  fields: readonly Field[],
  productId?: string,
) => LongTable<Pick<StockMove, Field>>;

/** Everything that a report of a period is made of. Removed articles are among the products: old bills name them. */
export interface ReportData extends FigureRecords {
  /** The calendar day. */
  today: string;
  /** The same as `products`, with the little that sums need: it is there in a tenth of the time. */
  articles: readonly ReportedItem[];
  products: readonly CatalogueItem[];
  purchases: readonly Purchase[];
  customers: readonly Customer[];
  suppliers: readonly Supplier[];
  ledger: readonly LedgerEntry[];
  cash: readonly CashEntry[];
  /** Reads the movements of the stock in the period, the newest first. */
  moves: MovesReader;
  /** Whatever ever came back of the period's sales. */
  givenBack: readonly SaleReturn[];
  /** What each customer has ever bought, by the customer's id. */
  customerSales: ReadonlyMap<string, number>;
}
