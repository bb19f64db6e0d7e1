import { alignmentOf, MARGINS } from "../designs/elementStyles";
import {
  isSheet,
  type Paper,
  paperWidth,
  SHEET_CONTENT_INSET_MM,
  SHEET_FRAME_MARGIN_MM,
  SHEET_SIZES,
  type SheetPaper,
} from "../designs/papers";
import type { PrintedOptions, ReceiptTemplate } from "../designs/receiptTemplate";

const FONT_SIZES: Readonly<Record<Paper, number>> = { "58mm": 10.5, "80mm": 12, A5: 11, A4: 13, Letter: 13 };
const USUAL_ROW_PADDING = 2;
const LARGEST_ROW_PADDING = 12;
/** Until the page's own script knows how long the receipt is. */
const ROLL_LENGTH_MM = 297;

const FLEX: Readonly<Record<"left" | "center" | "right", string>> = {
  left: "flex-start",
  center: "center",
  right: "flex-end",
};

/** The style of a receipt's page. Of rules that weigh the same the later one holds. */
export function receiptStyle(template: ReceiptTemplate, options: PrintedOptions, paper: Paper): string {
  return [
    pageStyle(paper),
    PIECES,
    template.css,
    ITEMS,
    chosenStyle(options),
    CUSTOM_ITEMS,
    SPACING,
    paper === "58mm" ? narrowStyle : "",
    isSheet(paper) ? sheetStyle(paper) : "",
  ].join("\n");
}

/** The paper, of whose 80 mm common heads print 72, and letters that are as wide on it as on the screen, so that no line breaks differently in print. */
const pageStyle = (paper: Paper) => `
  @page { size: ${isSheet(paper) ? paper : `${paperWidth(paper)}mm ${ROLL_LENGTH_MM}mm`}; margin: 0 }
  * { box-sizing: border-box; margin: 0; padding: 0 }
  html { background: #fff }
  body {
    width: ${paperWidth(paper)}mm; margin: 0 auto; padding: 2mm 4mm 4mm; background: #fff; color: #000;
    font: ${FONT_SIZES[paper].toFixed(2)}px/1.35 'Receipt Urdu', 'Segoe UI', Arial, Helvetica, sans-serif;
    overflow-wrap: break-word; text-rendering: geometricPrecision;
    -webkit-print-color-adjust: exact; print-color-adjust: exact;
  }`;

/**
 * What the designs are made of. Urdu letters need more room than the line gives them, and the shop's name most of all: it
 * is large, and stands below the edge of the paper, a frame or a heading.
 */
const PIECES = `
  .b, .thanks { font-weight: 700 }
  .thanks { text-align: center }
  .small { font-size: .85em }
  .urdu { line-height: 2 }
  .shop .urdu { display: inline-block; line-height: 2.2; padding-top: .7em }
  .row { display: flex; align-items: baseline; justify-content: space-between; gap: 0 6px }
  .row > * { min-width: 0 }
  .row > :last-child { flex-shrink: 0; max-width: 70%; text-align: right }
  [dir="rtl"] .row > :last-child { text-align: left }
  .dash { border-top: 1px dashed }
  .stars { display: flex; justify-content: center; overflow: hidden; white-space: nowrap }
  .logo { display: block; object-fit: contain }
  .barcode { margin-top: 6px }
  .fbr { font-size: .85em; margin: 6px 0; text-align: center }
  .fbr img { image-rendering: pixelated }
  .receipt-items td:nth-child(2) { unicode-bidi: plaintext }`;

const ITEMS = `
  .receipt-items { width: 100%; table-layout: fixed; border-collapse: collapse; direction: ltr; margin: 4px 0 }
  .receipt-items .serial { width: 7% }
  .receipt-items .product { width: 35% }
  .receipt-items .price { width: 21% }
  .receipt-items .quantity { width: 13% }
  .receipt-items .line-total { width: 24% }
  .receipt-items :is(td, th) {
    padding: 0 1px; vertical-align: top; text-align: left; text-transform: none; overflow-wrap: anywhere;
  }
  .receipt-items td { font-size: calc(1em * var(--figure-size, 1)) }
  .receipt-items:not(.receipt-items-custom) td:nth-child(2), :is([data-item-field="product"], [data-item-field="barcode"]) {
    --figure-size: 1;
  }
  .receipt-items th { border-bottom: 1px solid; font-size: calc(.85em * var(--figure-size, 1)); font-weight: 700 }
  .receipt-items .amount { direction: ltr; text-align: right }
  .receipt-item-code { font-size: .85em; font-variant-numeric: tabular-nums }
  .receipt-item-note { font-size: .8em }
  .receipt-item-size { display: inline-block; max-width: 100% }
  .receipt-item-above, .receipt-item-below { display: block }
  .receipt-items:not(.receipt-items-custom) td:nth-child(2) { text-align: left }
  .invoice-identity { text-align: center }`;

