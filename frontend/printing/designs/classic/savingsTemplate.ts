/*
 * Builds a receipt whose totals are joined to their labels by dots, with a savings line and room
 * for a signature on a sale. Where the other classic designs call the shared summary and total
 * blocks, this one makes its own rows: `render` calls `leaders`, which turns each summary row and
 * then the total into markup through `leader`.
 */
import type { ReceiptData } from "../../receipt/receiptData";
import { barcodeBlock, dashes, fbrBlock } from "../closing";
import { sizeStyle } from "../elementStyles";
import { headerElementsHtml, invoiceNumberLine, logo } from "../header";
import { isReturn, labels } from "../labels";
import { footerBlock, metaInOneLine, paymentBlock, titleBlock } from "../pieces";
import { receiptItemsTable } from "../receiptItemsTable";
import type { PrintedOptions, ReceiptTemplate } from "../receiptTemplate";
import { summaryRows } from "../rows";
import { money } from "../texts";

export const savingsTemplate: ReceiptTemplate = {
  id: "savings",
  name: "Savings & Signature",
  description: 'Product columns, dotted totals, a "YOU SAVED" line and a customer signature line.',
  css: `
    .head { font-size: .9em; text-align: center }
    .title, .shop, .strong { font-weight: 700 }
    .receipt-meta-text { font-size: .85em }
    .leader { display: flex; align-items: flex-end; gap: 4px }
    .leader > .dots { flex: 1; min-width: 10px; border-bottom: 1px dotted; margin-bottom: .3em }
    .leader > .amount { white-space: nowrap }
    .saved { font-size: 1.25em; font-weight: 700; text-align: center; margin: 4px 0 }
    .signature { font-size: .85em; letter-spacing: .05em; text-align: center; text-transform: uppercase; margin-top: 8px }
    .signing { border-bottom: 1px solid; height: 22px; margin: 0 6px 6px }`,
  // The savings line needs a sale and an amount above zero: `saved` of 150 prints it, while 0 or a
  // return leaves it out. The signature depends on the return alone.
  render: (data, options, paper) => `
    ${logo(data, options)}${titleBlock(data)}
    <div class="head">${headerElementsHtml(data, options, { keys: ["shopName", "address", "phone"] })}</div>
    ${invoiceNumberLine(data, options)}
    ${metaInOneLine(data, options)}
    ${dashes()}${receiptItemsTable(data.lines, options)}${dashes()}
    ${leaders(data, options)}
    ${paymentBlock(data, options)}
    ${!isReturn(data) && data.saved > 0 ? `<div class="saved">YOU SAVED ${money(data.saved)}</div>` : ""}
    ${fbrBlock(data)}
    ${isReturn(data) ? "" : '<div class="signature">Customer\'s signature required</div><div class="signing"></div>'}
    ${footerBlock(data, options, 1, labels(data).thanks)}
    ${barcodeBlock(data, options, paper)}`,
};

/**
 * Takes its rows from `summaryRows`, so the options still reach them, and sets the text sizes
 * itself: the item size for the rows, the total's own size with a base of 1.1 for the last one.
 */
function leaders(data: ReceiptData, options: PrintedOptions): string {
  const rows = summaryRows(data, options).map((row) =>
    leader(row.label, row.value, "", sizeStyle(options.itemTextSize)),
  );
  const total = leader(labels(data).total, money(data.total), " strong", sizeStyle(options.totalTextSize, 1.1));
  return rows.join("") + total;
}

/** A label and its amount with dots between them. `extra` adds a class. */
function leader(label: string, value: string, extra: string, sizeAttr: string): string {
  // `extra` must start with a space: " strong" gives the class "leader strong", and an empty text
  // plain "leader". `sizeAttr` follows the closing quote directly, so it has to bring its own
  // space too.
  return `<div class="leader${extra}"${sizeAttr}><span>${label}</span><span class="dots"></span><span class="amount">${value}</span></div>`;
}
