import { useState } from "react";
import type { CatalogueItem } from "../../../shared/catalogue/catalogueItem";
import { itemTitle } from "../../../shared/catalogue/itemTitle";
import { localDay } from "../../../shared/day/businessDay";
import { removeVariants } from "../../../shared/events/productRemoval";
import { switchVariants } from "../../../shared/events/productStatus";
import { grouped } from "../../../shared/money/grouped";
import { useAuth } from "../../core/auth";
import { useBusinessType } from "../../core/settings";
import { useShop } from "../../core/shopServer/useShop";
import { showToast } from "../../core/showToast";
import { useAction, useFeatureGuard } from "../../kit";
import { type ExportFormat, serializeCSV, useTableExport } from "../../printing";
import { importShopFile, readShopFile } from "../import/importShopFile";
import type { ShopImport } from "../import/plannedProducts";
import { useAttributes } from "../provider/attributes";
import { useProducts } from "../provider/products";
import { chooseFile } from "./chooseFile";
import { productExportRows } from "./productExportRows";
import type { ProductRow } from "./productRows";

/** Whose removal somebody is asked about. */
interface Question {
  id: string;
  at: string;
  variantIds: readonly number[];
}

/** What can be done with the listed products, here or on the shop server. `items` are all that were not deleted. */
export function useProductActions(items: readonly CatalogueItem[]) {
  const { productList, variantList } = useProducts();
  const { categories, brands } = useAttributes();
  const { user, isShared } = useAuth();
  const business = useBusinessType();
  const may = useFeatureGuard("Products");
  const exportTable = useTableExport("Products");
  const { busy, run } = useAction("Product could not be updated.", showToast.error);
  const shop = useShop("catalogue");
  const [asked, ask] = useState<Question | null>(null);
  const [progress, showProgress] = useState("");
  /** A file with something to know before it is imported. */
  const [offered, offer] = useState<ShopImport | null>(null);
  const [leftOut, tellLeftOut] = useState<readonly string[]>([]);
  const toDelete = items.filter(({ id }) => asked?.variantIds.includes(id));

  const importFile = async (found: ShopImport) => {
    offer(null);
    await importShopFile(found, (done, all) =>
      showProgress(`Importing: ${grouped(done)} of ${grouped(all)} rows are in the shop catalogue…`),
    );
    tellLeftOut(found.problems);
  };

  return {
    busy,
    /** How far an import has come; empty while there is none. */
    progress,

    exportProducts: (format: ExportFormat) =>
      exportTable(format, () => ({
        title: "Product Management",
        filename: `products-${localDay(new Date())}.csv`,
        csv: serializeCSV(productExportRows(items, variantList, business, productList)),
      })),

    async importProducts() {
      if (busy || !may("create")) return;
      const file = await chooseFile(".xlsx,.xls,.csv");
      if (!file) return;
      const stored = { products: productList, variants: variantList, categories, brands };
      await run(async () => {
        const found = await readShopFile(file, business, stored);
        if (found.notes.length > 0 && found.products.length > 0) offer(found);
        else await importFile(found);
      });
      showProgress("");
    },
    /** What to know of a chosen file; nobody is asked without it. */
    importNotes: offered?.notes ?? [],
    /** The rows that the last file has kept back. */
    leftOut,
    closeImport() {
      offer(null);
      tellLeftOut([]);
    },
    async importOffered() {
      if (offered) await run(() => importFile(offered));
      showProgress("");
    },

    /** Takes a line off sale, or back when no variant of it is for sale. */
    switchRow({ items: variants }: ProductRow) {
      if (!may("edit")) return;
      const status = variants.some((variant) => variant.status === "Active") ? "Inactive" : "Active";
      const variantIds = variants.map(({ id }) => id);
      void run(async () => {
        await shop.perform(switchVariants, { id: crypto.randomUUID(), variantIds, status });
        if (isShared) showToast.success("Shop product updated.");
      });
    },

    /** What the person is asked about, as it is now. */
    toDelete,
    askToDelete({ items: variants }: ProductRow) {
      if (!may("delete")) return;
      ask({ id: crypto.randomUUID(), at: new Date().toISOString(), variantIds: variants.map(({ id }) => id) });
    },
    closeQuestion: () => ask(null),
    async deleteAsked() {
      const [first] = toDelete;
      if (!first || !asked || !may("delete")) return;
      const writtenOff = await shop.perform(removeVariants, { ...asked, userName: user?.name ?? "Unknown" });
      const rest = writtenOff > 0 ? ` ${writtenOff} in stock written off.` : "";
      showToast.success(
        isShared
          ? "Product deleted from the shop catalogue."
          : `"${toDelete.length > 1 ? first.name : itemTitle(first)}" deleted.${rest}`,
      );
      ask(null);
    },
  };
}
