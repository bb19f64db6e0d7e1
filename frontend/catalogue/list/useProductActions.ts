import { useState } from "react";
import { localDay } from "../../../shared/day/businessDay";
import { useAuth } from "../../core/auth";
import { useBusinessType } from "../../core/settings";
import { showToast } from "../../core/showToast";
import { useAction, useFeatureGuard } from "../../kit";
import { type ExportFormat, exportCsvPdf, saveCsv, serializeCSV } from "../../printing";
import { useProducts } from "../provider/products";
import type { CatalogueItem } from "../records/catalogueItem";
import { chooseFile } from "./chooseFile";
import { productExportRows } from "./productExportRows";
import type { ProductRow } from "./productRows";
import { removeVariants } from "./removeVariants";
import { switchStatus } from "./switchStatus";
import { useShopCatalogue } from "./useShopCatalogue";

/** What can be done with the listed products, here or on the shop server. `items` are all that were not deleted. */
export function useProductActions(items: readonly CatalogueItem[], isShopServer: boolean) {
  const { productList, variantList } = useProducts();
  const { user } = useAuth();
  const business = useBusinessType();
  const may = useFeatureGuard("Products");
  const { busy, run } = useAction("Product could not be updated.", showToast.error);
  const { editShopVariant, importFile } = useShopCatalogue();
  const [asked, setAsked] = useState<readonly number[]>([]);
  const toDelete = items.filter(({ id }) => asked.includes(id));

  return {
    busy,

    async exportProducts(format: ExportFormat) {
      if (!may("export")) return;
      const csv = serializeCSV(productExportRows(items, variantList, business, productList));
      if (format === "pdf") await exportCsvPdf(csv, "Product Management", "Products");
      else saveCsv(`products-${localDay(new Date())}.csv`, csv);
    },

    async importProducts() {
      if (!may("create")) return;
      const file = await chooseFile(".csv");
      if (file) await run(() => importFile(file));
    },

    /** Takes a line off sale, or back when no variant of it is for sale. */
    switchRow({ items: variants }: ProductRow) {
      if (!may("edit")) return;
      const next = variants.some(({ status }) => status === "Active") ? "Inactive" : "Active";
      const ids = variants.map(({ id }) => id);
      void run(() => (isShopServer ? editShopVariant(variants[0]) : switchStatus(ids, next)));
    },

    /** What the person is asked about, as it is now. */
    toDelete,
    askToDelete({ items: variants }: ProductRow) {
      if (may("delete")) setAsked(variants.map(({ id }) => id));
    },
    closeQuestion: () => setAsked([]),
    async deleteAsked() {
      const [first] = toDelete;
      if (!first || !may("delete")) return;
      if (isShopServer) await editShopVariant(first, true);
      else {
        const ids = toDelete.map(({ id }) => id);
        const writtenOff = await removeVariants(ids, user?.name ?? "Unknown");
        showToast.success(`"${first.name}" deleted.${writtenOff > 0 ? ` ${writtenOff} in stock written off.` : ""}`);
      }
      setAsked([]);
    },
  };
}
