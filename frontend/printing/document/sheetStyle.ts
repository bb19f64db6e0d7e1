import { SHEET_CONTENT_INSET_MM, SHEET_FRAME_MARGIN_MM, SHEET_SIZES, type SheetPaper } from "../designs/papers";

/** The pages that a sheet invoice is spread over: as high as the paper, with their frame, and the closing part below. */
export const sheetStyle = (paper: SheetPaper) => `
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
