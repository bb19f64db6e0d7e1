/*
 * Builds a ledger-like receipt from the shared blocks, with the shop's name and its contact
 * details side by side, ruled item rows and a boxed total. A sale also gets a line to sign on.
 */
import { barcodeBlock, dashes, fbrBlock } from "../closing";
import { headerElementsHtml, invoiceNumberLine } from "../header";
import { isReturn, labels } from "../labels";
import { footerBlock, metaInOneLine, paymentBlock, summaryBlock, titleBlock, totalBlock } from "../pieces";
import { receiptItemsTable } from "../receiptItemsTable";
import type { ReceiptTemplate } from "../receiptTemplate";

/**
 * `min-width: 0` lets both halves of `.top` shrink below their content's width, so a long name
 * doesn't push the details off the paper; these take at most 55% of it.
 */
export const ledgerTemplate: ReceiptTemplate = {
  id: "ledger",
  name: "Ledger Style",
  description: "Shop name on the left with contact details at the right, a ruled table and a boxed total.",
  css: `
    body { font-family: 'Receipt Urdu', 'Times New Roman', Georgia, serif }
    .top { display: flex; justify-content: space-between; gap: 10px }
    .top > * { min-width: 0 }
    .top > .details { font-size: .8em; text-align: right; max-width: 55% }
    .shop { font-weight: 700; line-height: 1.15 }
    .title { font-weight: 700 }
    .receipt-meta-text { font-size: .85em }
    .receipt-items th { border-top: 1px solid }
    .receipt-items td { border-bottom: 1px dotted }
    .total { border: 2px solid; padding: 2px 6px; margin: 4px 0 }
    .signature { border-top: 1px solid; font-size: .85em; text-align: center; margin: 30px 12px 6px }`,
  // The header is split into two calls because each half is a flex item of its own. The signature
  // is left out on a return, while the thanks come from `labels` and so can follow the kind of
  // receipt.
  render: (data, options, paper) => `
    <div class="top">
      <div>${headerElementsHtml(data, options, { keys: ["logo", "shopName"], shopNameBaseEm: 1.5 })}</div>
      <div class="details">${headerElementsHtml(data, options, { keys: ["address", "phone"] })}</div>
    </div>
    ${invoiceNumberLine(data, options, 0.85)}
    ${titleBlock(data)}
    ${metaInOneLine(data, options)}
    ${receiptItemsTable(data.lines, options)}
    ${summaryBlock(data, options)}${totalBlock(data, options, 1.2)}
    ${paymentBlock(data, options)}${dashes()}${fbrBlock(data)}
    ${isReturn(data) ? "" : '<div class="signature">Signature</div>'}
    ${footerBlock(data, options, 0.9, labels(data).thanks)}
    ${barcodeBlock(data, options, paper)}`,
};
