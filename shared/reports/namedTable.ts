/*
 * Turns a request for a saved table into its columns and rows, and separately into its title and
 * file name. `namedTable` picks the case by `asked.name`, reads the records through `shop`, and
 * pairs each heading with a function that takes the cell from a row; names without a case of their
 * own go to `reportTable`. `tableTitle` works from the same request but reads no records. The two
 * meet only in the name, so a new report needs a look at both: its columns in one, its dating in
 * the other.
 */
import type { AnalysisDimension, ClaimRow } from "../agri/registerRows";
import type { FileAsked } from "../bridge/figureMethods";
import { wholeRupees } from "../money/money";
import { reportTable } from "./buildReport";
import { datedTitle, type TableTitle } from "./datedTitle";
import { sumOf } from "./figures/reportRecords";
import { analysis, claims, movedStock, samples, soldPesticides, traceBatch } from "./registers";
import type { ReportPeriod, Table } from "./reportFile";
import { PRESENT_REPORTS } from "./reportOptions";
import type { ShopRecords } from "./shopRecords";
import { type Columns, tableOf } from "./tables/table";
import { prescriptions } from "./tabs/prescriptions";
import { sizeFigures } from "./tabs/sizeFigures";

/** The ways to look at the sales of farm goods, as they are offered. */
export const DIMENSIONS: Readonly<Record<AnalysisDimension, string>> = {
  company: "Company",
  category: "Category",
  kind: "Product kind",
  season: "Season",
  crop: "Crop",
};

/**
 * Spread into both the claims and the samples, whose rows have the same type. A change of order or
 * heading here shows in both files.
 */
const GOODS: Columns<ClaimRow> = [
  ["Product", ({ product }) => product],
  ["Batch", ({ batch }) => batch],
  ["Expiry", ({ expiry }) => expiry],
  ["Qty", ({ quantity }) => quantity],
];

/** A table as it is saved and printed whole. */
export function namedTable(shop: ShopRecords, asked: FileAsked): Table {
  // The order of the pairs in a case is the order of the columns in the file. Each case also
  // narrows `asked`, which is what makes `batch`, `dimension` and `filters` readable where they
  // are used.
  switch (asked.name) {
    case "Sales by Size":
      return tableOf(
        [
          ["Size", ({ size }) => size],
          ["Sold", ({ sold }) => sold],
          ["Revenue", ({ revenue }) => wholeRupees(revenue)],
          ["Share %", ({ share }) => share],
          ["In stock", ({ stock }) => stock],
        ],
        sizeFigures(shop.data(asked), shop.sizes).rows,
      );
    case "Prescription Register":
      return tableOf(
        [
          ["Date", ({ date }) => date],
          ["Invoice", ({ invoice }) => invoice],
          ["Patient", ({ patient }) => patient],
          ["Doctor", ({ doctor }) => doctor],
          ["Prescription no", ({ ref }) => ref],
          ["Medicines", ({ medicines }) => medicines],
        ],
        prescriptions(shop.data(asked)),
      );
    case "Pesticide Sales Register":
      return tableOf(
        [
          ["Date", ({ date }) => date],
          ["Invoice", ({ invoice }) => invoice],
          ["Buyer", ({ buyer }) => buyer],
          ["CNIC", ({ cnic }) => cnic],
          ["Village", ({ village }) => village],
          ["Product", ({ product }) => product],
          ["Reg no", ({ registrationNo }) => registrationNo],
          ["Batch", ({ batch }) => batch],
          ["Expiry", ({ expiry }) => expiry],
          ["Qty", ({ quantity }) => quantity],
        ],
        soldPesticides(shop.data(asked)),
      );
    // `movedStock` gets the shop and not `shop.data(asked)`, because it reads records beyond the
    // period's last day.
    case "Stock Register":
      return tableOf(
        [
          ["Product", ({ name }) => name],
          ["Pack / batch", ({ label }) => label],
          ["Opening", ({ opening }) => opening],
          ["Received", ({ received }) => received],
          ["Received from (bill)", ({ receivedFrom }) => receivedFrom],
          ["Sold", ({ sold }) => sold],
          ["Returned", ({ returned }) => returned],
          ["Adjusted", ({ adjusted }) => adjusted],
          ["Closing", ({ closing }) => closing],
        ],
        movedStock(shop, asked),
      );
    // Only the batch is passed on: the period in `asked` has no effect on the rows, and
    // `tableTitle` leaves it out of the name for the same reason.
    case "Batch Trace":
      return tableOf(
        [
          ["Direction", ({ direction }) => direction],
          ["Date", ({ date }) => date],
          ["Supplier / buyer", ({ party }) => party],
          ["Bill / invoice", ({ bill }) => bill],
          ["CNIC", ({ cnic }) => cnic],
          ["Village", ({ village }) => village],
          ["Phone", ({ phone }) => phone],
          ["Product", ({ product }) => product],
          ["Qty", ({ quantity }) => quantity],
        ],
        traceBatch(shop, asked.batch).rows,
      );
    case "Company Claims":
      return tableOf(
        [
          ["Company", ({ company }) => company],
          ["Date", ({ date }) => date],
          ...GOODS,
          ["Cost value", ({ value }) => value],
          ["Reason", ({ reason }) => reason],
          ["Note", ({ note }) => note],
        ],
        claims(shop.data(asked)),
      );
    // Rows of the same type as the claims, but without cost value and reason; their `note` stands
    // under a heading of its own.
    case "Inspector Samples":
      return tableOf(
        [
          ["Date", ({ date }) => date],
          ["Company", ({ company }) => company],
          ...GOODS,
          ["Slip no / inspector", ({ note }) => note],
        ],
        samples(shop.data(asked)),
      );
    case "Sales Analysis":
      return analysisTable(shop, asked, asked.dimension);
    // Takes the names that have no case above, and is the only branch that passes on filters.
    default:
      return reportTable(asked.name, shop.data(asked), asked.filters);
  }
}

