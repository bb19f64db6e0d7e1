/*
 * Offers tools to look for printers, open the Windows printer settings and print a sample receipt.
 * Looking is done by the form through `onDetect`, which hands back a count for the message.
 * Samples follow the saved settings, so their buttons are disabled while the form has unsaved
 * edits.
 */
import { FileText, Printer, RefreshCw, Settings2 } from "lucide-react";
import { useState } from "react";
import { getPrinterSettings } from "../../core/settings";
import { showToast } from "../../core/showToast";
import { Button, Card, SelectField, useAction } from "../../kit";
import { printPage, printSampleReceipt, sampleReceiptHtml } from "../../printing";
import { receiptPaper } from "./usePrinterSettings";

/**
 * The starting count in the state below must be one of these, or the list would have no option for
 * it.
 */
const ITEM_COUNTS = [5, 10, 25];
const TEST_FAILED = "Test print could not be opened. Check the printer and try again.";

interface Props {
  /** The form around it has changes that a test would not show yet. */
  isEdited: boolean;
  /** Answers how many printers were found. */
  onDetect(): Promise<number>;
}

/** Finds the printers again, and shows on paper what the settings do. */
export function PrinterTest({ isEdited, onDetect }: Props) {
  const [itemCount, setItemCount] = useState(5);
  // Three separate actions, so that "Opening..." appears for the test print alone and a failed
  // search has its own message. `isBusy` joins them: while one runs, none of the three can be
  // started.
  const detecting = useAction("Could not detect printers. Check Windows printer settings.", showToast.error);
  const printing = useAction(TEST_FAILED, showToast.error);
  const opening = useAction(TEST_FAILED, showToast.error);
  const isBusy = detecting.busy || printing.busy || opening.busy;
  // Read from the store at each render, not from the form, so the names shown below are those a
  // test will use.
  const { receiptPrinter, paperSize } = getPrinterSettings();
  // Shared by both ways of printing. The fixed number stands where a real bill has its own.
  const sample = { itemCount, number: "TEST-PRINT" };

  // Finding nothing is not a failure: 0 gets a message about connecting a printer, while an error
  // thrown by `onDetect` is left to `detecting`.
  const detect = async () => {
    const found = await onDetect();
    showToast.info(
      found > 0
        ? `${found} printers detected. Select your billing printer and save.`
        : "No printers detected. Connect a printer and install its Windows driver.",
    );
  };
  const openSettings = () => {
    // Outside the desktop program, or where its bridge lacks this method, the whole chain stops at
    // `?.` and nothing happens. A call that fails tells the user the way through Windows by hand.
    window.posDesktop?.openPrinterSettings?.().catch(() => {
      showToast.error("Open Windows Settings > Printers & scanners to configure paper and tray.");
    });
  };
  // Goes through the system's print dialog, where another printer or a PDF can be picked; the test
  // print leaves that option out.
  const openSample = () =>
    printPage(sampleReceiptHtml({ ...sample, autoPrint: true }), "receipt", { systemDialog: true });

  return (
    <Card>
      <h2 className="font-strong">Printer tools</h2>
      <p className="text-sm text-muted">Refresh connected printers or adjust Windows paper and tray settings.</p>
      <div className="mt-2 flex flex-wrap gap-2">
        <Button icon={RefreshCw} disabled={isBusy} onClick={() => detecting.run(detect)}>
          Detect printers
        </Button>
        <Button icon={Settings2} onClick={openSettings}>
          Windows settings
        </Button>
      </div>

      <h2 className="mt-4 font-strong">Test receipt</h2>
      <p className="text-sm text-muted">Choose a sample size and check the printed layout.</p>
      <dl className="mt-2 grid grid-cols-[auto_1fr] gap-x-3 gap-y-1">
        <dt className="text-muted">Saved billing printer</dt>
        <dd className="truncate font-semibold">{receiptPrinter}</dd>
        <dt className="text-muted">Receipt paper</dt>
        <dd className="font-semibold">{receiptPaper(paperSize)}</dd>
      </dl>
      <div className="mt-2 flex flex-wrap items-end gap-2">
        <SelectField
          label="Sample items"
          aria-label="Test receipt item count"
          value={String(itemCount)}
          onChange={(count) => setItemCount(Number(count))}
        >
          {ITEM_COUNTS.map((count) => (
            <option key={count} value={count}>{`${count} items`}</option>
          ))}
        </SelectField>
        <Button
          icon={Printer}
          busy={printing.busy}
          disabled={isEdited || isBusy}
          onClick={() => printing.run(() => printSampleReceipt(sample))}
        >
          {printing.busy ? "Opening..." : "Test print"}
        </Button>
        <Button icon={FileText} disabled={isEdited || isBusy} onClick={() => opening.run(openSample)}>
          Print / PDF
        </Button>
      </div>
      <p role="status" className="mt-2 text-sm text-muted">
        {isEdited
          ? "Save your printer changes before testing."
          : "Sample only - no sale is created and stock stays unchanged."}
      </p>
      <p className="text-sm text-muted">
        For sheet printing, match the paper and tray in Windows. Check the last item and total, and confirm there are no
        blank sheets.
      </p>
    </Card>
  );
}
