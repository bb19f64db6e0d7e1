/*
 * Runs the import of a checked sheet and turns the outcome into sentences for the user. Products
 * go to the catalogue and other modules to importRecords; both get the full rows together with
 * leftOut, which says what not to import. If either way fails, the error ends as a Refusal whose
 * row number is the one in the user's file.
 */
import type { ReplacedProducts } from "../../../shared/catalogue/import/replacedProducts";
import type { ProductImport } from "../../../shared/events/productImport";
import type { ColumnMapping } from "../../../shared/import/matchColumns";
import type { ImportModule } from "../../../shared/import/modules";
import { Refusal } from "../../../shared/refusal";
import { importProducts } from "../../catalogue";
import { desktopMessage } from "../../core/desktopMessage";
import { getBusinessTypeId } from "../../core/settings";
import { howMany } from "../../core/text/format";
import { importRecords } from "./importRecords";
import type { Validation } from "./validateRows";

/** What becomes of products that the shop has, and what comes of others. */
export type ExistingChoice = Pick<ProductImport, "replaces" | "withoutStock" | "withoutDeleted">;

interface CheckedImport {
  module: ImportModule;
  mapping: ColumnMapping;
  userName: string;
  /** What the rows mean of what the shop has, and what becomes of it. */
  replaced?: ReplacedProducts;
  /**
   * Without a choice the first sentence on products is silent about existing ones.
   */
  choice?: ExistingChoice;
}

/** Imports the good rows of a sheet. Answers in sentences what was done, and then what was left out. */
export async function importChecked(checked: Validation, request: CheckedImport): Promise<string[]> {
  const { module } = request;
  // The await inside the try matters: a promise returned without it would fail outside the catch.
  try {
    return await (module === "Products" ? addProducts(checked, request) : addRecords(checked, { ...request, module }));
  } catch (failure) {
    const what = module === "Products" ? "products" : `${module} records`;
    const sentence = desktopMessage(failure, `The ${what} could not be imported.`);
    // The import counts the rows that it was given; people look for the number in their file.
    const inFile = (_: string, place: string) => `Row ${checked.sheet.rowNumbers[Number(place) - 2]}:`;
    // The import counts the first row as 2, so “Row 5:” means place 3 in rowNumbers; if that holds
    // 9, people read “Row 9:”. A sentence with no such start stays as it is.
    throw new Refusal(sentence.replace(/^Row (\d+):/, inFile));
  }
}

async function addProducts({ sheet, leftOut }: Validation, { mapping, userName, replaced, choice }: CheckedImport) {
  const { rows } = sheet;
  const request = { rows, leftOut, mapping, businessTypeId: getBusinessTypeId(), userName, now: new Date() };
  const { added, updated } = await importProducts({ ...request, ...choice });
  const { count = 0, otherNames = [] } = replaced ?? {};
  // Rows whose code belongs to a product of another name stay out, unless the name itself is to be
  // replaced.
  const others = choice?.replaces?.has("name") ? 0 : otherNames.length;
  // With a count of 10 and 2 others this says 8 skipped; the 2 get a sentence of their own.
  const skipped = count > others ? `, ${count - others} existing skipped` : "";
  const existing = choice?.replaces ? `, ${updated} existing replaced` : skipped;
  // This is undefined when replaced is absent, which leaves the sentence out just as 0 does.
  const deleted = choice?.withoutDeleted ? replaced?.deleted : 0;
  return [
    `${howMany(added, "new product")} added${choice ? existing : ""}.`,
    ...(others > 0
      ? [
          `${howMany(others, "row")} stayed out: other products have ${others === 1 ? "its barcode" : "their barcodes"}.`,
        ]
      : []),
    ...(deleted ? [`${howMany(deleted, "deleted product")} stayed out.`] : []),
  ];
}

async function addRecords(
  { sheet: { rows }, leftOut }: Validation,
  { module, mapping }: CheckedImport & { module: Exclude<ImportModule, "Products"> },
) {
  const added = await importRecords({ module, rows, leftOut, mapping, now: new Date() });
  // Nobody reports the known rows, so they are what remains: of 100 rows with 4 left out and 90
  // added, 6 were known.
  const known = rows.length - leftOut.size - added;
  const left = [
    ...(known > 0 ? [`${known} already saved or repeated, skipped`] : []),
    ...(leftOut.size > 0 ? [`${leftOut.size} with errors, not imported`] : []),
  ];
  // The second sentence joins what was left out with a semicolon, and is dropped when every row
  // came in.
  return [`Imported ${howMany(added, `${module} record`)}.`, ...(left.length > 0 ? [`${left.join("; ")}.`] : [])];
}