/** What the shop has chosen for all its designs. */
function chosenStyle(options: PrintedOptions): string {
  const heading = alignmentOf(options.headingAlign);
  const meta = alignmentOf(options.metaAlign);
  const barcode = alignmentOf(options.barcodeAlign);
  const padding = Number.isFinite(options.rowPadding) ? options.rowPadding : USUAL_ROW_PADDING;
  const rowPadding = Math.min(LARGEST_ROW_PADDING, Math.max(0, padding));
  return `
  .invoice-heading, .title, .receipt-heading { text-align: ${heading} }
  .receipt-meta-text { text-align: ${meta} }
  .invoice-meta { direction: ltr; justify-content: ${FLEX[meta]} }
  .barcode { text-align: ${barcode} }
  .barcode > svg { ${MARGINS[barcode].replaceAll(/(;|$)/g, " !important$1")} }
  .receipt-items td, .invoice-grid .receipt-items td { padding-top: ${rowPadding}px; padding-bottom: ${rowPadding}px }
  ${options.showSignatures ? "" : ".invoice-sign { display: none }"}`;
}

const CUSTOM_ITEMS = `
  .receipt-items-custom td { line-height: 1.25; unicode-bidi: plaintext }
  .receipt-items-custom th { line-height: 1.3 }
  .receipt-items-custom [data-item-field="serial"] { text-align: center !important; white-space: nowrap }
  .receipt-items-custom th[data-item-field="barcode"] { white-space: nowrap }
  .receipt-items-custom [data-item-field="barcode"] { direction: ltr; font-variant-numeric: tabular-nums }
  .receipt-item-inline { margin-left: 4px }
  @media print {
    .receipt-items tr { break-inside: avoid }
    .receipt-items thead { display: table-header-group }
  }`;

/** The same tight lines in all designs; what the shop set for an element stands at the element itself and wins. */
const SPACING = `
  .invoice-heading, .title, .bz-title { font-size: 1em; line-height: 1.25; letter-spacing: .03em }
  .head, .bz-head, .invoice-identity { line-height: 1.25 }
  .invoice-meta { line-height: 1.3 }
  .dash, .stars, .receipt-items { margin-top: 2px; margin-bottom: 2px }
  .invoice-total { margin: 3px 0 }
  .invoice-sign { margin-top: 12px }
  .invoice-register, .invoice-wholesale, .invoice-trade { line-height: 1.35 }
  .invoice-urdu, .invoice-urdu .receipt-items :is(td, th) { line-height: 1.8 }`;

/** On the 58 mm roll a table has no room: each item is a small block of its name and its labelled figures. */
const narrowStyle = `
  body { padding: 3mm 5mm 6mm; line-height: 1.4 }
  .shop { letter-spacing: .02em }
  .title, .thanks { letter-spacing: .04em }
  .row { flex-wrap: wrap }
  .row > :last-child { margin-left: auto; max-width: 100%; overflow-wrap: anywhere }
  .receipt-items, .receipt-items tbody { display: block }
  .receipt-items :is(colgroup, thead) { display: none }
  .receipt-items tr {
    display: grid; grid-template-columns: 1fr 1fr; gap: 2px 8px; padding: 5px 0; border-bottom: 1px dashed #bbb;
  }
  .receipt-items td {
    display: flex; justify-content: space-between; gap: 4px; padding: 1px 0 !important; border: 0; line-height: 1.35;
    font-size: 9px !important; text-align: left !important;
  }
  .receipt-items td::before { content: attr(data-item-label); font-weight: 400 }
  .receipt-items td[data-item-field="product"] {
    display: block; grid-column: 1 / -1; order: -1; font-size: 1em !important; font-weight: 700;
  }
  .receipt-items td[data-item-field="product"]::before { content: none }`;

/** The pages that a sheet invoice is spread over: as high as the paper, with their frame, and the closing part below. */
const sheetStyle = (paper: SheetPaper) => `
  body { padding: 0 }
  .receipt-items :is(td, th) { line-height: 1.3 }
  .receipt-items .serial { width: 6% }
  .receipt-items .product { width: 46% }
  .receipt-items .price { width: 17% }
  .receipt-items .quantity { width: 11% }
  .receipt-items .line-total { width: 20% }
  .receipt-item-code { display: inline }
  .receipt-item-code::after { content: ""; display: inline-block; width: 6px }
  [data-receipt-sheet-source][hidden] { display: none }

  .receipt-sheet-page {
    position: relative; display: flex; flex-direction: column; width: 100%; height: ${SHEET_SIZES[paper].height}mm;
    padding: ${SHEET_FRAME_MARGIN_MM + SHEET_CONTENT_INSET_MM}mm;
  }
  .receipt-sheet-page:not(:last-child) { break-after: page }
  :is(.invoice-register, .invoice-wholesale, .invoice-trade).receipt-sheet-page::before {
    content: ""; position: absolute; inset: ${SHEET_FRAME_MARGIN_MM}mm; border: 1px solid #000; pointer-events: none;
  }
  .invoice-trade.receipt-sheet-page::before { border-width: 2px }
  .receipt-page-head { flex: none; padding-top: 1mm }
  .receipt-page-items { flex: 1 1 0; min-height: 0 }
  .receipt-page-footer { flex: none }
  .receipt-page-number { flex: none; height: 3mm; direction: ltr; font-size: 8px; line-height: 3mm; text-align: center }
  .receipt-page-oversize { height: auto; min-height: ${SHEET_SIZES[paper].height}mm }
  .receipt-page-oversize > .receipt-page-items { flex: 1 0 auto }
  @media screen { .receipt-sheet-page:not(:last-child) { margin-bottom: 8mm } }`;
