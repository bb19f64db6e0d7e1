/*
 * Switches between the standard item rows and custom ones, and lets the fields of custom rows be
 * reordered and edited. The list on screen comes from shownItemFields; a block or a drop makes a
 * new list of it, arrange stores that as itemColumns, and the next render starts from there. The
 * two preset buttons replace the list outright. Only the field being dragged is state of this
 * panel.
 */
import { useState } from "react";
import type { ItemColumn, ItemField } from "../../../../shared/records/receipt";
import { Button, Checkbox } from "../../../kit";
import { defaultItemColumns } from "../../receipt/itemColumns";
import { dropField, shownItemFields } from "../arrangement";
import type { ReceiptEditor } from "../editor";
import { ItemFieldBlock } from "./ItemFieldBlock";

/** How the fields of an item stand beside, above and below each other. */
export function ReceiptDesignerItemsPanel({ editor: { options, paper, change } }: { editor: ReceiptEditor }) {
  // Holds the key and not the place, so it still names the same field if the list is rearranged.
  const [dragged, setDragged] = useState<ItemField>();
  const isNarrow = paper === "58mm";
  // The narrow roll counts as custom whatever compactItems says, so its checkbox is checked and
  // locked, and the fields stay open to editing. Elsewhere the checkbox also sets rowPadding, 1
  // when turned on and 2 when turned off; turning it on brings showItemDiscount with it, turning
  // it off leaves that as it is.
  const isCustom = isNarrow || options.compactItems;
  const fields = shownItemFields(options, paper);
  // Takes the place of the whole stored list, so callers must pass every field they want kept.
  const arrange = (itemColumns: readonly ItemColumn[]) => change({ itemColumns });
  // Starts from the default columns, so earlier widths, headings and order are given up. Only the
  // barcode's placement differs from what "All fields in one row" stores.
  const barcodeAbove = () =>
    defaultItemColumns().map((field) => (field.key === "barcode" ? { ...field, placement: "above" as const } : field));

  return (
    <section aria-label="Invoice item row designer" className="mt-1 grid gap-2.5 border-t border-line pt-3">
      <h3 className="font-semibold">Advanced item rows · all designs</h3>
      <Checkbox
        label="Fit number columns to bill amounts"
        hint={options.autoFitAmounts ? "Turn off Auto Fit to use manual number-column widths." : undefined}
        checked={options.autoFitAmounts}
        onChange={(checked) => change({ autoFitAmounts: checked })}
      />
      <Checkbox
        label="Compact / custom item rows"
        checked={isCustom}
        disabled={isNarrow}
        onChange={(checked) =>
          change(
            checked
              ? { compactItems: true, rowPadding: 1, showItemDiscount: true }
              : { compactItems: false, rowPadding: 2 },
          )
        }
      />
      <p className="text-sm text-muted">
        {isNarrow
          ? "58mm: product, price, quantity and total only. Discounts stay in the summary."
          : "Arrange fields within this paper size. Long product names wrap without dropping items."}
      </p>
      {isCustom && (
        <>
          <div className="flex flex-wrap gap-1.5">
            <Button size="sm" onClick={() => change({ itemColumns: defaultItemColumns(), rowPadding: 1 })}>
              All fields in one row
            </Button>
            <Button size="sm" onClick={() => change({ itemColumns: barcodeAbove(), rowPadding: 2 })}>
              Barcode above product
            </Button>
          </div>
          <p className="text-sm text-muted">
            Drag or use arrows to order fields. Expand a field to arrange it above, below or beside another column.
          </p>
          <div className="grid gap-1.5">
            {fields.map((field, place) => (
              <ItemFieldBlock
                key={field.key}
                fields={fields}
                place={place}
                isNarrow={isNarrow}
                onArrange={arrange}
                dragging={{
                  draggable: true,
                  onDragStart: () => setDragged(field.key),
                  // Runs after the drop and also after a cancelled drag, so no field stays marked
                  // as dragged.
                  onDragEnd: () => setDragged(undefined),
                  // Cancelling dragover is what makes the block a drop target. It is done only for
                  // a field of this list, not for text or files dragged in from elsewhere.
                  onDragOver: (event) => dragged && event.preventDefault(),
                  // A field dropped on itself is ignored, which spares a needless change of the
                  // options.
                  onDrop: () => dragged && dragged !== field.key && arrange(dropField(fields, dragged, field.key)),
                }}
              />
            ))}
          </div>
          <p className="text-sm text-muted">
            Price already includes item discounts. Trade shows its per-unit amount and line total; hiding the Discount
            field keeps trade details under the product.
          </p>
        </>
      )}
    </section>
  );
}
