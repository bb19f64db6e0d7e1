/*
 * Builds a plain cash receipt from the shared blocks, with the title above the shop's details and
 * the barcode last.
 */
import { barcodeBlock, dashes, fbrBlock } from "../closing";
import { headerElementsHtml, invoiceNumberLine, logo } from "../header";
import { isReturn } from "../labels";
import { footerBlock, metaLineByLine, paymentBlock, summaryBlock, titleBlock, totalBlock } from "../pieces";
import { receiptItemsTable } from "../receiptItemsTable";
import type { ReceiptTemplate } from "../receiptTemplate";

export const simpleTemplate: ReceiptTemplate = {
  id: "simple",
  name: "Simple Cash Receipt",
  description: "Small heading, shop details on the left, description and price only. Clean and short.",
  css: `
    .title, .shop { font-weight: 700 }
    .total { border-top: 1px solid; margin-top: 2px; padding-top: 2px }
    .closing { margin-top: 6px }`,
  // The thanks are fixed words handed to `footerBlock`, and a return passes an empty text in their
  // place. The dashes belong to the layout and not to the table, so they print on both sides of it
  // whatever columns the options choose.
  render: (data, options, paper) => `
    ${logo(data, options)}${titleBlock(data)}
    ${headerElementsHtml(data, options, { keys: ["shopName", "address", "phone"], shopNameBaseEm: 1.1 })}
    ${invoiceNumberLine(data, options)}
    ${metaLineByLine(data, options)}
    ${dashes()}${receiptItemsTable(data.lines, options)}${dashes()}
    ${summaryBlock(data, options)}${totalBlock(data, options, 1.15)}
    ${paymentBlock(data, options)}${fbrBlock(data)}
    ${footerBlock(data, options, 1.05, isReturn(data) ? "" : "Thank you for shopping!")}
    ${barcodeBlock(data, options, paper)}`,
};
