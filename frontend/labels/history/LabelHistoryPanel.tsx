/*
 * Lets somebody pick labels from a proposal that is worked out from the purchase and stock
 * history. The choice is handed in and shared by the filters, the history hook and the tick boxes,
 * so a change in one place shows in the others. The hook returns the proposal together with its
 * loading state and errors, and the table appears only when these allow it. Nothing reaches the
 * selection until the ticked items are passed to `onAdd`.
 */
import { ArrowLeft, PackageSearch, Plus } from "lucide-react";
import type { CatalogueItem } from "../../catalogue";
import { howMany } from "../../core/text/format";
import { Button, Checkbox, type Column, DataTable, EmptyState, ErrorLine, TwoLines } from "../../kit";
import { countLabels, type LabelSelectionItem } from "../selection/labelSelection";
import { HistoryFilters } from "./HistoryFilters";
import { historyProductDetails } from "./historyLabels";
import type { HistoryChoice } from "./useHistoryChoice";
import { type LabelHistory, useLabelHistory } from "./useLabelHistory";

interface Props {
  /** Those of the catalogue that were not removed. */
  products: readonly CatalogueItem[];
  /**
   * Held by the parent, so it can outlive this panel.
   */
  choice: HistoryChoice;
  /**
   * Gets all ticked items at once, with their quantities.
   */
  onAdd(items: readonly LabelSelectionItem[]): void;
  onBack(): void;
}

/** Proposes labels for goods that came in or are new, as many as there were pieces. */
export function LabelHistoryPanel({ products, choice, onAdd, onBack }: Props) {
  const history = useLabelHistory(products, choice);
  const { isValid, isLoading, error = "", ticked, skipped } = history;
  // Guards the table, the note on skipped entries and the add button alike, so nothing can be
  // added from a proposal that is still loading, failed or has invalid dates.
  const isReady = isValid && !isLoading && !error;
  return (
    <div className="list-room">
      <HistoryFilters choice={choice} received={history.received} />
      {!isValid && <ErrorLine>Choose a valid start and end date.</ErrorLine>}
      <ErrorLine>{error}</ErrorLine>
      {isLoading && <EmptyState icon={PackageSearch} title="Loading history..." />}
      {isReady && <Proposal choice={choice} history={history} />}
      {isReady && skipped > 0 && (
        <p className="text-page-muted">
          {`${howMany(skipped, "entry", "entries")} skipped: missing/deleted products or fractional quantities. Add labels for these manually.`}
        </p>
      )}
      <footer className="flex flex-wrap items-center gap-2">
        <p className="min-w-0 flex-1 text-page-muted">
          Already selected products keep their quantities. Review Selected Items before printing.
        </p>
        <Button icon={ArrowLeft} onClick={onBack}>
          Back to Print Labels
        </Button>
        <Button variant="main" icon={Plus} disabled={!isReady || ticked.length === 0} onClick={() => onAdd(ticked)}>
          Add to selected items
        </Button>
      </footer>
    </div>
  );
}

/**
 * Works with three lists: `proposed` is what the link acts on, `shown` fills the table, and
 * `ticked` is counted above it and added in the end.
 */
function Proposal({ choice, history }: { choice: HistoryChoice; history: LabelHistory }) {
  const { proposed, shown, ticked } = history;
  const columns: Column<LabelSelectionItem>[] = [
    {
      key: "tick",
      title: "Print",
      width: "4rem",
      // The choice remembers what was unticked, not what was ticked, so a product that turns up
      // for the first time starts with its tick set.
      cell: ({ product }) => (
        <Checkbox
          label={<span className="sr-only">{product.name}</span>}
          checked={!choice.excluded.has(product.id)}
          onChange={() => choice.toggle(product.id)}
        />
      ),
    },
    {
      key: "product",
      title: "Product",
      cell: ({ product }) => (
        <div title={product.name}>
          <TwoLines main={product.name} sub={historyProductDetails(product)} />
        </div>
      ),
    },
    { key: "qty", title: "Labels", width: "6rem", right: true, cell: ({ qty }) => <strong>{qty}</strong> },
  ];
  // One ticked item is enough to make the link say "Uncheck all". With 1 of 3 ticked it excludes
  // all 3 ids; with none ticked it passes an empty list, which excludes nothing. It acts on the
  // whole proposal, even on rows the table doesn't show.
  return (
    <>
      <div className="flex items-center gap-2.5 text-page-ink">
        <p>{`${ticked.length} variants | ${countLabels(ticked)} labels`}</p>
        {proposed.length > 0 && (
          <Button
            variant="link"
            onClick={() => choice.setExcluded(ticked.length > 0 ? proposed.map(({ product }) => product.id) : [])}
          >
            {ticked.length > 0 ? "Uncheck all" : "Select all"}
          </Button>
        )}
      </div>
      <DataTable
        label="Proposed labels"
        columns={columns}
        rows={shown}
        rowKey={({ product }) => product.id}
        onOpen={({ product }) => choice.toggle(product.id)}
        empty={<EmptyState icon={PackageSearch} title="No matching products in this date range." />}
      />
    </>
  );
}
