/*
 * Lists the packs with their current rates, lets the user search and export them, and, for those
 * who may edit, takes new rates and saves them in one go. `useRates` holds the rows, the typed
 * texts, the effective day and the saving; this component adds the search and the stock switch.
 * The filtered rows go to both the table and the export, so a printed list matches the search on
 * screen.
 */
import { Save, Sprout } from "lucide-react";
import { useMemo, useState } from "react";
import { normalizeSearch } from "../../../shared/searchText";
import { useAuth } from "../../core/auth";
import { howMany } from "../../core/text/format";
import { Button, Checkbox, DataTable, DateField, EmptyState, FilterBar, SearchField, useScansKeptOut } from "../../kit";
import type { CsvRow } from "../../printing";
import { Panel } from "../../reports";
import { rateColumns } from "./rateColumns";
import { type RateRow, singleRate } from "./rateRows";
import { useRateExport } from "./useRateExport";
import { useRates } from "./useRates";

/** The rate list for the shop board, and the place to type new rates. */
export function RateList({ mayEdit }: { mayEdit: boolean }) {
  const rates = useRates();
  // `count` comes from `useRates`, which knows nothing of the search: rates typed for rows that
  // are now filtered out still count and are saved. Days are compared as text, so "2026-03-16" is
  // after "2026-03-15" and turns the button from "Save" to "Schedule".
  const { rows, count, effective, today } = rates;
  const [search, setSearch] = useState("");
  const [withStock, setWithStock] = useState(false);
  const exportRates = useRateExport();
  // The hook is called here and its result handed down, because `rateColumns` is a plain function
  // and not a component.
  const keepScansOut = useScansKeptOut();
  const { isShared } = useAuth();

  const found = useMemo(() => foundRows(rows, search), [rows, search]);
  // Names the export alone; the panel keeps its own title.
  const title = withStock ? "Rate List and Stock" : "Rate List";
  return (
    <Panel
      title="Rate List & Rate Update"
      note={`${howMany(rows.length, "pack")} · print the rate list for the shop board, or type new rates and save them together`}
      onExport={found.length > 0 ? (format) => exportRates(title, rateTable(found, withStock), format) : undefined}
    >
      <FilterBar>
        <SearchField label="Find product, pack or category" value={search} onChange={setSearch} />
        <Checkbox label="Show stock (stock board)" checked={withStock} onChange={setWithStock} />
        {mayEdit ? (
          <>
            <span className="text-muted" aria-hidden>
              Effective from
            </span>
            <DateField
              hideLabel
              label="Effective from"
              value={effective}
              onChange={rates.setEffective}
              className="day-field"
            />
            <Button variant="main" icon={Save} busy={rates.isSaving} disabled={count === 0} onClick={rates.save}>
              {`${effective > today ? "Schedule" : "Save"} ${howMany(count, "rate")}`}
            </Button>
          </>
        ) : (
          <span className="text-muted">
            {isShared
              ? "Rates are changed by the administrator on the shop server PC; every counter gets them."
              : "Changing rates needs the Products edit permission."}
          </span>
        )}
      </FilterBar>
      <DataTable
        label="Rate List"
        columns={rateColumns({ rates, mayEdit, withStock, keepScansOut })}
        rows={found}
        rowKey={({ key }) => key}
        empty={<EmptyState icon={Sprout} title="No fertilizer, pesticide or seed products." />}
      />
    </Panel>
  );
}

/**
 * The fields are joined before they are compared, so a search can run from one into the next:
 * "urea 50" finds the product Urea in the pack 50 kg.
 */
function foundRows(rows: readonly RateRow[], search: string): readonly RateRow[] {
  const wanted = normalizeSearch(search);
  // Also covers a search that normalizing leaves empty. The same array goes back, not a copy.
  if (!wanted) return rows;
  return rows.filter(({ name, pack, category, kind }) =>
    normalizeSearch([name, pack, category, kind].join(" ")).includes(wanted),
  );
}

function rateTable(rows: readonly RateRow[], withStock: boolean): CsvRow[] {
  const head = ["Category", "Product", "Pack", "Rate (Rs.)", "Notified (Rs.)"];
  return [
    withStock ? [...head, "Stock"] : head,
    ...rows.map((row) => {
      // Batches at 4,300 and 4,500 give "varies"; when they share one price, the cell holds that
      // number.
      const cells = [row.category, row.name, row.pack, singleRate(row) ?? "varies", row.notified];
      // Stock goes last, as in the heading row; both depend on the same switch.
      return withStock ? [...cells, row.stock] : cells;
    }),
  ];
}
