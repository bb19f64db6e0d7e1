/*
 * Offers switches for the discount, tax and cashier lines and two text sizes. Values are read from
 * the editor's options, and each control sends back the single option it stands for. The paper
 * matters to the discount alone.
 */
import type { TextSize } from "../../../../shared/records/receipt";
import { Checkbox, DesignerSection, Segments, SettingRow } from "../../../kit";
import type { ReceiptEditor } from "../editor";
import { SIZES } from "./words";

/** What the receipt tells of items and totals, and how large. */
export function ItemsPanel({ editor: { options, paper, change } }: { editor: ReceiptEditor }) {
  // On this roll the discount box is shown unchecked and locked, but the stored showItemDiscount
  // is not touched. A shop that had it on sees it checked again after going back to wider paper.
  const isNarrow = paper === "58mm";
  return (
    <DesignerSection title="Items & totals">
      <Checkbox
        label="Item-level discount"
        checked={options.showItemDiscount && !isNarrow}
        disabled={isNarrow}
        onChange={(checked) => change({ showItemDiscount: checked })}
      />
      <Checkbox
        label="Tax shown separately"
        checked={options.showTaxSeparate}
        onChange={(checked) => change({ showTaxSeparate: checked })}
      />
      <Checkbox
        label="Cashier name"
        checked={options.showCashier}
        onChange={(checked) => change({ showCashier: checked })}
      />
      <SizeRow
        label="Item Text Size"
        value={options.itemTextSize}
        onChange={(chosen) => change({ itemTextSize: chosen })}
      />
      <SizeRow
        label="Total Size"
        value={options.totalTextSize}
        onChange={(chosen) => change({ totalTextSize: chosen })}
      />
    </DesignerSection>
  );
}

interface SizeRowProps {
  label: string;
  value: TextSize;
  onChange(size: TextSize): void;
}

/**
 * The label serves twice, as the row's visible text and as the label of the group of choices;
 * value and onChange pass straight through in size.
 */
function SizeRow({ label, ...size }: SizeRowProps) {
  return (
    <SettingRow label={label}>
      <Segments label={label} choices={SIZES} {...size} />
    </SettingRow>
  );
}
