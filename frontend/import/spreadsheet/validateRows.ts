import type { ProductIndex } from "../../../shared/catalogue/import/existingProducts";
import { fieldsOf, type SheetRow } from "../../../shared/catalogue/import/productFields";
import { productRowIssue } from "../../../shared/catalogue/import/productRowIssue";
import { type ColumnMapping, columnFor, SKIP } from "../../../shared/import/matchColumns";
import { type ImportModule, moduleFields } from "../../../shared/import/modules";
import { tabularRowIssue } from "../../../shared/import/recordRowIssue";
import type { Piecewise } from "../../../shared/piecewise";
import type { ImportSheet } from "./reading/importSheet";

/** A row that is left out. */
export interface RowProblem {
  row: SheetRow;
  /** The number that the row has in the file. */
  number: number;
  reason: string;
}

/** The rows of a sheet that can be imported, each with its number, and those that can't. */
export interface Validation {
  valid: SheetRow[];
  numbers: number[];
  problems: RowProblem[];
  /** Columns that hold something and fill no field. */
  unused: string[];
}

interface Checks {
  module: ImportModule;
  mapping: ColumnMapping;
  businessTypeId: string | null;
  /** The products that the shop has; only for products. */
  index?: ProductIndex;
}

/** Goes through the rows as the import will, so that each wrong one can be mended in the spreadsheet. */
export function* validateRows({ headers, rows, rowNumbers }: ImportSheet, checks: Checks): Piecewise<Validation> {
  const { module, mapping, businessTypeId, index } = checks;
  const required = moduleFields(module, businessTypeId).filter((field) => field.required);
  const missing = required.filter(({ key }) => columnFor(mapping, key) === undefined);
  const seen = new Set<string>();

  const issueOf = (row: SheetRow): string => {
    if (missing.length > 0) return `Required column(s) not mapped: ${missing.map(({ label }) => label).join(", ")}`;
    const values = fieldsOf(row, mapping);
    const empty = required.find(({ key }) => !values[key]);
    if (empty) return `"${empty.label}" is empty`;
    return module === "Products"
      ? productRowIssue(values, { businessTypeId, seen, index })
      : tabularRowIssue(module, values);
  };

  const unused = headers.filter((column) => mapping[column] === SKIP && rows.some((row) => row[column]));
  const checked: Validation = { valid: [], numbers: [], problems: [], unused };
  for (const [place, row] of rows.entries()) {
    yield;
    const reason = issueOf(row);
    const number = rowNumbers[place] ?? 0;
    if (reason) checked.problems.push({ row, number, reason });
    else {
      checked.valid.push(row);
      checked.numbers.push(number);
    }
  }
  return checked;
}
