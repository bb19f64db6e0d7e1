/*
 * Turns one product and a quantity into a print job: labels are drawn, laid out on pages, wrapped
 * in a complete HTML document and handed to printPage. The paper setting decides the layout: paper
 * with a sheet size gets sheet pages, other paper gets pages as large as one label. An error on
 * the way ends in a message, so a caller that awaits this isn't told of it.
 */
import { escapeHtml } from "../../../shared/escapeHtml";
import type { LabelTemplate } from "../../../shared/records/label";
import { getLabelPaper, LABEL_PAPERS } from "../../core/settings";
import { showFailure } from "../../core/showFailure";
import { CANVAS_DPI } from "../designs/measures";
import type { LabelProduct } from "../drawing/labelFields";
import { labelBatch } from "./labelBatch";
import { rollPages, type Size, sheetPages } from "./labelSheets";

/** Prints labels of one product on the PC's label paper. Says by itself what went wrong. */
export async function printProductLabels(
  template: LabelTemplate,
  product: LabelProduct,
  qty: number,
  shopName: string,
): Promise<void> {
  try {
    const labels = labelBatch(template, [{ product, qty }], shopName);
    const label = { width: template.canvasW / CANVAS_DPI, height: template.canvasH / CANVAS_DPI };
    const { sheet } = LABEL_PAPERS[getLabelPaper()];
    const pages = sheet ? sheetPages(labels, label, sheet) : rollPages(labels, label);
    const paper = sheet ?? label;
    // The same pages make two documents: the one for the printer has no script, while the preview
    // carries the script that opens the print dialog itself.
    const document = (script?: string) => labelDocument(`Labels - ${product.name}`, pages, paper, script);
    // Receipts show barcodes too: the two areas can't wait for each other.
    const { printPage } = await import("../../printing/runtime/printPage");
    await printPage(document(), "label", { previewHtml: document(PRINT_ITSELF), pageSizeMm: paper });
  } catch (error) {
    showFailure(error, "Labels could not be prepared.");
  }
}

const PRINT_ITSELF = '<script>addEventListener("load", () => setTimeout(() => print(), 100))</script>';

/**
 * Only the title is escaped here, so the pages must arrive as finished markup. Each section starts
 * a new page after it, except the last, or an empty page would follow.
 */
function labelDocument(title: string, pages: readonly string[], { width, height }: Size, script = ""): string {
  return `<!doctype html>
<html lang="en" dir="ltr">
<head><meta charset="utf-8"><title>${escapeHtml(title)}</title><style>
@page { size: ${width}mm ${height}mm; margin: 0 }
* { box-sizing: border-box; margin: 0; padding: 0; print-color-adjust: exact }
body { background: #fff }
section { overflow: hidden; break-after: page }
section:last-of-type { break-after: auto }
.label { overflow: hidden }
</style></head>
<body>${pages.join("")}${script}</body>
</html>`;
}
