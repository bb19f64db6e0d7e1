import type { DashboardRecords } from "./dashboard/dashboardFigures";
import type { LongTable } from "./longTable";
import type { ShopMovements } from "./movements/stockMovement";
import type { ReportData } from "./reportData";
import type { ReportPeriod } from "./reportFile";

/** The shop as the figures read it: the host's thread from the store, the browser preview from the little that it has. */
export interface ShopRecords {
  /** The calendar day. */
  readonly today: string;
  /** The shop's sizes in their order. */
  readonly sizes: readonly string[];
  /** What a period's reports are made of; each part is read when it is first asked for. */
  data(period: ReportPeriod): ReportData;
  dashboard(today: string): DashboardRecords;
  /** Everything that changed the stock from a calendar day on; an empty text stands for ever. */
  movements(since: string): ShopMovements;
  /** Holds a long table, so that its other pages need not be worked out again. `key` says what is in it. */
  table<Row, Head>(key: unknown, make: () => { head: Head; rows: Iterable<Row> }): { head: Head; rows: LongTable<Row> };
}
