/*
 * Builds the shortest receipt from the shared blocks, with thin rules in place of dashes. The
 * grocery design reuses both its CSS and its `render`, so a change here shows there as well.
 */
import { barcodeBlock, fbrBlock } from "../closing";
import { headerElementsHtml, invoiceNumberLine } from "../header";
import { labels } from "../labels";
import { footerBlock, metaInOneLine, paymentBlock, summaryBlock, titleBlock, totalBlock } from "../pieces";
import { receiptItemsTable } from "../receiptItemsTable";
import type { ReceiptTemplate } from "../receiptTemplate";

/**
 * Needs the `.line` style below; without it the empty div would draw nothing.
 */
const RULE = '<div class="line"></div>';

export const compactTemplate: ReceiptTemplate = {
  id: "compact",
  name: "Compact",
  description: "The shortest layout: one line per item, tiny header. Best for 58mm paper.",
  css: `
    body { line-height: 1.2 }
    .head { font-size: .85em; text-align: center }
    .title, .shop { font-weight: 700 }
    .receipt-meta-text { font-size: .85em }
    .line { border-top: 1px solid; margin: 2px 0 }`,
  // The thanks go to `footerBlock` as an argument instead of standing in a block of their own. The
  // grocery design puts its caption straight before this output, so the header has to stay first.
  render: (data, options, paper) => `
    ${headerElementsHtml(data, options, { keys: ["logo", "shopName"], shopNameBaseEm: 1.2 })}
    <div class="head">${headerElementsHtml(data, options, { keys: ["address", "phone"] })}</div>
    ${titleBlock(data)}
    ${invoiceNumberLine(data, options, 0.85)}
    ${metaInOneLine(data, options)}
    ${RULE}${receiptItemsTable(data.lines, options)}${RULE}
    ${summaryBlock(data, options)}${totalBlock(data, options, 1.25)}
    ${paymentBlock(data, options)}${fbrBlock(data)}
    ${footerBlock(data, options, 0.85, labels(data).thanks)}
    ${barcodeBlock(data, options, paper)}`,
};
