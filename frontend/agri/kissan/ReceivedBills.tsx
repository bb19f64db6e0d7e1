import { Landmark } from "lucide-react";
import { formatDate } from "../../core/text/format";
import { rupees } from "../../core/text/rupees";
import { Badge, type Column, DataTable, EmptyState, LongText } from "../../kit";
import { farmerOf } from "./farmer";
import type { ReceivedLine } from "./kissanStatus";

const LISTED = 200;

/** The bills that the bank has paid. */
export function ReceivedBills({ lines }: { lines: readonly ReceivedLine[] }) {
  return (
    <DataTable
      label="Received from the bank"
      columns={COLUMNS}
      rows={lines.slice(0, LISTED)}
      rowKey={({ sale }) => sale.id}
      empty={<EmptyState icon={Landmark} title="No Kissan Card money received yet." />}
    />
  );
}

const COLUMNS: readonly Column<ReceivedLine>[] = [
  { key: "bill", title: "Bill", width: "8rem", cell: ({ sale }) => sale.id },
  { key: "day", title: "Sale date", width: "7rem", cell: ({ day }) => formatDate(day) },
  { key: "farmer", title: "Farmer", cell: ({ sale }) => <LongText>{farmerOf(sale).name}</LongText> },
  {
    key: "received",
    title: "Received on",
    width: "8rem",
    cell: ({ settlement }) => <Badge tone="good">{formatDate(settlement.receivedOn)}</Badge>,
  },
  { key: "reference", title: "Bank ref", width: "10rem", cell: ({ settlement }) => settlement.reference ?? "—" },
  { key: "by", title: "By", width: "9rem", cell: ({ settlement }) => settlement.user },
  { key: "amount", title: "Amount", width: "8rem", right: true, cell: ({ amount }) => rupees(amount) },
];
