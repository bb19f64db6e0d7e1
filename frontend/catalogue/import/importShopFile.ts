/*
 * Turns a spreadsheet file into a plan of new products, and in a second call sends that plan to
 * the shop server. Reading matches the columns of the first sheet to product fields, then plans
 * the rows through `inPieces`, against the goods passed in as stored. The plan it returns is what
 * the sending call takes, and the outcome is told by a toast or by a thrown `Refusal`.
 */
import type { BusinessType } from "../../../shared/catalogue/businessTypes";
import type { ImportContext } from "../../../shared/catalogue/import/readRows";
import { matchSheet } from "../../../shared/import/modules";
import { withPackDates } from "../../../shared/import/packDates";
import { Refusal } from "../../../shared/refusal";
import { desktopMessage } from "../../core/desktopMessage";
import { inPieces } from "../../core/inPieces";
import { showToast } from "../../core/showToast";
import { howMany } from "../../core/text/format";
import { importShopProducts, rowsOf } from "./importShopProducts";
import { plannedProducts, type ShopImport } from "./plannedProducts";

/** What the shop has already. */
type StoredGoods = Pick<ImportContext, "products" | "variants" | "categories" | "brands">;

/** Reads a file of products for the shop server; of a workbook its first sheet. */
export async function readShopFile(file: File, { id }: BusinessType, stored: StoredGoods): Promise<ShopImport> {
  const { readSpreadsheet } = await import("../../import/spreadsheet/reading/readSpreadsheet");
  const [sheet, ...others] = await readSpreadsheet(file);
  // A workbook without sheets gives an empty plan instead of an error.
  if (!sheet) return { products: [], problems: [], notes: [] };
  const mapping = matchSheet(sheet, "Products", id);
  const found = await inPieces(
    plannedProducts(withPackDates(sheet, mapping), { ...stored, mapping, businessTypeId: id }),
  );
  const rest =
    others.length > 0 ? [`Only the sheet "${sheet.name}" is imported. Save others as files of their own.`] : [];
  return { ...found, notes: [...rest, ...found.notes] };
}

/** Makes new products of the shop server, and says how many there were. */
export async function importShopFile(
  { products, problems }: ShopImport,
  onProgress: (done: number, all: number) => void,
): Promise<void> {
  const all = rowsOf(products);
  const { imported, skipped, failure } = await importShopProducts(products, (done) => onProgress(done, all));
  if (failure) {
    // The sentence below sets its own full stop after the reason, so one at the end is cut: "No
    // answer." goes in as "No answer".
    const reason = desktopMessage(failure, "shop server error").replace(/\.$/, "");
    throw new Refusal(
      `Import stopped after ${imported} product(s): ${reason}. Import the same file again to continue; added products are skipped.`,
    );
  }
  const duplicates = skipped > 0 ? ` Skipped ${howMany(skipped, "duplicate")}.` : "";
  // Skipped duplicates count here too. With nothing imported or skipped, the warning comes only if
  // the plan had no problems.
  if (imported + skipped > 0) {
    showToast.success(`Imported ${howMany(imported, "product")} to the shop catalogue.${duplicates}`);
  } else if (problems.length === 0) showToast.warning("No new products to import.");
}
