import { roundQty } from "../../../shared/money/quantities";
import type { TimedSale } from "../../core/providers/orders";
import { billAdjustment, type CsvRow, oldInvoiceNumber, serializeCSV } from "../../printing";

const amount = (rupees: number | undefined) => (rupees ?? 0).toFixed(2);
const DAY = new Intl.DateTimeFormat();
const CLOCK = new Intl.DateTimeFormat(undefined, { timeStyle: "medium" });

const COLUMNS: Readonly<Record<string, (order: TimedSale) => CsvRow[number]>> = {
  Invoice: ({ id }) => id,
  Date: ({ time }) => DAY.format(time),
  Time: ({ time }) => CLOCK.format(time),
  Items: ({ items }) => roundQty(items.reduce((sum, { quantity }) => sum + quantity, 0)),
  Subtotal: ({ subtotal }) => amount(subtotal),
  Discount: ({ discount }) => amount(discount),
  Tax: ({ tax }) => amount(tax),
  Adjustment: (order) => amount(billAdjustment(order)),
  Total: ({ total }) => amount(total),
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
    hasImported ||= orders.some((order) => oldInvoiceNumber(order) || billAdjustment(order) !== 0);
    for (const order of orders) rows.push(cells.map((cell) => cell(order)));
  }
  if (hasImported) return serializeCSV(rows);
  const isShown = names.map((name) => !IMPORTED.includes(name));
  return serializeCSV(rows.map((row) => row.filter((_, place) => isShown[place])));
}
