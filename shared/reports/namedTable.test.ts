/*
 * Pins how `tableTitle` names a table and its file, with the making day fixed at 2026-03-14 so
 * that the results don't depend on the clock. Period reports carry both ends, reports of the
 * present carry the making day, and undated ones carry neither.
 */
import { expect, test } from "vitest";
import type { FileAsked } from "../bridge/figureMethods";
import { tableTitle } from "./namedTable";

const YEAR = { from: "2024-07-01", to: "2024-12-31" };

test.each<[FileAsked, title: string, filename: string]>([
  [
    { name: "Sales Register", ...YEAR },
    "Sales Register 2024-07-01 to 2024-12-31",
    "sales-register-2024-07-01-2024-12-31",
  ],
  [{ name: "Sales Register", from: "", to: "" }, "Sales Register all to latest", "sales-register-all-latest"],
  // What is of the present is never saved as that of another year.
  [{ name: "Stock Valuation", ...YEAR }, "Stock Valuation 2026-03-14", "stock-valuation-2026-03-14"],
  [
    { name: "Batch Trace", batch: "..\\A/12", ...YEAR },
    "Batch Trace ..\\A/12 2026-03-14",
    "batch-trace-..-a-12-2026-03-14",
  ],
  [{ name: "Sales by Size", ...YEAR }, "Sales by Size", "sales-by-size"],
])("%j", (asked, title, filename) => {
  // The expected names leave out ".csv", which is added here to each.
  expect(tableTitle(asked, "2026-03-14")).toEqual({ title, filename: `${filename}.csv` });
});
