/*
 * Puts filters, a table with tick boxes and the delete question together on one card.
 * useBulkDelete holds the filter, the ticks and the deletion, and this component adds just the
 * state of the question. Matching rows flow from the hook into the table, ticks flow back by
 * variantId, and the selected rows give the question its names. The table draws a slice of the
 * matching rows, while the counts and the deletion work with the full lists.
 */
import { Trash2 } from "lucide-react";
import { useState } from "react";
import { grouped } from "../../../shared/money/grouped";
import { Button, Card, Checkbox, type Column, Table } from "../../kit";
import { BulkDeleteQuestion } from "./BulkDeleteQuestion";
import { BulkFilters } from "./BulkFilters";
import type { BulkRow } from "./bulkRows";
import { useBulkDelete } from "./useBulkDelete";

/** A longer table would take seconds to draw, and nobody reads it. */
const MOST_SHOWN = 200;

/** Removes many products in one step, such as those of an import that went wrong. */
export function BulkDeleteSettings() {
  const goods = useBulkDelete();
  // Holds the moment at which the question was opened, and null while it is closed. The same
  // moment goes to deleteSelected when a failed attempt is repeated in the open question; opening
  // it anew takes a new one.
  const [askedAt, ask] = useState<string | null>(null);
  const { matching, selected, areAllTicked } = goods;
  // Built on each render because the tick cell needs the current ticks; the columns that depend on
  // the row alone stand in COLUMNS.
  const columns: readonly Column<BulkRow>[] = [
    {
      key: "tick",
      title: "Selected",
      hideTitle: true,
      width: "2.25rem",
      // Rows are variants and not products, so two packs of one product are ticked apart. The name
      // in the hidden label tells the boxes apart for a screen reader.
      cell: ({ variantId, name }) => (
        <Checkbox
          label={<span className="sr-only">Select {name}</span>}
          checked={goods.isTicked(variantId)}
          onChange={() => goods.toggle(variantId)}
        />
      ),
    },
    ...COLUMNS,
  ];
  return (
    <Card
      title="Bulk delete products"
      icon={Trash2}
      subtitle="Filter, tick the products to remove, then delete them together. Past sales and reports keep their history; stock on hand is written off in Stock Movement. A safety backup is taken first."
    >
      <div className="grid gap-3">
        <BulkFilters goods={goods} />
        <div className="flex flex-wrap items-center gap-2">
          <Button disabled={goods.ofLastImport === 0} onClick={goods.tickLastImport}>
            {`Select last import${goods.ofLastImport > 0 ? ` (${grouped(goods.ofLastImport)})` : ""}`}
          </Button>
          <Button disabled={matching.length === 0} onClick={areAllTicked ? goods.untickAll : goods.tickAll}>
            {areAllTicked ? "Unselect all" : `Select all ${grouped(matching.length)} matching`}
          </Button>
          <span className="flex-1 text-muted">{`${grouped(selected.length)} selected of ${grouped(matching.length)} shown`}</span>
          <Button
            variant="danger"
            icon={Trash2}
            disabled={selected.length === 0}
            onClick={() => ask(new Date().toISOString())}
          >
            Delete selected
          </Button>
        </div>
        <div className="max-h-[60vh] overflow-y-auto rounded-lg border border-line">
          <Table
            label="Products"
            columns={columns}
            rows={matching.slice(0, MOST_SHOWN)}
            rowKey={({ variantId }) => variantId}
            note={matching.length === 0 && "No products match."}
          />
        </div>
        {matching.length > MOST_SHOWN && (
          <p className="text-muted">
            {`Showing the first ${MOST_SHOWN} of ${grouped(matching.length)}. "Select all" still selects every matching product.`}
          </p>
        )}
      </div>
      {askedAt && (
        <BulkDeleteQuestion
          names={selected.map(({ name }) => name)}
          onConfirm={() => goods.deleteSelected(askedAt)}
          onClose={() => ask(null)}
        />
      )}
    </Card>
  );
}

/**
 * Stands below the component that uses it, which works because it is read when the component
 * renders and not while the module loads.
 */
const COLUMNS: readonly Column<BulkRow>[] = [
  // The pack stands last: cut off, three packs would look like one.
  { key: "name", title: "Name", wrap: true, cell: ({ name }) => name },
  { key: "category", title: "Category", width: "8rem", cell: ({ category }) => category },
  { key: "brand", title: "Brand", width: "7rem", cell: ({ brand }) => brand },
  { key: "barcode", title: "Barcode", width: "9rem", cell: ({ barcode }) => barcode },
  { key: "stock", title: "Stock", width: "5rem", right: true, cell: ({ stock }) => stock },
  { key: "price", title: "Price", width: "5.5rem", right: true, cell: ({ price }) => price },
];
