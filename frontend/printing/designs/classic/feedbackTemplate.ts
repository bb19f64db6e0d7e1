/*
 * Builds a receipt with a large total and a closing question from the shared blocks, in the order
 * in which they print. Only the question depends on whether the receipt is a return.
 */
import { barcodeBlock, dashes, fbrBlock } from "../closing";
import { headerElementsHtml, invoiceNumberLine, logo } from "../header";
import { isReturn } from "../labels";
import { footerBlock, metaLineByLine, paymentBlock, summaryBlock, titleBlock, totalBlock } from "../pieces";
import { receiptItemsTable } from "../receiptItemsTable";
import type { ReceiptTemplate } from "../receiptTemplate";

export const feedbackTemplate: ReceiptTemplate = {
  id: "feedback",
  name: "Feedback",
  description: 'Big order total, and a closing "How did we do?" with your footer text underneath.',
  css: `
    .title, .shop { font-weight: 700 }
    .receipt-meta-text { font-size: .85em }
    .question { font-size: 1.35em; font-weight: 700; text-align: center; margin-top: 8px }`,
  // A return leaves the question out but still prints the footer. `fbrBlock` and `barcodeBlock`
  // give an empty string when they have nothing to print, so they need no condition here.
  render: (data, options, paper) => `
    ${logo(data, options)}${titleBlock(data)}
    ${headerElementsHtml(data, options, { keys: ["shopName", "address", "phone"], addressBaseEm: 0.85, phoneBaseEm: 0.85 })}
    ${invoiceNumberLine(data, options, 0.85)}
    ${metaLineByLine(data, options)}
    ${receiptItemsTable(data.lines, options)}${dashes()}
    ${summaryBlock(data, options)}${totalBlock(data, options, 1.5)}
    ${paymentBlock(data, options)}${fbrBlock(data)}
    ${isReturn(data) ? "" : '<div class="question">How did we do?</div>'}
    ${footerBlock(data, options, 0.9)}
    ${barcodeBlock(data, options, paper)}`,
};
