/*
 * Builds the items table of a receipt as one HTML string. Compact layouts are handed over to
 * customItemsTable; otherwise each line becomes a row of five cells, in which productCell stacks
 * code, name and discount note. Columns, headings and cells are separate strings matched by
 * position alone, so a column added to one needs its place in the others.
 */
import type { ReceiptLine } from "../receipt/receiptData";
import { customItemsTable } from "./customItemsTable";
import { sizeStyle } from "./elementStyles";
import { codeText, discountNote, itemName, qtyText } from "./itemCells";
import type { PrintedOptions } from "./receiptTemplate";
import { num, textHtml } from "./texts";

const COLUMNS = ["serial", "product", "price", "quantity", "line-total"]
  .map((name) => `<col class="${name}">`)
  .join("");
/**
 * Begins with a space, so that it can follow a tag name directly.
 */
const AMOUNT = ' class="amount"';
const HEADINGS = `<th>Sr.</th><th>Product</th><th${AMOUNT}>Price</th><th${AMOUNT}>Qty</th><th${AMOUNT}>Total</th>`;

/**
 * The items of a receipt: in five fixed columns, or as the shop has arranged them. The fixed columns can have a second
 * row of headings, in another language.
 */
export function receiptItemsTable(
  lines: readonly ReceiptLine[],
  options: PrintedOptions,
  secondHeadings: readonly string[] = [],
): string {
  if (options.compactItems) return customItemsTable(lines, options);
  const size = sizeStyle(options.itemTextSize);
  const rows = lines.map(
    (line, index) =>
      `<tr${size}><td>${index + 1}</td><td>${productCell(line, options)}</td><td${AMOUNT}>${num(line.price)}</td>` +
      `<td${AMOUNT}>${qtyText(line)}</td><td${AMOUNT}>${num(line.total)}</td></tr>`,
  );
  // Serial and product are text; from index 2 on the headings take the amount class like the cells
  // below them. Without second headings this is empty and its row is left out.
  const second = secondHeadings
    .map((heading, index) => `<th${index < 2 ? "" : AMOUNT}>${textHtml(heading)}</th>`)
    .join("");
  return (
    `<table class="receipt-items" aria-label="Product details (Rs.)"><colgroup>${COLUMNS}</colgroup>` +
    `<thead><tr>${HEADINGS}</tr>${second && `<tr>${second}</tr>`}</thead><tbody>${rows.join("")}</tbody></table>`
  );
}

function productCell(line: ReceiptLine, options: PrintedOptions): string {
  const code = codeText(line);
  const note = discountNote(line, options);
  return (
    (code && `<div class="receipt-item-code">${code}</div>`) +
    itemName(line) +
    (note && `<div class="receipt-item-note">${note}</div>`)
  );
}
