/*
 * Turns the orders it is handed into rows through `notifiedSaleRows` and shows them in a low
 * scrolling table, with their summed excess in the card's subtitle. The rows are kept until
 * `orders` is another array. Nothing here filters by day or payment, so the caller's choice of
 * orders decides what is reported.
 */
import { useMemo } from "react";
import { type NotifiedSaleRow, notifiedSaleRows } from "../../agri";
import type { TimedSale } from "../../core/providers/orders";
import { formatDateTime } from "../../core/text/format";
import { formatMoney, rupees } from "../../core/text/rupees";
import { Card, type Column, Table } from "../../kit";

/** What was sold above the government's notified price, who confirmed it, and how much more the customers paid. */
export function NotifiedRateReport({ orders }: { orders: readonly TimedSale[] }) {
  // An invoice that gives several rows would repeat its number as a key, so the row's position is
  // added, as in `INV-7|0` and `INV-7|1`.
  const rows = useMemo(
    () => notifiedSaleRows(orders).map((row, place) => ({ ...row, key: `${row.invoiceId}|${place}` })),
    [orders],
  );
  // Sums the same rows the table shows; without rows it is 0 and the table's note appears.
  const excess = rows.reduce((sum, row) => sum + row.excess, 0);
  return (
    <Card flush title="Sold above the notified rate" subtitle={`${formatMoney(excess)} above the rate in all`}>
      <div className="max-h-56 overflow-y-auto">
        <Table
          label="Sold above the notified rate"
          columns={COLUMNS}
          rows={rows}
          rowKey={({ key }) => key}
          note={rows.length === 0 && "Nothing was sold above the notified rate."}
        />
      </div>
    </Card>
  );
}

/**
 * Stands below the component that uses it, which works because it is read only when that component
 * renders, after the module has loaded.
 */
const COLUMNS: readonly Column<NotifiedSaleRow & { key: string }>[] = [
  { key: "invoice", title: "Invoice", cell: ({ invoiceId }) => invoiceId },
  { key: "time", title: "Time", cell: ({ time }) => formatDateTime(time) },
  { key: "by", title: "Confirmed by", cell: ({ by }) => by },
  { key: "customer", title: "Customer", cell: ({ customer }) => customer || "—" },
  { key: "item", title: "Item", cell: ({ name }) => name },
  { key: "price", title: "Price", right: true, width: "6rem", cell: ({ price }) => rupees(price) },
  { key: "notified", title: "Notified", right: true, width: "6rem", cell: ({ notified }) => rupees(notified) },
  { key: "quantity", title: "Qty", right: true, width: "4rem", cell: ({ quantity }) => quantity },
  { key: "excess", title: "Excess", right: true, width: "6rem", cell: ({ excess }) => rupees(excess) },
];
