/*
 * Holds the printer settings as a form: the stored values are read on the first render, edited in
 * memory, and written back by save alone. A three-way state goes to edited on each change and to
 * saved after a write that succeeded, and it feeds both the guard for unsaved edits and the flags
 * for the screen. The printer list is fetched apart from this, so the form can be used before the
 * list arrives.
 */
import { useEffect, useState } from "react";
import type { PrinterEntry } from "../../../shared/bridge/printMethods";
import { getPrinterSettings, getReceiptTemplateId, type PrinterConfig, savePrinterSettings } from "../../core/settings";
import { showToast } from "../../core/showToast";
import { useAction, useDirtyGuard, useFeatureGuard } from "../../kit";
import { paperSetting, paperWidthFromSetting, resolveReceiptPaper } from "../../printing";
import { guessPrinterKind } from "./guessPrinterKind";

/** The paper that the receipts are printed on: one that their design can use. */
export function receiptPaper(paperSize: string) {
  return resolveReceiptPaper(getReceiptTemplateId(), paperWidthFromSetting(paperSize));
}

/** The printers that this PC has now. */
const listPrinters = async () => (await window.posDesktop?.listPrinters?.()) ?? [];

/** The form of the printers' tab, and the printers to choose from. */
export function usePrinterSettings() {
  const mayDo = useFeatureGuard("Settings");
  // Passed as a function, so React reads the stored settings for the first render only.
  const [values, setValues] = useState(getPrinterSettings);
  const [state, setState] = useState<"untouched" | "edited" | "saved">("untouched");
  const [printers, setPrinters] = useState<readonly PrinterEntry[]>([]);
  const saving = useAction("Could not save printer settings.", showToast.error);
  const isEdited = state === "edited";
  useDirtyGuard(isEdited);

  useEffect(() => {
    // A failed listing is dropped here and leaves the list empty; in detect the same failure
    // reaches the caller.
    listPrinters().then(setPrinters, () => undefined);
  }, []);

  const change = (changes: Partial<PrinterConfig>) => {
    setValues((before) => ({ ...before, ...changes }));
    setState("edited");
  };

  return {
    values,
    change,
    isEdited,
    isSaved: state === "saved",
    printers,
    /** Fills the lists anew; answers how many printers there are. */
    async detect() {
      const found = await listPrinters();
      setPrinters(found);
      return found.length;
    },
    chooseLabelPrinter(labelPrinter: string) {
      // The paper changes only when it contradicts the printer: a sheet printer chosen while the
      // paper is "roll" sets "a4", but any other paper stays as it is.
      const kind = guessPrinterKind(labelPrinter);
      const isRoll = values.labelPaper === "roll";
      if (kind === "thermal" && !isRoll) {
        change({ labelPrinter, labelPaper: "roll" });
        showToast.info("Label paper set to Label roll for this printer. You can change it below.");
      } else if (kind === "sheet" && isRoll) {
        change({ labelPrinter, labelPaper: "a4" });
        showToast.info("Label paper set to A4 sheet for this printer. You can change it below.");
      } else change({ labelPrinter });
    },
    isSaving: saving.busy,
    async save() {
      if (!mayDo("edit")) return;
      const paperSize = paperSetting(receiptPaper(values.paperSize));
      // After a failed write the state stays "edited", so the dirty guard stays on.
      if (await saving.run(() => savePrinterSettings({ ...values, paperSize }))) setState("saved");
    },
  };
}
