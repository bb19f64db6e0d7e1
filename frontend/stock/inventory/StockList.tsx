import { CATALOGUE_PAGE_SIZE, PaginationBar } from "../../kit";
import { InventoryTable } from "./InventoryTable";
import type { InventoryList } from "./useInventory";
import { ViewHeading } from "./ViewHeading";

/** The listed goods page by page, a line for each product or for each of its variants. */
export function StockList({ inventory }: { inventory: InventoryList }) {
  const { view, pageItems, page, pageCount, total, setPage, showVariantsOf, returnTo } = inventory;
  const isVariantView = view === "variant";
  return (
    <>
      <ViewHeading title={isVariantView ? "Variant Inventory" : "Product Inventory"} />
      <InventoryTable rows={pageItems} {...{ isVariantView, returnTo }} onShowVariants={showVariantsOf} />
      <PaginationBar
        {...{ page, pageCount, total }}
        pageSize={CATALOGUE_PAGE_SIZE}
        onPageChange={setPage}
        itemLabel={isVariantView ? "variants" : "products"}
      />
    </>
  );
}
