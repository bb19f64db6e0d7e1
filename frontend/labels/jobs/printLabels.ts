import type { LabelTemplate } from "../../../shared/records/label";
import { inPieces } from "../../core/inPieces";
import { getLabelPaper, LABEL_PAPERS, type LabelPaper } from "../../core/settings";
import { showFailure } from "../../core/showFailure";
import type { PrintOutcome } from "../../printing";
import { CANVAS_DPI } from "../designs/measures";
import type { LabelProduct } from "../drawing/labelFields";
import { type LabelPrintItem, prepareLabelBatch } from "./labelBatch";
import { labelDocument } from "./labelDocument";
import { rollPages, sheetPages } from "./labelSheets";
import { nameStyles } from "./nameStyles";
import { NarrowLabel } from "./narrowLabel";

interface LabelJob {
  template: LabelTemplate;
  items: readonly LabelPrintItem[];
  shopName: string;
  title: string;
  paper?: LabelPaper;
  /** For a printer of the person's choice, or a PDF. */
  systemDialog?: boolean;
  /** Asks whether the labels may be printed on a wider design. */
  offer?(narrow: NarrowLabel): Promise<boolean>;
}

/** Prints labels of one product on the PC's label paper. Says by itself what went wrong. */
export const printProductLabels = (
  template: LabelTemplate,
  product: LabelProduct,
  qty: number,
  shopName: string,
): Promise<PrintOutcome> =>
  printRoll({ template, items: [{ product, qty }], shopName, title: `Labels - ${product.name}` });

/** The same for labels of many products; "a4-dialog" lays them out on A4 sheets, for any printer or a PDF. */
export const printMultipleProductLabels = (
  template: LabelTemplate,
  items: readonly LabelPrintItem[],
  shopName: string,
  destination?: "a4-dialog",
  offer?: LabelJob["offer"],
): Promise<PrintOutcome> =>
  printRoll({
    template,
    items,
    shopName,
    title: "Batch Labels",
    offer,
    ...(destination && { paper: "a4", systemDialog: true }),
  });

async function printRoll(job: LabelJob): Promise<PrintOutcome> {
  const { template, items, shopName, title, paper = getLabelPaper(), systemDialog } = job;
  try {
    const prepared = await inPieces(prepareLabelBatch(template, items, shopName));
    const { labels, styleSheet } = await inPieces(nameStyles(prepared));
    const label = { width: template.canvasW / CANVAS_DPI, height: template.canvasH / CANVAS_DPI };
    const { sheet } = LABEL_PAPERS[paper];
    const pages = sheet ? sheetPages(labels, label, sheet) : rollPages(labels, label);
    const pageSizeMm = sheet ?? label;
    // Receipts show barcodes too: the two areas can't wait for each other.
    const { printPage } = await import("../../printing/runtime/printPage");
    const shown = { title, paper: pageSizeMm, styleSheet };
    return await printPage(labelDocument(pages, shown), "label", {
      // Written when somebody wants to see it: it is as long as the labels themselves.
      get previewHtml() {
        return labelDocument(pages, { ...shown, printsItself: true });
      },
      pageSizeMm,
      systemDialog,
    });
  } catch (error) {
    if (error instanceof NarrowLabel && error.fitting && job.offer) {
      return (await job.offer(error)) ? printRoll({ ...job, template: error.fitting }) : "cancelled";
    }
    showFailure(error, "Labels could not be prepared.");
    return "failed";
  }
}
