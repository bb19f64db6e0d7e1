/*
 * Takes a chosen file all the way to the shop server: its text is parsed as CSV, turned into
 * import rows and sent by importShopProducts. An unreadable file and an import that stopped reach
 * the caller as a Refusal, while an empty or a finished import ends in a toast.
 */
import type { BusinessType } from "../../../shared/catalogue/businessTypes";
import type { StoredNames } from "../../../shared/catalogue/import/grownOptionLists";
import type { Variant } from "../../../shared/records/product";
import { Refusal } from "../../../shared/refusal";
import { desktopMessage } from "../../core/desktopMessage";
import { showToast } from "../../core/showToast";
import { fileText } from "../../core/text/fileText";
import { howMany } from "../../core/text/format";
import { parseCSV } from "../../printing";
import { importShopProducts } from "./importShopProducts";
import { shopProductCsv } from "./shopProductCsv";

/** Makes a new product of the shop server out of every product in a file, and says how many there were. */
export async function importShopFile(
  file: File,
  business: BusinessType,
  { variants, ...names }: { variants: readonly Variant[] } & StoredNames,
  onProgress: (done: number, all: number) => void,
): Promise<void> {
  // Whatever went wrong in reading is replaced by one sentence that a person can use.
  const text = await fileText(file).catch(() => {
    throw new Refusal("The selected product file could not be read.");
  });
  const { headers, rows } = parseCSV(text);
  const products = shopProductCsv(headers, rows, business, names);
  if (products.length === 0) return showToast.warning("No new products to import.");
  // The inner callback knows only how many rows are done, so the total is added here.
  const { imported, skipped, failure } = await importShopProducts(products, variants, (done) =>
    onProgress(done, products.length),
  );
  if (failure) {
    // The sentence below sets its own full stop after the reason, so "Not today." loses the one it
    // has.
    const reason = desktopMessage(failure, "shop server error").replace(/\.$/, "");
    throw new Refusal(
      `Import stopped after ${imported} product(s): ${reason}. Import the same file again to continue; added products are skipped.`,
    );
  }
  const duplicates = skipped > 0 ? ` Skipped ${howMany(skipped, "duplicate")}.` : "";
  showToast.success(`Imported ${howMany(imported, "product")} to the shop catalogue.${duplicates}`);
}
