import type { Identified } from "./common";
import type { PaymentSplit } from "./sale";

/** What was sold by each way to pay, as in `cashSales`. */
type TenderSales = Record<`${keyof PaymentSplit}Sales`, number>;

/** Rupees with two decimals, summed in whole paisa. */
export interface DayCloseTotals extends TenderSales {
  opening: number;
  cashReceived: number;
  cashExpenses: number;
  supplierPayments: number;
  cashOut: number;
  refunds: number;
  expected: number;
  /** Split bills whose tenders are not known. */
  unresolvedSplit: number;
}

/** One counted and closed period (`pos_day_closes`), newest first; never changed once stored. */
export interface DayCloseRecord extends Identified {
  /** The last business date the close covers. */
  date: string;
  /** The first one, when it covers several. */
  firstDate?: string;
  periodFrom?: string;
  closedAt: string;
  /** The business date that this close opens. Absent on closes of the older form. */
  nextBusinessDate?: string;
  /**
   * The open day was still to come when the drawer was counted, or had just begun, and stays open: the totals are those of
   * `nextBusinessDate`, as far as it had got.
   */
  leavesDayOpen?: true;
  totals: DayCloseTotals;
  /**
   * What this close and earlier ones have counted of `nextBusinessDate` and later dates, without the amounts of 0. The next
   * close adds those dates up as well, and takes this off. Closes of older versions lack it.
   */
  countedAhead?: Partial<DayCloseTotals>;
  /** The cash that was found in the drawer, and what that is more or less than expected. */
  counted?: number;
  difference?: number;
  /** Who has closed the day. */
  user?: string;
  /** The numbers of bills, and the ids of returns, that the totals hold although the shop server had refused them until then. */
  refusedSales?: readonly string[];
  /** What its report has told in rupees, where its PC has mailed that before it was a counter of this shop. */
  reported?: { total: number; profit: number };
  /** On closes that another counter has made. */
  counterId?: string;
  [detail: string]: unknown;
}
