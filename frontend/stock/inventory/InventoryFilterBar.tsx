/*
 * Shows the search, the filters and the view switch without keeping any state of its own. Values
 * are read from the inventory object, and a changed filter goes back through choose as an object
 * with just that one field. The view is changed through chooseView, apart from the filters.
 */
import { ClearFilterButton, FilterBar, nameOptions, SearchField, Segments, SelectField } from "../../kit";
import type { InventoryList } from "./useInventory";

/** Narrows the inventory, and chooses how it is shown. */
export function InventoryFilterBar({ inventory }: { inventory: InventoryList }) {
  const { filters, choose, view, hasSizes, hasExpiry, hasSerials } = inventory;
  // The first two views are offered to every shop, the others only where the goods call for them:
  // with expiry dates but no sizes or serials the choices are By Product, By Variant and Expiry.
  // The literal types keep each value a view's name instead of plain text.
  const views = [
    { value: "product", text: "By Product" },
    { value: "variant", text: "By Variant" },
    ...(hasSizes ? ([{ value: "size", text: "Size Chart" }] as const) : []),
    ...(hasExpiry ? ([{ value: "expiry", text: "Expiry" }] as const) : []),
    ...(hasSerials ? ([{ value: "serials", text: "Serials" }] as const) : []),
  ] as const;
  // Here name is the filter's own field: it reads the current value and is the key of the change
  // sent to choose, so it must match the field exactly.
  const names = [
    { title: "Category", name: "category", choices: inventory.categories },
    { title: "Brand", name: "brand", choices: inventory.brands },
  ] as const;
  return (
    <FilterBar>
      <SearchField
        label="Search by product name, barcode..."
        shortcut="F1"
        data-shortcut-action="inventory.search"
        value={filters.search}
        onChange={(search) => choose({ search })}
      />
      {names.map(({ title, name, choices }) => (
        <div key={name} className="w-32">
          <SelectField label={title} hideLabel value={filters[name]} onChange={(chosen) => choose({ [name]: chosen })}>
            {nameOptions(choices, title, filters[name]).map(({ value, label }) => (
              <option key={value} value={value}>
                {label}
              </option>
            ))}
          </SelectField>
        </div>
      ))}
      <div className="w-34">
        <SelectField label="Product status" hideLabel value={filters.draft} onChange={(draft) => choose({ draft })}>
          <option value="">Active & Draft</option>
          <option value="Active">Active only</option>
          <option value="Inactive">Draft only</option>
        </SelectField>
      </div>
      <ClearFilterButton active={inventory.isFiltered} onClick={inventory.clearFilters} />
      <Segments label="Inventory view" choices={views} value={view} onChange={inventory.chooseView} />
    </FilterBar>
  );
}
