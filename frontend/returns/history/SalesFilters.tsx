import { useBusinessType } from "../../core/settings";
import { ClearFilterButton, DateRangeFilter, FilterBar, SearchField, SelectField } from "../../kit";
import type { useSalesHistory } from "./useSalesHistory";

const STATUSES = [
  ["completed", "Completed"],
  ["partially_returned", "Partially Returned"],
  ["fully_returned", "Fully Returned"],
  ["returned", "Returned"],
] as const;

export function SalesFilters({
  choice,
  choose,
  range,
  isFiltered,
  clear,
}: Pick<ReturnType<typeof useSalesHistory>, "choice" | "choose" | "range" | "isFiltered" | "clear">) {
  const isAgri = useBusinessType().id === "agri";
  const methods = ["Cash", "Card", "Bank", "EasyPaisa", ...(isAgri ? ["Kissan Card"] : []), "Credit", "Split"];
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
          <option value="">All</option>
          {STATUSES.map(([status, name]) => (
            <option key={status} value={status}>
              {name}
            </option>
          ))}
        </SelectField>
      </div>
      <div className="w-36">
        <SelectField hideLabel label="Payment" value={choice.payment} onChange={(payment) => choose({ payment })}>
          <option value="">All</option>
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
      <ClearFilterButton active={isFiltered} onClick={clear}>
        Clear
      </ClearFilterButton>
      <div className="basis-full">
        <DateRangeFilter {...range} />
      </div>
    </FilterBar>
  );
}
