import { isSheet, type Paper, paperWidth } from "../designs/papers";
import { fitReceiptColumns } from "./fitReceiptColumns";
import { paginateReceiptDocument } from "./paginateReceiptDocument";
import { setRollLength } from "./setRollLength";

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
