import { FileUp, Plus } from "lucide-react";
import { useNavigate } from "react-router";
import { useAuth } from "../../core/auth";
import { howMany } from "../../core/text/format";
import { Button, ClearFilterButton, ErrorLine, FilterBar, Page, PaginationBar, Segments, SelectField } from "../../kit";
import { ExportButtons } from "../../printing";
import { useAttributes } from "../provider/attributes";
import { useProducts } from "../provider/products";
import { ProductDeleteDialogs } from "./ProductDeleteDialogs";
import { ProductSearchFields } from "./ProductSearchFields";
import { ProductSummary } from "./ProductSummary";
import { ProductTable } from "./ProductTable";
import type { ProductRow } from "./productRows";
import { productSearchBoxes } from "./productSearch";
import { useProductActions } from "./useProductActions";
import { useProductList } from "./useProductList";

const VIEWS = [
  { value: "product", text: "By Product" },
  { value: "variant", text: "By Variant" },
] as const;

/** Everything that the shop sells. */
export function ProductManagement() {
  const { loading, error, reloadProducts } = useProducts();
  const { categories } = useAttributes();
  const { canFeature } = useAuth();
  const navigate = useNavigate();
  const list = useProductList();
  const { business, isShopServer, counts, filters, view } = list;
  const actions = useProductActions(list.items, isShopServer);
  const isOutdated = loading || error !== "";

  const editProduct = ({ productId }: ProductRow) => navigate(`/products/edit/${productId}`);
  const hasSizes = business.variantAttributes.some(({ key }) => key === "size" || key === "color");
  return (
    <Page
      title="Products"
      subtitle={`${counts.Active} active · ${howMany(counts.Inactive, "draft")}`}
      actions={
        <>
          <ExportButtons
            label={isShopServer ? "Import / Export" : "Export"}
            name={isShopServer ? "Import / Export products" : "Export products"}
            entries={isShopServer ? [{ label: "Import", icon: FileUp, onSelect: actions.importProducts }] : []}
            onExport={actions.exportProducts}
          />
          <Button
            variant="main"
            icon={Plus}
            data-shortcut-action="products.add"
            disabled={isOutdated || !canFeature("Products", "create")}
            onClick={() => navigate("/products/add")}
          >
            Add Product
          </Button>
        </>
      }
    >
      {error ? (
        <div className="flex items-center gap-2.5">
          <ErrorLine>{error}</ErrorLine>
          <Button onClick={reloadProducts}>Retry</Button>
        </div>
      ) : (
        loading && <p role="status">Loading product catalogue…</p>
      )}
      <ProductSummary counts={counts} chosen={filters.status} onChoose={(status) => list.choose({ status })} />
      <FilterBar>
        <ProductSearchFields
          boxes={productSearchBoxes(business)}
          search={filters.search}
          onSearch={(search) => list.choose({ search })}
        />
        <div className="w-44">
          <SelectField
            label="Filter by category"
            hideLabel
            value={filters.category}
            onChange={(category) => list.choose({ category })}
          >
            <option value="">All Categories</option>
            {categories.map((name) => (
              <option key={name}>{name}</option>
            ))}
          </SelectField>
        </div>
        <ClearFilterButton active={list.isFiltered} onClick={list.clearFilters}>
          ✕ Clear filter
        </ClearFilterButton>
        {!isShopServer && (
          <Segments label="Product list view" choices={VIEWS} value={view} onChange={list.chooseView} />
        )}
      </FilterBar>
      <ProductTable
        rows={list.pageItems}
        emptyTitle={list.isFiltered ? "No product fits this search." : "No products yet."}
        variantTitle={hasSizes ? "Size / Color" : "Variant"}
        isVariantView={view === "variant"}
        isShopServer={isShopServer}
        busy={actions.busy}
        isOutdated={isOutdated}
        onOpen={editProduct}
        onEdit={(row) =>
          view === "variant" ? navigate(`/products/edit/${row.items[0].id}?variant=1`) : editProduct(row)
        }
        onSwitch={actions.switchRow}
        onDelete={actions.askToDelete}
      />
      <PaginationBar pages={list} itemLabel={view === "product" ? "products" : "variants"} />
      <ProductDeleteDialogs
        items={actions.toDelete}
        isShopServer={isShopServer}
        onDelete={actions.deleteAsked}
        onClose={actions.closeQuestion}
      />
    </Page>
  );
}
