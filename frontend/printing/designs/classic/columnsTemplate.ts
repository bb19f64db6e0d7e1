/*
 * Builds the column receipt from the shared blocks, with the title and invoice number above the
 * shop's details and the barcode at the very end.
 */
import { barcodeBlock, dashes, fbrBlock, stars } from "../closing";
import { headerElementsHtml, invoiceNumberLine, logo } from "../header";
import { footerBlock, metaInOneLine, paymentBlock, summaryBlock, thanksBlock, titleBlock, totalBlock } from "../pieces";
import { receiptItemsTable } from "../receiptItemsTable";
import type { ReceiptTemplate } from "../receiptTemplate";

export const columnsTemplate: ReceiptTemplate = {
  id: "columns",
  name: "Itemized Columns",
  description: "Left-aligned header with Sr., Product, Price, Qty and Total columns.",
  css: `
    .title, .shop { font-weight: 700 }
    .receipt-meta-text { font-size: .85em }
    .total { border-top: 1px solid; margin-top: 2px; padding-top: 2px }
    .thanks { letter-spacing: .2em; margin-top: 4px }`,
  // The logo is fetched on its own because the title and number stand between it and the rest of
  // the header. `paper` goes to the barcode alone: a narrow roll tries 47.8 mm, a wider paper 63.6
  // and then 72.
  render: (data, options, paper) => `
    ${logo(data, options)}${titleBlock(data)}
    ${invoiceNumberLine(data, options)}
    ${headerElementsHtml(data, options, { keys: ["shopName", "address", "phone"], shopNameBaseEm: 1.25 })}
    ${metaInOneLine(data, options)}
    ${dashes()}${receiptItemsTable(data.lines, options)}${dashes()}
    ${summaryBlock(data, options)}${totalBlock(data, options, 1.2)}
    ${paymentBlock(data, options)}${stars()}${fbrBlock(data)}
    ${thanksBlock(data)}${footerBlock(data, options, 0.9)}
    ${barcodeBlock(data, options, paper)}`,
};
