/*
 * Lists the bills it is handed in a table, with a link to the full list. The card fetches nothing
 * itself; the column definitions turn each sale into its cells.
 */
import { Link } from "react-router";
import type { RecentSale } from "../../../shared/bridge/figureMethods";
import { saleStatus } from "../../../shared/sale/saleStatus";
import { formatTime, howMany } from "../../core/text/format";
import { rupees } from "../../core/text/rupees";
import { Badge, Card, type Column, Table } from "../../kit";

/** The latest bills of today; nothing while they are not known yet. */
export function RecentSalesCard({ sales }: { sales?: readonly RecentSale[] }) {
  // An unknown list and an empty one both give no rows, but only the empty one gets the note, as
  // `undefined === 0` is false.
  return (
    <Card
      flush
      title="Recent Sales"
      actions={
        <Link to="/recent-sales" className="btn btn-quiet btn-sm">
          View all
        </Link>
      }
    >
      <Table
        label="Recent Sales"
        columns={COLUMNS}
        rows={sales ?? []}
        rowKey={({ id }) => id}
        note={sales?.length === 0 && "No sales recorded today."}
      />
    </Card>
  );
}

/**
 * May stand below the card, because it is read only when the card renders, after the module has
 * run.
 */
const COLUMNS: readonly Column<RecentSale>[] = [
  { key: "invoice", title: "Invoice", width: "12rem", cell: ({ id }) => <span className="font-mono">{id}</span> },
  {
    key: "customer",
    title: "Customer",
    // A bill without a customer's name shows how many items it has instead.
    cell: ({ customerName, itemCount }) => (
      <span title={customerName}>{customerName || howMany(itemCount, "item")}</span>
    ),
  },
  { key: "time", title: "Time", width: "7rem", cell: ({ time }) => formatTime(new Date(time)) },
  { key: "amount", title: "Amount", width: "9rem", right: true, cell: ({ total }) => rupees(total) },
  {
    key: "status",
    title: "Status",
    width: "10rem",
    cell: (sale) => <Badge tone={saleStatus(sale).tone}>{saleStatus(sale).label}</Badge>,
  },
];
