/*
 * Lays purchases out as table rows with buttons to print, view and delete. It keeps no state: the
 * rows, the viewed id and the handlers come in as props, and a click only hands the purchase back
 * to the caller. While one purchase is viewed beside the list, the same table is drawn with fewer
 * and narrower columns.
 */
import { Eye, Trash2 } from "lucide-react";
import type { ReactNode } from "react";
import { purchaseNumber } from "../../../shared/events/purchaseNumber";
import type { Purchase } from "../../../shared/records/purchase";
import { howMany } from "../../core/text/format";
import { rupees } from "../../core/text/rupees";
import { Badge, type Column, DataTable, IconButton, LongText, TwoLines } from "../../kit";
import { PurchasePrintButton } from "./PurchasePrintButton";

interface Props {
  rows: readonly Purchase[];
  /** Said while there are none. */
  empty: ReactNode;
  /** The purchase that stands beside the list, which then leaves out what is seen there. */
  viewed?: string;
  onView(purchase: Purchase): void;
  onDelete(purchase: Purchase): void;
}

/**
 * Has a tone for each status the badge may be given. `as const` keeps the tones as literal types
 * instead of plain strings.
 */
export const STATUS_TONES = { Received: "good", Pending: "warn", Cancelled: "bad" } as const;

export function PurchaseTable({ rows, empty, viewed, onView, onDelete }: Props) {
  const isNarrow = viewed !== undefined;
  // Eight columns when wide, five when narrow. A column written as `!isNarrow && {...}` leaves
  // `false` in the array when narrow, and the filter at the end takes those out before the table
  // sees them.
  const columns: (Column<Purchase> | false)[] = [
    {
      key: "number",
      title: "Purchase #",
      width: isNarrow ? "5.5rem" : "12rem",
      gives: !isNarrow,
      // The label is only built with a number behind it: an empty supplier invoice, or a narrow
      // table, gives a falsy value instead of a text.
      cell: ({ invoice, supplierInvoice }) => (
        <TwoLines
          main={purchaseNumber(invoice)}
          sub={!isNarrow && supplierInvoice && `Supplier Invoice: ${supplierInvoice}`}
        />
      ),
    },
    {
      key: "supplier",
      title: "Supplier",
      // The narrow table has no date column, so the date moves under the supplier here. The name
      // is cut off to fit, and the title keeps it readable in full.
      cell: ({ supplier, date }) =>
        isNarrow ? (
          <div title={supplier} className="truncate">
            <TwoLines main={supplier} sub={date} />
          </div>
        ) : (
          <LongText>{supplier}</LongText>
        ),
    },
    !isNarrow && { key: "date", title: "Date", width: "6.5rem", cell: ({ date }) => date },
    !isNarrow && {
      key: "items",
      title: "Items",
      width: "5rem",
      spare: true,
      cell: ({ items }) => howMany(items.length, "item"),
    },
    { key: "total", title: "Total Cost", width: "8.5rem", right: true, cell: ({ totalCost }) => rupees(totalCost) },
    !isNarrow && { key: "payment", title: "Payment", width: "5.5rem", cell: ({ paymentMode }) => paymentMode },
    {
      key: "status",
      title: "Status",
      width: "6rem",
      spare: isNarrow,
      cell: ({ status }) => <Badge tone={STATUS_TONES[status]}>{status}</Badge>,
    },
    {
      key: "actions",
      title: "Actions",
      width: "7rem",
      right: true,
      // The eye is a toggle: it reports itself as pressed on the viewed row, and the caller
      // decides whether another click closes the details.
      cell: (purchase) => (
        <div className="flex justify-end gap-1">
          <PurchasePrintButton purchase={purchase} isSmall />
          <IconButton
            icon={Eye}
            title="View details"
            label={`View details of purchase ${purchaseNumber(purchase.invoice)}`}
            aria-pressed={purchase.id === viewed}
            onClick={() => onView(purchase)}
          />
          <IconButton
            icon={Trash2}
            title="Delete"
            label={`Delete purchase ${purchaseNumber(purchase.invoice)}`}
            onClick={() => onDelete(purchase)}
          />
        </div>
      ),
    },
  ];
  return (
    <DataTable
      label="Purchases"
      columns={columns.filter((column) => column !== false)}
      rows={rows}
      rowKey={({ id }) => id}
      chosen={viewed}
      onOpen={onView}
      empty={empty}
    />
  );
}
