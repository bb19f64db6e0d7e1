/*
 * Draws the search field and the selects that narrow the products for bulk deletion. It keeps no
 * state: the values come from the filter of useBulkDelete, and a control sends back just its own
 * field through narrow. The categories, brands and imports on offer come from the same hook.
 */
import { formatDateTime } from "../../core/text/format";
import { type Choice, ChoiceField, ClearFilterButton, nameOptions, SearchField } from "../../kit";
import { NO_FILTER } from "./bulkRows";
import type { BulkDelete } from "./useBulkDelete";

const STATUSES = nameOptions(["Active", "Inactive"], "Any status");
/**
 * The empty value stands for no restriction, as it does in the list of imports.
 */
const STOCKS = [
  { value: "", label: "Any stock" },
  { value: "zero", label: "Zero stock" },
  { value: "has", label: "Has stock" },
];

/** What narrows the goods. */
export function BulkFilters({ goods: { filter, narrow, clearFilter, choices } }: { goods: BulkDelete }) {
  // The import that was just deleted is still the filter.
  const imports = new Set([...choices.imports, ...(filter.importBatch ? [filter.importBatch] : [])]);
  // Compares each field with its value in NO_FILTER, so a field added to both is covered without a
  // change here. The cast is needed because Object.entries gives the names as plain strings.
  const isSet = Object.entries(filter).some(([name, value]) => value !== NO_FILTER[name as keyof typeof NO_FILTER]);
  return (
    <search className="flex flex-wrap items-center gap-2">
      <SearchField
        label="Search name or barcode"
        value={filter.search}
        onChange={(search) => narrow({ search })}
        className="min-w-60"
      />
      <ChoiceField
        label="Category"
        hideLabel
        choices={nameOptions(choices.categories, "All categories", filter.category)}
        value={filter.category}
        onChange={(category) => narrow({ category })}
      />
      <ChoiceField
        label="Brand"
        hideLabel
        choices={nameOptions(choices.brands, "All brands", filter.brand)}
        value={filter.brand}
        onChange={(brand) => narrow({ brand })}
      />
      <ChoiceField
        label="Status"
        hideLabel
        choices={STATUSES}
        value={filter.status}
        onChange={(status) => narrow({ status })}
      />
      <ChoiceField
        label="Stock"
        hideLabel
        choices={STOCKS}
        value={filter.stock}
        onChange={(stock) => narrow({ stock })}
      />
      {/* On a second row, neither stands alone. */}
      <div className="flex items-center gap-2">
        <ChoiceField
          label="Import"
          hideLabel
          choices={[{ value: "", label: "Any import" }, ...[...imports].map(importChoice)]}
          value={filter.importBatch}
          onChange={(importBatch) => narrow({ importBatch })}
        />
        <ClearFilterButton active={isSet} onClick={clearFilter} />
      </div>
    </search>
  );
}

/**
 * A batch is named by its time. Text that is no date does not throw but gives an invalid Date,
 * whose time is NaN, and is then shown as it stands: "spring" becomes "Imported spring".
 */
const importChoice = (batch: string): Choice => {
  const time = new Date(batch);
  return { value: batch, label: `Imported ${Number.isNaN(time.getTime()) ? batch : formatDateTime(time)}` };
};
