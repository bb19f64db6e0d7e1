/*
 * Describes the columns of the sales table: how each one is headed, how wide it is and what it
 * draws for a sale. Items and Total ask `givenBackOf` what came back of the bill and show what is
 * left, while Subtotal and Tax stay as billed. The last column holds the buttons, which hand the
 * sale back to the screen through `onView` and `onPrint`.
 */
import { Eye, Printer, RotateCcw } from "lucide-react";
import { netItems, netTotal } from "../../../shared/returns/netSale";
import type { GivenBack } from "../../../shared/returns/returnsOfBills";
import { paymentLabel } from "../../../shared/sale/paymentLabel";
import { saleStatus } from "../../../shared/sale/saleStatus";
import type { TimedSale } from "../../core/providers/orders";
import { formatDate, formatDateTime } from "../../core/text/format";
import { formatMoney } from "../../core/text/rupees";
import { Badge, type Column, IconButton, TwoLines } from "../../kit";

interface Actions {
  /**
   * Called twice for a row, by Items and by Total, so it should be a cheap lookup. A bill without
   * returns still needs an answer, as NetTotal reads its `quantities` at once.
   */
  givenBackOf(order: TimedSale): GivenBack;
  onView(order: TimedSale): void;
  onPrint(order: TimedSale): void;
  /** Missing for a role that takes no returns. */
  onReturn: (() => void) | undefined;
}

export function salesColumns({ givenBackOf, onView, onPrint, onReturn }: Actions): Column<TimedSale>[] {
  return [
    {
      key: "invoice",
      title: "Invoice",
      cell: ({ id }) => (
        <span title={id} className="font-semibold">
          {id}
        </span>
      ),
    },
    {
      key: "time",
      title: "Date & Time",
      width: "7rem",
      // The two lines can belong to different days: a sale made at 01:00 on 6 March, before 5
      // March was closed, shows 5 March above its own clock time. The split relies on
      // formatDateTime putting a comma and a space between date and time.
      cell: ({ time, businessDate }) => (
        <TwoLines main={formatDate(businessDate || time)} sub={formatDateTime(time).split(", ")[1]} />
      ),
    },
    {
      key: "items",
      title: "Items",
      right: true,
      width: "3.75rem",
      cell: (order) => netItems(order, givenBackOf(order)),
    },
    {
      key: "subtotal",
      title: "Subtotal",
      right: true,
      width: "7.5rem",
      spare: true,
      cell: ({ subtotal }) => formatMoney(subtotal),
    },
    { key: "tax", title: "Tax", right: true, width: "6.5rem", spare: true, cell: ({ tax }) => formatMoney(tax) },
    {
      key: "total",
      title: "Total",
      right: true,
      width: "13.5rem",
      gives: true,
      cell: (order) => <NetTotal order={order} givenBack={givenBackOf(order)} />,
    },
    { key: "payment", title: "Payment", width: "6.5rem", cell: ({ paymentMethod }) => paymentLabel(paymentMethod) },
    {
      key: "status",
      title: "Status",
      width: "8.5rem",
      cell: (sale) => <Badge tone={saleStatus(sale).tone}>{saleStatus(sale).label}</Badge>,
    },
    {
      key: "actions",
      title: "Actions",
      hideTitle: true,
      right: true,
      width: "6.75rem",
      // Return is offered for a completed bill alone, so one that is partly returned has no such
      // button here. `onReturn` is not told which bill was meant, unlike the other two.
      cell: (order) => (
        <>
          <IconButton icon={Eye} title="View" label={`View ${order.id}`} onClick={() => onView(order)} />
          <IconButton icon={Printer} title="Print" label={`Print ${order.id}`} onClick={() => onPrint(order)} />
          {onReturn && order.status === "completed" && (
            <IconButton icon={RotateCcw} title="Return" label={`Return ${order.id}`} onClick={onReturn} />
          )}
        </>
      ),
    },
  ];
}

/**
 * The second line hangs on the returned quantities and not on the refund, so goods that came back
 * for no money are still mentioned. For a bill of 945 with 189 refunded, 756 stands above the two
 * sums it comes from.
 */
function NetTotal({ order, givenBack }: { order: TimedSale; givenBack: GivenBack }) {
  const { refunded, quantities } = givenBack;
  return (
    <>
      <div className="font-strong">{formatMoney(netTotal(order, givenBack))}</div>
      {quantities.size > 0 && (
        <div className="text-xs whitespace-normal text-muted">
          {`Sale ${formatMoney(order.total)}, returned ${formatMoney(refunded)}`}
        </div>
      )}
    </>
  );
}
