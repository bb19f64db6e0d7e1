import type { TimedSale } from "../../core/providers/orders";
import { billAdjustment, type CsvRow, oldInvoiceNumber, serializeCSV } from "../../printing";

const amount = (rupees: number | undefined) => (rupees ?? 0).toFixed(2);

/** The sales as they were billed. Two columns are for bills of the shop's former program alone. */
export function salesHistoryCsv(orders: readonly TimedSale[]): string {
  const hasImported = orders.some((order) => oldInvoiceNumber(order) || billAdjustment(order) !== 0);
  const imported = <Cell>(cell: Cell): Cell[] => (hasImported ? [cell] : []);
  const day = new Intl.DateTimeFormat();
  const clock = new Intl.DateTimeFormat(undefined, { timeStyle: "medium" });

  const rows = orders.map((order): CsvRow => {
    const { id, time, items, subtotal, discount, tax, total, paymentMethod, status } = order;
    return [
      id,
      day.format(time),
      clock.format(time),
      items.reduce((sum, { quantity }) => sum + quantity, 0),
      amount(subtotal),
      amount(discount),
      amount(tax),
      ...imported(amount(billAdjustment(order))),
      amount(total),
      paymentMethod || "Cash",
      status,
      ...imported(oldInvoiceNumber(order)),
    ];
  });
  return serializeCSV([
    [
      "Invoice",
      "Date",
      "Time",
      "Items",
      "Subtotal",
      "Discount",
      "Tax",
      ...imported("Adjustment"),
      "Total",
      "Payment",
      "Status",
      ...imported("Old Invoice No"),
    ],
    ...rows,
  ]);
}
