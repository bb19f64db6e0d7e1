/*
 * Sends edits, deletions and imports of products to the shop server and tells the person how they
 * ended. An edit is built from the local product and variant rows, remembered in a ref, and
 * forgotten once an answer has come. While one is remembered, a further edit must be the same
 * action on the same variant, and then the remembered command itself is sent again. An import
 * reads the file, turns its rows into products and hands them over together with the known
 * variants; it does not touch the remembered edit.
 */
import { useRef } from "react";
import { sameId } from "../../../shared/ids";
import type { Variant } from "../../../shared/records/product";
import { Refusal } from "../../../shared/refusal";
import { desktopMessage } from "../../core/desktopMessage";
import { shopImage } from "../../core/pictures/images";
import { useBusinessType } from "../../core/settings";
import { type CatalogueEditCommand, productEditCommand, sendProductEdit } from "../../core/shopServer/catalogueCommand";
import { showToast } from "../../core/showToast";
import { howMany } from "../../core/text/format";
import { parseCSV } from "../../printing";
import { useProducts } from "../provider/products";
import type { CatalogueItem } from "../records/catalogueItem";
import { codeOf, importShopProducts } from "./importShopProducts";
import { shopProductCsv } from "./shopProductCsv";

/**
 * Changes of a catalogue that belongs to the shop server: they are sent there, and come back into this PC's copy by
 * themselves.
 */
export function useShopCatalogue() {
  const { productList, variantList, suppliers } = useProducts();
  const business = useBusinessType();
  /** The edit whose answer never came. Only itself may follow, so that it is taken once. */
  const pending = useRef<CatalogueEditCommand | null>(null);

  async function commandFor(item: CatalogueItem, archived: boolean): Promise<CatalogueEditCommand> {
    // Both rows are looked up before the waiting edit is considered, so even a retry is refused
    // when its variant or product has left the lists.
    const variant = variantList.find(({ id }) => id === item.id);
    const product = productList.find(({ id }) => id === item.headerId);
    if (!variant || !product) throw new Refusal("This item is not in the shop catalogue. Refresh the Products page.");
    // This must come before a new command is built, because each new one gets a fresh `requestId`
    // and would no longer be the same request.
    if (pending.current) return retried(pending.current, variant, archived);
    const supplier = suppliers.find(({ id }) => sameId(id, product.supplierId));
    // The status is turned over from what the screen's item shows: Active becomes Inactive and
    // anything else becomes Active. A deletion sends Inactive whatever the status was.
    return productEditCommand({
      product,
      header: product,
      rows: [{ ...variant, status: archived || item.status === "Active" ? "Inactive" : "Active" }],
      variants: variantList,
      variantOnly: false,
      detachedId: "",
      requestId: crypto.randomUUID(),
      ids: new Map(),
      imageData: await shopImage(product.image),
      supplierName: supplier?.name ?? product.supplierName ?? "",
      archived,
    });
  }

  return {
    /** Turns a variant's status over, or takes it out of the catalogue for good. */
    async editShopVariant(item: CatalogueItem, archived = false): Promise<void> {
      // A refusal here leaves `pending` as it was, so the earlier edit can still be retried.
      const command = await commandFor(item, archived);
      pending.current = command;
      try {
        await sendProductEdit(command);
      } catch (failure) {
        // A failure with a code counts as an answer and frees the way for other edits. One without
        // a code, such as a lost connection, leaves the outcome unknown, so the command stays.
        if (codeOf(failure)) pending.current = null;
        throw failure;
      }
      pending.current = null;
      showToast.success(archived ? "Product deleted from the shop catalogue." : "Shop product updated.");
    },

    /** Makes a new product of the shop out of every product in a file that the person chooses. */
    async importFile(file: File): Promise<void> {
      const text = await file.text().catch(() => {
        throw new Refusal("The selected product file could not be read.");
      });
      const { headers, rows } = parseCSV(text);
      const products = shopProductCsv(headers, rows, business);
      if (products.length === 0) return showToast.warning("No new products to import.");
      const { imported, skipped, failure } = await importShopProducts(products, variantList);
      // A failed import still reports how many products were added before it, which the message
      // needs.
      if (failure) {
        // The final full stop is cut off because the sentence around the reason adds its own.
        const reason = desktopMessage(failure, "shop server error").replace(/\.$/, "");
        throw new Refusal(
          `Import stopped after ${imported} product(s): ${reason}. Import the same file again to continue; added products are skipped.`,
        );
      }
      const duplicates = skipped > 0 ? ` Skipped ${howMany(skipped, "duplicate")}.` : "";
      showToast.success(`Imported ${howMany(imported, "product")} to the shop catalogue.${duplicates}`);
    },
  };
}

/**
 * With `v1` waiting as not archived, only the variant `mc:v1` with `archived` false gets the
 * command back. Variant `mc:v2`, or `mc:v1` with `archived` true, is refused.
 */
function retried(command: CatalogueEditCommand, { externalId }: Variant, archived: boolean): CatalogueEditCommand {
  const [edited] = command.variants;
  if (edited && `mc:${edited.record.id}` === externalId && edited.archived === archived) return command;
  throw new Refusal("Retry the previous product action first, or reopen Products to check its saved result.");
}
