/*
 * Builds the item table of a receipt from the fields that the shop arranged itself.
 * customItemsTable splits the fields into columns and parts attached to them, turns each line into
 * a row of cells, and wraps the rows with column widths and headings. Where the discount is shown
 * decides two things together: what the price says and whether the product cell carries a note.
 * The cell contents come from value, so a field reads the same as a column or as an attached part.
 */
import { escapeHtml } from "../../../shared/escapeHtml";
import type { ItemColumn } from "../../../shared/records/receipt";
import { itemColumns } from "../receipt/itemColumns";
import type { ReceiptLine } from "../receipt/receiptData";
import { sizeStyle } from "./elementStyles";
import { beforeDiscount, discountNote, value } from "./itemCells";
import type { PrintedOptions } from "./receiptTemplate";
import { textHtml } from "./texts";

/** A column with the fields that stand in its cells beside its own value. */
interface Column {
  field: ItemColumn;
  /**
   * In the order of the settings; each part's own placement says whether it stands above, inline
   * or below.
   */
  attached: ItemColumn[];
}

/** The items in the shop's own arrangement of their fields. */
export function customItemsTable(lines: readonly ReceiptLine[], options: PrintedOptions): string {
  const fields = itemColumns(options).map(withProductsLeft);
  const columns = columnsOf(fields);
  // Attached fields take no width of their own, so the shares of the columns alone come to 100%:
  // widths of 30 and 10 give 75.00% and 25.00%.
  const weight = columns.reduce((sum, { field }) => sum + field.width, 0);
  const hidesDiscount = fields.some(({ key, placement }) => key === "discount" && placement === "hidden");

  // The order is fixed: parts above, the column's own value, inline parts, parts below, and the
  // discount note last. An empty part adds nothing to the cell.
  const cell = (line: ReceiptLine, index: number, { field, attached }: Column) => {
    const parts = (placement: ItemColumn["placement"]) =>
      attached
        .filter((part) => part.placement === placement)
        .map((part) => {
          const attributes = `class="receipt-item-${placement}" data-item-field="${part.key}"${style(part)}`;
          return `<span ${attributes}>${value(line, part.key, index, options)}</span>`;
        })
        .join("");
    const note = field.key === "product" && hidesDiscount ? discountNote(line, options) : "";
    const content = [
      parts("above"),
      value(line, field.key, index, options),
      parts("inline"),
      parts("below"),
      note && `<span class="receipt-item-below receipt-item-note">${note}</span>`,
    ];
    const label = escapeHtml(field.label);
    return `<td data-item-field="${field.key}" data-item-label="${label}"${style(field)}>${content.join("")}</td>`;
  };

  const cols = columns.map(({ field }) => `<col style="width:${((field.width / weight) * 100).toFixed(2)}%">`);
  const headings = columns.map(
    ({ field }) => `<th data-item-field="${field.key}"${style(field)}>${textHtml(field.label)}</th>`,
  );
  const size = sizeStyle(options.itemTextSize);
  // With a discount of 10 a unit and 2 units at 90, the price becomes 100 and the discount 20,
  // which leaves the total of 180. When the discount is hidden, the price has to stay at 90, or
  // the row would no longer add up.
  const priced = hidesDiscount ? lines : lines.map((line) => beforeDiscount(line, options));
  const rows = priced.map(
    (line, index) => `<tr${size}>${columns.map((column) => cell(line, index, column)).join("")}</tr>`,
  );
  return `<table class="receipt-items receipt-items-custom" aria-label="Product details (Rs.)"><colgroup>${cols.join("")}</colgroup>
<thead><tr>${headings.join("")}</tr></thead><tbody>${rows.join("")}</tbody></table>`;
}

const withProductsLeft = (field: ItemColumn): ItemColumn =>
  field.key === "product" || field.key === "barcode" ? { ...field, align: "left" } : field;

/**
 * Hidden fields drop out here. A barcode anchored to a quantity that is hidden moves to the
 * product instead of getting lost.
 */
function columnsOf(fields: readonly ItemColumn[]): Column[] {
  const columns = fields.filter(({ placement }) => placement === "column");
  const attached = fields.filter(({ placement }) => placement !== "column" && placement !== "hidden");
  // What goes with a field that is no column itself goes with the product, which always is one.
  const homeOf = ({ anchor }: ItemColumn) => (columns.some(({ key }) => key === anchor) ? anchor : "product");
  return columns.map((field) => ({ field, attached: attached.filter((part) => homeOf(part) === field.key) }));
}

function style({ align, fontSize, bold }: ItemColumn): string {
  // Without a font size the rule is left out and the cell inherits its size. The factor counts as
  // 1 where the page doesn't set it.
  const size = fontSize && `font-size:calc(${fontSize}px * var(--figure-size, 1))`;
  const rules = [`text-align:${align}`, size, bold && "font-weight:700"];
  return ` style="${rules.filter(Boolean).join(";")}"`;
}
