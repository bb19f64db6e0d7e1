import { isSheet, type Paper, paperWidth } from "../designs/papers";
import { fitReceiptColumns } from "./fitReceiptColumns";
import { paginateReceiptDocument } from "./paginateReceiptDocument";

/** Lays the page out where it is opened; `receiptLayoutReady` completes once what is drawn is final. */
export function layoutScript(paper: Paper, fitsColumns: boolean): string {
  const steps = [
    fitsColumns && `(${fitReceiptColumns})(document)`,
    isSheet(paper) ? `(${paginateReceiptDocument})(document)` : `(${setRollLength})(document, ${paperWidth(paper)})`,
  ];
  // A page asks for its fonts when its text is laid out, and before that it has none to wait for.
  return `window.receiptLayoutReady = (async () => {
  document.body.getBoundingClientRect();
  await document.fonts.ready;
  ${steps.filter(Boolean).join(";\n  ")};
  const frame = () => new Promise((drawn) => requestAnimationFrame(drawn));
  await frame();
  await frame();
})();`;
}

/** Opens the print dialog once the page is laid out. */
export const AUTO_PRINT_SCRIPT = `addEventListener("load", async () => {
  await (window.receiptLayoutReady ?? document.fonts.ready);
  setTimeout(() => window.print(), 150);
});`;

/**
 * Cuts the paper where the receipt ends. Its text travels within the receipt's page and runs there: it uses nothing but
 * the page.
 */
function setRollLength(document: Document, widthMm: number): void {
  const MM_PER_PIXEL = 25.4 / 96;
  // A pixel more than it is: a rounding must not put the last line on a second page.
  const height = (Math.ceil(document.body.getBoundingClientRect().height) + 1) * MM_PER_PIXEL;
  const style = document.createElement("style");
  // Printing systems turn a page that is wider than long.
  style.textContent = `@page { size: ${widthMm}mm ${Math.max(height, widthMm + 1).toFixed(2)}mm }`;
  document.head.append(style);
}
