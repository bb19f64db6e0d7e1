/*
 * Turns sales into the text of a CSV file, one row for each bill and a heading above. Pieces are
 * read one after another and each bill becomes a row of cells at once. Whether the two columns for
 * imported bills are needed is known only after the last piece, so rows are built in full and cut
 * at the end.
 */
import { decimalMoney } from "../../../shared/money/money";
import { roundQty } from "../../../shared/money/quantities";
import type { TimedSale } from "../../core/providers/orders";
import { sheetDate, sheetTime } from "../../core/text/format";
import { billAdjustment, type CsvRow, oldInvoiceNumber, serializeCSV } from "../../printing";

/**
 * The keys are the headings and their order is that of the columns. A renamed heading that
 * IMPORTED lists must be renamed there too, or it would no longer be left out.
 */
const COLUMNS: Readonly<Record<string, (order: TimedSale) => CsvRow[number]>> = {
  Invoice: ({ id }) => id,
  Date: ({ time }) => sheetDate(time),
  Time: ({ time }) => sheetTime(time),
  Items: ({ items }) => roundQty(items.reduce((sum, { quantity }) => sum + quantity, 0)),
  Subtotal: ({ subtotal }) => decimalMoney(subtotal),
  Discount: ({ discount }) => decimalMoney(discount),
  Tax: ({ tax }) => decimalMoney(tax),
  Adjustment: (order) => decimalMoney(billAdjustment(order)),
  Total: ({ total }) => decimalMoney(total),
  Payment: ({ paymentMethod }) => paymentMethod || "Cash",
  Status: ({ status }) => status,
  "Old Invoice No": oldInvoiceNumber,
};
/** These are for bills of the shop's former program alone. */
const IMPORTED = ["Adjustment", "Old Invoice No"];

/** The sales as they were billed. They come in pieces, of which only the rows are kept. */
export async function salesHistoryCsv(
  pieces: AsyncIterable<readonly TimedSale[]> | Iterable<readonly TimedSale[]>,
): Promise<string> {
  const names = Object.keys(COLUMNS);
  const cells = Object.values(COLUMNS);
  const rows: CsvRow[] = [names];
  let hasImported = false;
  for await (const orders of pieces) {
    // One imported bill is enough, and after it the later pieces are not searched.
    hasImported ||= orders.some((order) => oldInvoiceNumber(order) || billAdjustment(order) !== 0);
    for (const order of orders) rows.push(cells.map((cell) => cell(order)));
  }
  if (hasImported) return serializeCSV(rows);
  // The heading is the first of the rows, so the same cut keeps it in line with the cells.
  const isShown = names.map((name) => !IMPORTED.includes(name));
  return serializeCSV(rows.map((row) => row.filter((_, place) => isShown[place])));
}
