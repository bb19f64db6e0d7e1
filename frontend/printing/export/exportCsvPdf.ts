import { csvRows, withoutMark } from "../../../shared/import/csvRows";
import type { PageWith } from "../../../shared/people/roles";
import { getShopName } from "../../core/settings";
import { showFailure } from "../../core/showFailure";
import { showToast } from "../../core/showToast";
import { saveFile } from "./saveFile";

/** Saves a table as a PDF and says how that went. `page` is the screen whose right to export counts. */
export async function exportCsvPdf(csv: string, title: string, page: PageWith<"export">): Promise<void> {
  try {
    // It brings the Urdu font along: only an export waits for that.
    const { tablePdfHtml } = await import("./tablePdfHtml");
    const html = tablePdfHtml(
      title,
      csvRows(withoutMark(csv), ",").map(({ cells }) => cells),
      getShopName(),
    );
    const exportPdf = window.posDesktop?.exportPdf;
    if (!exportPdf) return await printFromWindow(html);
    const { canceled, pdf } = await exportPdf({ html, title, page });
    if (canceled) return;
    if (pdf) saveFile(`${title}.pdf`, new Blob([bytesOf(pdf)], { type: "application/pdf" }));
    showToast.success("PDF saved.");
  } catch (failure) {
    showFailure(failure, "PDF could not be saved.");
  }
}

function bytesOf(base64: string): Uint8Array<ArrayBuffer> {
  return Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
}

/** Without the host, the browser's own print dialog makes the PDF. */
async function printFromWindow(html: string): Promise<void> {
  const target = window.open("", "_blank");
  if (!target) {
    showToast.error("Allow pop-ups to save this PDF.");
    return;
  }
  target.document.write(html);
  target.document.close();
  await target.document.fonts.ready;
  target.focus();
  target.print();
  showToast.info("Choose Save as PDF in the print dialog.");
}
