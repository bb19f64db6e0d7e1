import { pdfPaper } from "../desktop/pdfPaper";
import type { Desktop } from "../desktop/types";

/** Millimetres that every printer has paper for. */
const SHORT = 200;

/** Each part keeps the page's edges, and none begins or ends within a line of the table. */
const DIVIDED = `<style>
  body { box-decoration-break: clone }
  tr { break-inside: avoid }
  thead { display: table-row-group }
</style>`;

/** A page that says itself how long it is, divided where the printer has no paper for all of it. */
export async function rollToPdf({ pages, printers }: Desktop, html: string, printer: string | null): Promise<Buffer> {
  const pdf = await pages.toPdf(html);
  const { width, height } = pdfPaper(pdf);
  if (height <= SHORT) return pdf;
  const held = await printers.heldHeight(printer, { width, height });
  return held < height ? pages.toPdf(html + DIVIDED, { width, height: held }) : pdf;
}
