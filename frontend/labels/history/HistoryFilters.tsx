/*
 * Shows the controls that decide which goods are proposed for labels: the source, the dates, a
 * single purchase and a search text. It keeps no state of its own. Every value is read from the
 * `choice` it is given and every change goes back through its setters, so whoever holds the choice
 * sees the same filters.
 */
import type { Purchase } from "../../../shared/records/purchase";
import { useAuth } from "../../core/auth";
import { formatDate } from "../../core/text/format";
import { ClearFilterButton, DateField, Field, SearchField, SearchSelect, SelectField } from "../../kit";
import type { HistorySource } from "./historyLabels";
import type { DayPreset, HistoryChoice } from "./useHistoryChoice";

/**
 * Serves both as the placeholder and as the name of the option with the empty value, so that an
 * empty purchase id reads as no restriction to one purchase.
 */
const ALL = "All received purchases in date range";
/**
 * "others" covers both received purchases and added stock; the text below the filters depends on
 * nothing but the source.
 */
const HELP = {
  new: "Created variants start at 1 label each. Edit quantities in Selected Items.",
  others:
    "Uses received purchase quantities and, for Stock added, positive manual/opening stock entries. Sales, returns and stock audits are excluded. Current stock is not used.",
};

/**
 * The purchases come from outside because the panel's history loads them; here they merely fill
 * the list to choose from.
 */
interface Props {
  choice: HistoryChoice;
  /** The purchases of the range. */
  received: readonly Purchase[];
}

/** Chooses from where and when goods are proposed. */
export function HistoryFilters({ choice, received }: Props) {
  // Decides whether received purchases are offered as a source. The other two sources are there
  // for everybody who sees the filters.
  const { canAccessPage } = useAuth();
  const { source } = choice;
  // Invoice, supplier and date together tell apart purchases that share one of them; the id is
  // what gets chosen.
  const purchases = received.map(({ id, invoice, supplier, date }) => ({
    value: id,
    label: [invoice, supplier, formatDate(date)].join(" | "),
  }));
  // The purchase field belongs to one source and is left out for the others. The clear button
  // empties the search text alone and leaves source, dates and purchase as they are.
  return (
    <search className="card grid gap-2 p-3.5">
      <h2 className="font-strong">Labels from history</h2>
      <div className="flex flex-wrap items-end gap-2">
        <div className="w-52">
          <SelectField<HistorySource> label="Source" value={source} onChange={choice.setSource}>
            {canAccessPage("Purchases") && <option value="purchase">Purchase received</option>}
            <option value="stock">Stock added</option>
            <option value="new">New products / variants</option>
          </SelectField>
        </div>
        <div className="w-36">
          <SelectField<DayPreset> label="Date" value={choice.preset} onChange={choice.setPreset}>
            <option value="today">Today</option>
            <option value="yesterday">Yesterday</option>
            <option value="custom">Custom range</option>
          </SelectField>
        </div>
        <DateField label="From" value={choice.from} onChange={choice.setFrom} className="day-field" />
        <DateField label="To" value={choice.to} onChange={choice.setTo} className="day-field" />
        {source === "purchase" && (
          <div className="min-w-60 flex-1">
            <Field label="Purchase">
              {(wiring) => (
                <SearchSelect
                  {...wiring}
                  ariaLabel="Select received purchase"
                  placeholder={ALL}
                  value={choice.purchaseId}
                  options={[{ value: "", label: ALL }, ...purchases]}
                  onChange={choice.setPurchase}
                />
              )}
            </Field>
          </div>
        )}
      </div>
      <div className="flex gap-2">
        <SearchField
          label="Search name / barcode / details"
          shortcut="F1"
          data-shortcut-action="labels.history.search"
          value={choice.search}
          onChange={choice.setSearch}
        />
        <ClearFilterButton active={choice.search !== ""} onClick={() => choice.setSearch("")} />
      </div>
      <p className="text-sm text-muted">{source === "new" ? HELP.new : HELP.others}</p>
    </search>
  );
}
