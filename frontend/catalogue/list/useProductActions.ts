/*
 * Gives the product list its actions: export, switching a line on or off sale, and deleting after
 * a question. Switching and deleting go through `shop.perform` and check the person's permission
 * first. Deleting takes two steps that share the state `asked`: `askToDelete` fills it, and
 * `deleteAsked` sends it and then empties it, while `closeQuestion` drops it.
 */
import { useState } from "react";
import type { CatalogueItem } from "../../../shared/catalogue/catalogueItem";
import { itemTitle } from "../../../shared/catalogue/itemTitle";
import { localDay } from "../../../shared/day/businessDay";
import { removeVariants } from "../../../shared/events/productRemoval";
import { switchVariants } from "../../../shared/events/productStatus";
import { useAuth } from "../../core/auth";
import { useBusinessType } from "../../core/settings";
import { useShop } from "../../core/shopServer/useShop";
import { showToast } from "../../core/showToast";
import { useAction, useFeatureGuard } from "../../kit";
import { type ExportFormat, serializeCSV, useTableExport } from "../../printing";
import { useProducts } from "../provider/products";
import { productExportRows } from "./productExportRows";
import type { ProductRow } from "./productRows";

/** Whose removal somebody is asked about. */
interface Question {
  /**
   * Made when the question is put, not when it is answered, so another try at the same question
   * carries the same id and time.
   */
  id: string;
  at: string;
  variantIds: readonly number[];
}

/** What can be done with the listed products, here or on the shop server. `items` are all that were not deleted. */
export function useProductActions(items: readonly CatalogueItem[]) {
  const { productList, variantList } = useProducts();
  const { user, isShared } = useAuth();
  const business = useBusinessType();
  const may = useFeatureGuard("Products");
  const exportTable = useTableExport("Products");
  const { busy, run } = useAction("Product could not be updated.", showToast.error);
  const shop = useShop("catalogue");
  const [asked, ask] = useState<Question | null>(null);
  // Worked out anew from the current items: variants that have gone in the meantime drop out, and
  // without a question the list is empty.
  const toDelete = items.filter(({ id }) => asked?.variantIds.includes(id));

  return {
    busy,

    exportProducts: (format: ExportFormat) =>
      exportTable(format, () => ({
        title: "Product Management",
        filename: `products-${localDay(new Date())}.csv`,
        csv: serializeCSV(productExportRows(items, variantList, business, productList)),
      })),

    /** Takes a line off sale, or back when no variant of it is for sale. */
    switchRow({ items: variants }: ProductRow) {
      if (!may("edit")) return;
      // One active variant is enough to take the whole line off sale. With two drafts, or a draft
      // and an inactive one, all become active.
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
      // The permission is checked again on confirming, and nothing is sent when every variant in
      // question has already gone.
      if (!first || !asked || !may("delete")) return;
      // Sends all the ids that were asked about, even those no longer in `toDelete`.
      const writtenOff = await shop.perform(removeVariants, { ...asked, userName: user?.name ?? "Unknown" });
      const rest = writtenOff > 0 ? ` ${writtenOff} in stock written off.` : "";
      showToast.success(
        isShared
          ? "Product deleted from the shop catalogue."
          : `"${toDelete.length > 1 ? first.name : itemTitle(first)}" deleted.${rest}`,
      );
      // Reached only when the removal has succeeded. If it fails, the error goes to the caller and
      // the question stays open.
      ask(null);
    },
  };
}
