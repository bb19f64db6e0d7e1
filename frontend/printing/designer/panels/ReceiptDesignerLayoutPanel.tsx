/*
 * Aligns the title, details and invoice barcode, and sets the row spacing and what else is
 * printed. Each control sends its own option at once, while reset sends a group of them in a
 * single change. The signature switch is drawn for sheet papers only; on others its stored value
 * stays as it was.
 */
import { RotateCcw } from "lucide-react";
import type { Alignment } from "../../../../shared/records/receipt";
import { RECEIPT_OPTION_DEFAULTS } from "../../../core/settings";
import { Button, Checkbox, MeasureRow, Segments, SettingRow } from "../../../kit";
import { isSheet } from "../../designs/papers";
import { itemColumns } from "../../receipt/itemColumns";
import { leftAligned } from "../arrangement";
import type { ReceiptEditor } from "../editor";
import { alignments } from "./words";

/**
 * The upper limit of the spacing field, in pixels. The lower one is 0, which is also what an
 * emptied field stores.
 */
const MOST_SPACING = 12;

/** Where the parts of the receipt stand, and how close. */
export function ReceiptDesignerLayoutPanel({ editor: { options, paper, change } }: { editor: ReceiptEditor }) {
  // Covers this panel's alignments, spacing and signatures, but leaves showBarcode as the shop has
  // it.
  const reset = () => {
    const { headingAlign, metaAlign, productAlign, barcodeAlign, rowPadding, showSignatures } = RECEIPT_OPTION_DEFAULTS;
    // The item columns are not replaced by defaults: the present ones go through leftAligned, so
    // that a reset of the layout starts from the shop's own arrangement.
    const fields = leftAligned(itemColumns(options));
    // One call for all of them, so the editor gets the reset as a single change.
    change({ headingAlign, metaAlign, productAlign, barcodeAlign, rowPadding, showSignatures, itemColumns: fields });
  };
  return (
    <>
      <h3 className="font-semibold">Receipt layout</h3>
      <AlignRow
        label="Receipt title"
        value={options.headingAlign}
        onChange={(chosen) => change({ headingAlign: chosen })}
      />
      <AlignRow
        label="Date and customer details"
        value={options.metaAlign}
        onChange={(chosen) => change({ metaAlign: chosen })}
      />
      <Checkbox
        label="Show invoice barcode"
        checked={options.showBarcode}
        onChange={(checked) => change({ showBarcode: checked })}
      />
      <AlignRow
        label="Invoice barcode"
        value={options.barcodeAlign}
        onChange={(chosen) => change({ barcodeAlign: chosen })}
      />
      <MeasureRow
        label="Item row spacing (px)"
        name="Item row spacing in pixels"
        min={0}
        max={MOST_SPACING}
        step={0.5}
        value={options.rowPadding}
        onValueChange={(typed = 0) => change({ rowPadding: typed })}
      />
      {isSheet(paper) && (
        <Checkbox
          label="Show customer / shop signatures"
          checked={options.showSignatures}
          onChange={(checked) => change({ showSignatures: checked })}
        />
      )}
      <Button size="sm" icon={RotateCcw} className="justify-self-start" onClick={reset}>
        Reset receipt layout
      </Button>
    </>
  );
}

/**
 * Passes its label on to alignments as well, because several rows of the same three pictures stand
 * below each other. The left choice of the first row is thus named "Receipt title: left".
 */
function AlignRow({ label, value, onChange }: { label: string; value: Alignment; onChange(value: Alignment): void }) {
  return (
    <SettingRow label={label}>
      <Segments label={label} choices={alignments(label)} value={value} onChange={onChange} />
    </SettingRow>
  );
}
