import { PaginationBar } from "../../kit";
import { InventoryTable } from "./InventoryTable";
import type { InventoryList } from "./useInventory";
import { ViewHeading } from "./ViewHeading";

/** The listed goods page by page, a line for each product or for each of its variants. */
export function StockList({ inventory }: { inventory: InventoryList }) {
  const { view, pageItems, hasLabels, showVariantsOf, returnTo } = inventory;
  const isVariantView = view === "variant";
  return (
    <>
      <ViewHeading title={isVariantView ? "Variant Inventory" : "Product Inventory"} />
      <InventoryTable
        rows={pageItems}
        {...{ isVariantView, hasLabels, returnTo }}
        isNew={inventory.items.length === 0}
        onShowVariants={showVariantsOf}
      />
      <PaginationBar pages={inventory} itemLabel={isVariantView ? "variants" : "products"} />
    </>
  );
}