/**
 * The first column's heading changes with the dimension, so these columns are built for each call.
 * The rows are gone through twice, once for the total and once for the table, which works because
 * `analysis` returns an array.
 */
function analysisTable(shop: ShopRecords, period: ReportPeriod, dimension: AnalysisDimension): Table {
  const rows = analysis(shop.data(period), dimension);
  const total = sumOf(rows, ({ value }) => value);
  // The share is rounded to one decimal by rounding tenths of a percent: 1 of 3 gives 333.3, then
  // 333, then 33.3. Three such rows add up to 99.9, so the column needn't reach 100. With a total
  // of zero or less each share is 0, which also avoids dividing by zero.
  return tableOf(
    [
      [DIMENSIONS[dimension], ({ key }) => key],
      ["Qty", ({ quantity }) => quantity],
      ["Sales (Rs.)", ({ value }) => value],
      ["Bills", ({ bills }) => bills],
      ["Share %", ({ value }) => (total > 0 ? Math.round((1_000 * value) / total) / 10 : 0)],
    ],
    rows,
  );
}

/** Files that have always had the same name, whatever their period. */
const UNDATED: readonly string[] = ["Sales by Size", "Prescription Register"];

/** What a table is called. `today`: the day on which it is made. */
export function tableTitle(asked: FileAsked, today: string): TableTitle {
  // The title is made first, since `UNDATED` is compared with it and not with `asked.name`. The
  // check for reports of the present below needs the name as asked, because a batch's title also
  // holds the batch.
  const name = titleOf(asked);
  if (UNDATED.includes(name)) return datedTitle(name);
  // A batch is traced through all years.
  const isOfNow = asked.name === "Batch Trace" || PRESENT_REPORTS.has(asked.name);
  // `datedTitle` takes either one day or a period: a stock summary asked for last year gets
  // today's date, a sales register its own two ends.
  return datedTitle(name, isOfNow ? today : asked);
}

/**
 * Adds what tells two files of the same report apart: "Sales Analysis" by season becomes "Sales by
 * Season". The batch goes in as typed; characters such as slashes are replaced in the file name
 * only.
 */
function titleOf(asked: FileAsked): string {
  if (asked.name === "Batch Trace") return `Batch Trace ${asked.batch}`;
  if (asked.name === "Sales Analysis") return `Sales by ${DIMENSIONS[asked.dimension]}`;
  return asked.name;
}
