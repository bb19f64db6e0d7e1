/*
 * Builds the bold receipt as one HTML string, joining the shared blocks in the order in which they
 * print. Its own CSS reaches them by class name, so the two have to change together.
 */
import { barcodeBlock, dashes, fbrBlock } from "../closing";
import { headerElementsHtml, invoiceNumberLine } from "../header";
import { isReturn, labels } from "../labels";
import { footerBlock, metaLineByLine, paymentBlock, summaryBlock, titleBlock, totalBlock } from "../pieces";
import { receiptItemsTable } from "../receiptItemsTable";
import type { ReceiptTemplate } from "../receiptTemplate";

export const boldTemplate: ReceiptTemplate = {
  id: "bold",
  name: "Bold Header",
  description: "Large serif shop name, numbered items with quantity x price under each, barcode at the bottom.",
  css: `
    .shop { font: 700 1em/1.1 'Receipt Urdu', Georgia, 'Times New Roman', serif }
    .head { font-size: .9em; text-align: center }
    .title { font-weight: 700 }
    .total { border-top: 2px solid; margin-top: 3px; padding-top: 2px }
    .thanks { letter-spacing: .05em; margin-top: 6px }`,
  // The header comes in two calls so that the smaller, centred `.head` type holds the address and
  // phone but not the logo and name. A return takes its closing words from `labels`, since thanks
  // for shopping wouldn't fit it.
  render: (data, options, paper) => `
    ${headerElementsHtml(data, options, { keys: ["logo", "shopName"], shopNameBaseEm: 1.9 })}
    <div class="head">${headerElementsHtml(data, options, { keys: ["address", "phone"] })}</div>
    ${dashes()}${titleBlock(data)}
    ${invoiceNumberLine(data, options)}
    ${metaLineByLine(data, options)}
    ${dashes()}${receiptItemsTable(data.lines, options)}${dashes()}
    ${summaryBlock(data, options)}${totalBlock(data, options, 1.3)}
    ${paymentBlock(data, options)}${fbrBlock(data)}
    ${barcodeBlock(data, options, paper)}
    <div class="thanks">${isReturn(data) ? labels(data).thanks : "THANK YOU FOR SHOPPING!"}</div>
    ${footerBlock(data, options, 0.85)}`,
};
