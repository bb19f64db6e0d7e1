/*
 * Draws the form for the receipt printer, the label printer, their papers and the cash drawer.
 * State and saving live in usePrinterSettings: controls show its `values` and hand changes back,
 * and submitting the form saves them. PrinterTest works from the saved settings instead, which is
 * why it is told whether the form has edits.
 */
import { Barcode, Printer, WalletCards } from "lucide-react";
import type { ReactNode } from "react";
import type { PrinterEntry } from "../../../shared/bridge/printMethods";
import { getReceiptTemplateId, LABEL_PAPERS, type LabelPaper } from "../../core/settings";
import { Button, Card, Checkbox, SelectField } from "../../kit";
import { paperSetting, receiptPapersFor, testCashDrawer } from "../../printing";
import { SaveBar } from "../SaveBar";
import { PrinterTest } from "./PrinterTest";
import { receiptPaper, usePrinterSettings } from "./usePrinterSettings";

/**
 * Object.entries types its keys as plain strings. The cast brings back LabelPaper, so that a
 * chosen paper can be passed to `change` without a check.
 */
const LABEL_PAPER_CHOICES = Object.entries(LABEL_PAPERS) as [LabelPaper, { name: string }][];

/** The printers of this PC: which one prints receipts and which labels, on what paper, and the cash drawer. */
export function PrinterSettings() {
  // `change` takes just the keys that differ. The label printer has its own handler because
  // choosing it can also change the label paper: picking "HP LaserJet" sets it to "a4".
  const { values, change, isEdited, isSaved, printers, detect, chooseLabelPrinter, isSaving, save } =
    usePrinterSettings();
  return (
    <form
      className="grid gap-2.5"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew, losing the
        // edits.
        event.preventDefault();
        save();
      }}
    >
      <div className="grid gap-2.5 xl:grid-cols-2">
        <div className="grid content-start gap-2.5">
          <Card title="Receipt Printer" icon={Printer}>
            <div className="grid gap-3">
              <PrinterChoice
                label="Printer"
                printers={printers}
                value={values.receiptPrinter}
                onChange={(receiptPrinter) => change({ receiptPrinter })}
              />
              <SelectField
                label="Receipt Paper Size"
                aria-label="Receipt paper size"
                hint="Choose the actual paper loaded in the printer. Available sizes depend on your Invoice & Receipt design."
                value={paperSetting(receiptPaper(values.paperSize))}
                onChange={(paperSize) => change({ paperSize })}
              >
                {receiptPapersFor(getReceiptTemplateId()).map((paper) => (
                  <option key={paper}>{paperSetting(paper)}</option>
                ))}
              </SelectField>
              <Checkbox
                label="Auto Print after Sale"
                checked={values.autoPrint}
                onChange={(autoPrint) => change({ autoPrint })}
              />
            </div>
          </Card>
          <PrinterTest isEdited={isEdited} onDetect={detect} />
        </div>

        <div className="grid content-start gap-2.5">
          <Card title="Barcode Label Printer" icon={Barcode}>
            <div className="grid gap-3">
              <PrinterChoice
                label="Printer"
                hint="Choose a separate printer if barcode labels print on a different machine from receipts."
                printers={printers}
                value={values.labelPrinter}
                onChange={chooseLabelPrinter}
              >
                <option value="">Same as the receipt printer</option>
              </PrinterChoice>
              <SelectField
                label="Label Paper"
                hint="Thermal label printer: choose Label roll. Normal office printer: choose A4 or Letter sheet — labels fill the first row from the top-left with a small gap, then the rows below, then the next sheet."
                value={values.labelPaper}
                onChange={(labelPaper) => change({ labelPaper })}
              >
                {LABEL_PAPER_CHOICES.map(([paper, { name }]) => (
                  <option key={paper} value={paper}>
                    {name}
                  </option>
                ))}
              </SelectField>
            </div>
          </Card>
          <Card title="Cash Drawer" icon={WalletCards}>
            <div className="flex items-start justify-between gap-3">
              <Checkbox
                label="Open Cash Drawer after Cash Sale"
                hint="For a drawer plugged into the receipt printer (ESC/POS thermal printers)."
                checked={values.cashDrawer}
                onChange={(cashDrawer) => change({ cashDrawer })}
              />
              <Button onClick={() => testCashDrawer(values.receiptPrinter)}>Test Drawer</Button>
            </div>
          </Card>
        </div>
      </div>
      <SaveBar isSaved={isSaved} busy={isSaving} />
    </form>
  );
}

/**
 * `value` and the argument of `onChange` are the printer's `name`, by which it is stored;
 * `displayName` is for show. The value can also be "Default Printer", or empty where `children`
 * brings an option for that.
 */
interface ChoiceProps {
  label: string;
  hint?: string;
  printers: readonly PrinterEntry[];
  value: string;
  onChange(name: string): void;
  /** What comes before the printers. */
  children?: ReactNode;
}

function PrinterChoice({ printers, value, children, ...field }: ChoiceProps) {
  // A stored printer may be missing from the list, for instance when it is unplugged. With
  // "XP-80C" stored and just "HP LaserJet" found, an extra option "XP-80C (not found)" is added;
  // without it the list would have no option for the stored value and could not show what is set.
  // An empty value and "Default Printer" count as known, as neither is looked for among the found
  // printers.
  const isKnown = !value || value === "Default Printer" || printers.some(({ name }) => name === value);
  return (
    <SelectField {...field} value={value}>
      {children}
      <option>Default Printer</option>
      {!isKnown && <option value={value}>{`${value} (not found)`}</option>}
      {printers.map(({ name, displayName }) => (
        <option key={name} value={name}>
          {displayName || name}
        </option>
      ))}
    </SelectField>
  );
}
