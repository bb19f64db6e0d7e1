/*
 * Draws the filter bar of the sales history without keeping any state: `choice`, `range` and the
 * functions that change them come from `useSalesHistory`. Each field reads its value from `choice`
 * and hands `choose` an object with just the field that changed. Shops of the agri type get one
 * more tender and the notified-rate filter.
 */
import { SALE_STATUSES } from "../../../shared/sale/saleStatus";
import { EVERY_TENDER, TENDERS } from "../../../shared/sale/tenders";
import { useBusinessType } from "../../core/settings";
import { ClearFilterButton, DateRangeFilter, FilterBar, SearchField, SelectField } from "../../kit";
import type { useSalesHistory } from "./useSalesHistory";

export function SalesFilters({
  choice,
  choose,
  range,
  isFiltered,
  clear,
}: Pick<ReturnType<typeof useSalesHistory>, "choice" | "choose" | "range" | "isFiltered" | "clear">) {
  const isAgri = useBusinessType().id === "agri";
  // Other shops are not offered the `kissan` tender as a filter.
  const tenders = EVERY_TENDER.filter((tender) => isAgri || tender !== "kissan");
  // These names are the filter's values as well as its texts, since an option without a `value`
  // submits its text. `SalesHistory` compares `choice.payment` with "Kissan Card", so renaming a
  // tender reaches further than this list. Statuses differ: there the key is the value and the
  // label is only shown.
  const methods = [...tenders.map((tender) => TENDERS[tender].name), "Credit", "Split"];
  return (
    <FilterBar>
      <SearchField
        shortcut="F1"
        label="Search invoice or product…"
        value={choice.search}
        onChange={(search) => choose({ search })}
      />
      <div className="w-44">
        <SelectField hideLabel label="Status" value={choice.status} onChange={(status) => choose({ status })}>
          <option value="">All statuses</option>
          {Object.entries(SALE_STATUSES).map(([status, { label }]) => (
            <option key={status} value={status}>
              {label}
            </option>
          ))}
        </SelectField>
      </div>
      <div className="w-36">
        <SelectField hideLabel label="Payment" value={choice.payment} onChange={(payment) => choose({ payment })}>
          <option value="">All payments</option>
          {methods.map((method) => (
            <option key={method}>{method}</option>
          ))}
        </SelectField>
      </div>
      {isAgri && (
        <div className="w-44">
          <SelectField
            hideLabel
            label="Notified rate"
            value={choice.isAboveRate ? "above" : ""}
            onChange={(rate) => choose({ isAboveRate: rate === "above" })}
          >
            <option value="">All rates</option>
            <option value="above">Above notified rate</option>
          </SelectField>
        </div>
      )}
      <ClearFilterButton active={isFiltered} onClick={clear} />
      <div className="basis-full">
        <DateRangeFilter {...range} />
      </div>
    </FilterBar>
  );
}
