/*
 * Builds the product screen around two hooks: useProductList supplies filters, counts and the rows
 * of the current page, and useProductActions does the work on rows. The summary cards, the search
 * fields and the category box each hand only the filter they changed to list.choose, and the
 * resulting rows go to the table. Switching, deleting and exporting go to the actions, whose
 * toDelete feeds the deletion dialogs. Adding and editing leave for another address.
 */
import { FileUp, PackagePlus, PackageSearch, Plus } from "lucide-react";
import { useNavigate } from "react-router";
import { grouped } from "../../../shared/money/grouped";
import { useAuth } from "../../core/auth";
import { howMany } from "../../core/text/format";
import {
  Button,
  ClearFilterButton,
  EmptyState,
  ErrorLine,
  FilterBar,
  Page,
  PaginationBar,
  Segments,
  SelectField,
  useCanOpen,
} from "../../kit";
import { ExportButtons } from "../../printing";
import { useProducts } from "../provider/products";
import { useCategoryNames } from "../provider/useCategoryNames";
import { ProductDeleteDialogs } from "./ProductDeleteDialogs";
import { ProductSearchFields } from "./ProductSearchFields";
import { ProductSummary } from "./ProductSummary";
import { ProductTable } from "./ProductTable";
import type { ProductRow } from "./productRows";
import { productSearchBoxes } from "./productSearch";
import { useProductActions } from "./useProductActions";
import { useProductList } from "./useProductList";

/**
 * The values are compared with list.view further down, and "as const" keeps them as literal types.
 * The texts can be reworded freely, the values can't.
 */
const VIEWS = [
  { value: "product", text: "By Product" },
  { value: "variant", text: "By Variant" },
] as const;

/** Everything that the shop sells. */
export function ProductManagement() {
  const { loading, error, reloadProducts } = useProducts();
  const categories = useCategoryNames();
  const { canFeature } = useAuth();
  const canOpen = useCanOpen();
  const navigate = useNavigate();
  const list = useProductList();
  const { business, isShared, counts, filters, view } = list;
  // The actions get list.items, while the table further down draws list.pageItems.
  const actions = useProductActions(list.items);
  // True while the catalogue loads and also after loading failed. The list stays on the screen in
  // both cases, but adding a product and the status switch in the table are held back.
  const isOutdated = loading || error !== "";
  const importProducts = () => navigate("/data-import", { state: { method: "tabular" } });
  // Without access to the import screen the menu has no extra entry, and its label and name speak
  // of exporting alone.
  const mayImport = canOpen("/data-import");
  const mayAdd = !isOutdated && canFeature("Products", "create");

  // The address is what follows /products/, so open("edit/7") leads to /products/edit/7. Each way
  // out of the list should go through here, because list.place has to travel in the router state.
  const open = (address: string) => navigate(`/products/${address}`, { state: list.place });
  // Goes by the product, not by a variant. A press on a row opens this in both views; the pencil
  // differs in the variant view, where it opens the id of the row's first item with ?variant=1.
  const editProduct = ({ productId }: ProductRow) => open(`edit/${productId}`);
  // One of the two keys is enough for the heading "Size / Color". A business whose variants differ
  // in neither gets "Variant".
  const hasSizes = business.variantAttributes.some(({ key }) => key === "size" || key === "color");
  return (
    <Page
      title="Products"
      subtitle={`${grouped(counts.Active)} active · ${howMany(counts.Inactive, "draft")}`}
      actions={
        <>
          <ExportButtons
            label={mayImport ? "Import / Export" : "Export"}
            name={mayImport ? "Import / Export products" : "Export products"}
            entries={mayImport ? [{ label: "Import", icon: FileUp, onSelect: importProducts }] : []}
            onExport={actions.exportProducts}
          />
          <Button
            variant="main"
            icon={Plus}
            data-shortcut-action="products.add"
            disabled={!mayAdd}
            onClick={() => open("add")}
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
        <ClearFilterButton active={list.isFiltered} onClick={list.clearFilters} />
        {!isShared && <Segments label="Product list view" choices={VIEWS} value={view} onChange={list.chooseView} />}
      </FilterBar>
      <ProductTable
        rows={list.pageItems}
        has={list.has}
        empty={
          list.isFiltered ? (
            <EmptyState icon={PackageSearch} title="No product fits this search." />
          ) : (
            <NoProducts mayAdd={mayAdd} onAdd={() => open("add")} />
          )
        }
        variantTitle={hasSizes ? "Size / Color" : "Variant"}
        isVariantView={view === "variant"}
        isShared={isShared}
        busy={actions.busy}
        isOutdated={isOutdated}
        onOpen={editProduct}
        onEdit={(row) => (view === "variant" ? open(`edit/${row.items[0].id}?variant=1`) : editProduct(row))}
        onSwitch={actions.switchRow}
        onDelete={actions.askToDelete}
      />
      <PaginationBar pages={list} itemLabel={view === "product" ? "products" : "variants"} />
      <ProductDeleteDialogs
        items={actions.toDelete}
        isShared={isShared}
        onDelete={actions.deleteAsked}
        onClose={actions.closeQuestion}
      />
    </Page>
  );
}

/**
 * Stands in the table only while no filter is set; with a filter, the other empty state is shown.
 * When mayAdd is false, as during loading, the action is false too and React draws no button for
 * it.
 */
function NoProducts({ mayAdd, onAdd }: { mayAdd: boolean; onAdd(): void }) {
  return (
    <EmptyState
      icon={PackagePlus}
      title="No products yet."
      note="Add what you sell. Then it can be scanned and found on the sale screen."
      action={
        mayAdd && (
          <Button variant="main" icon={Plus} onClick={onAdd}>
            Add the first one
          </Button>
        )
      }
    />
  );
}
