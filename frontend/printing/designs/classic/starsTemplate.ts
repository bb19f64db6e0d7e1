/*
 * Builds the familiar receipt with rows of stars from the shared blocks. The catalogue falls back
 * to this design for an unknown id, so it has to work for any shop and paper.
 */
import { barcodeBlock, dashes, fbrBlock, stars } from "../closing";
import { headerElementsHtml, invoiceNumberLine } from "../header";
import { footerBlock, metaInOneLine, paymentBlock, summaryBlock, thanksBlock, titleBlock, totalBlock } from "../pieces";
import { receiptItemsTable } from "../receiptItemsTable";
import type { ReceiptTemplate } from "../receiptTemplate";

export const starsTemplate: ReceiptTemplate = {
  id: "stars",
  name: "Classic Stars",
  description: "Centred header, rows of stars, big total. The familiar cash-receipt look.",
  css: `
    .head { text-align: center }
    .shop { font-weight: 700; letter-spacing: .08em }
    .stars { font-size: .8em; letter-spacing: 1px }
    .receipt-meta-text { font-size: .85em }
    .thanks { letter-spacing: .2em; margin-top: 4px }`,
  // No `keys` are passed, unlike in the other classic designs, so the choice of header elements is
  // left to `headerElementsHtml`. The stars frame the title, close the item table and set off the
  // payment; `.stars` in the CSS sizes all four rows.
  render: (data, options, paper) => `
    <div class="head">${headerElementsHtml(data, options, { shopNameBaseEm: 1.5, phoneLabel: "Telp: " })}</div>
    ${stars()}${titleBlock(data)}${stars()}
    ${invoiceNumberLine(data, options)}
    ${metaInOneLine(data, options)}
    ${dashes()}${receiptItemsTable(data.lines, options)}${stars()}
    ${summaryBlock(data, options)}${totalBlock(data, options, 1.65)}
    ${paymentBlock(data, options)}${stars()}${fbrBlock(data)}
    ${thanksBlock(data)}${footerBlock(data, options, 0.85)}
    ${barcodeBlock(data, options, paper)}`,
};
