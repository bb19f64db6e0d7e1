/*
 * Shows one purchase as a panel: buttons to edit or return it, a header with its number, status
 * and supplier, a table of its lines and the total. The purchase comes in through the props and no
 * state is kept here, so each action goes out through a callback. withTitles combines the lines
 * with the catalogue's products before they reach the table, while header and total are read from
 * the purchase as it is.
 */
import { Pencil, Undo2, X } from "lucide-react";
import { useMemo } from "react";
import { lineCost, unitCost } from "../../../shared/events/purchaseCost";
import { purchaseNumber } from "../../../shared/events/purchaseNumber";
import { grouped } from "../../../shared/money/grouped";
import type { Purchase, PurchaseLine } from "../../../shared/records/purchase";
import { useProducts } from "../../catalogue";
import { rupees } from "../../core/text/rupees";
import { Badge, Button, type Column, IconButton, LongText, Table } from "../../kit";
import { ConfirmActionButton } from "./ConfirmActionButton";
import { PurchasePrintButton } from "./PurchasePrintButton";
import { STATUS_TONES } from "./PurchaseTable";
import { withTitles } from "./withTitles";

interface Props {
  purchase: Purchase;
  onEdit(): void;
  /**
   * ConfirmActionButton awaits this promise before it closes its question, so it should settle
   * only when the return has ended. A rejection leaves the question open.
   */
  onReturn(): Promise<unknown>;
  onClose(): void;
}

const COLUMNS: Column<PurchaseLine>[] = [
  {
    key: "item",
    title: "Item",
    cell: ({ name, sku }) => (
      <div className="py-1.5">
        <strong className="font-semibold">
          <LongText>{name}</LongText>
        </strong>
        <div className="truncate text-sm text-muted">{sku}</div>
      </div>
    ),
  },
  { key: "qty", title: "Qty", width: "4.75rem", right: true, cell: ({ qty }) => grouped(qty) },
  {
    key: "cost",
    title: "Unit Cost",
    width: "7.5rem",
    right: true,
    // The whole line goes to unitCost here and to lineCost in the next column, so the subtotal
    // isn't multiplied from the unit cost as shown.
    cell: (line) => rupees(unitCost(line), 4),
  },
  { key: "subtotal", title: "Subtotal", width: "7.5rem", right: true, cell: (line) => rupees(lineCost(line)) },
];

/** One purchase beside the list, and what can be done with it. */
export function PurchaseDetails({ purchase, onEdit, onReturn, onClose }: Props) {
  // The status decides which buttons there are: none for a cancelled purchase, edit and return for
  // a received one, edit alone for any other. The total is the one in the record, not a sum of the
  // lines shown.
  const { invoice, supplier, supplierInvoice, date, paymentMode, status, totalCost } = purchase;
  const { products } = useProducts();
  // The lines are worked out again only when the purchase or the products are replaced. The table
  // keys them by their place, since two lines can be of the same goods.
  const { items } = useMemo(() => withTitles(purchase, products), [purchase, products]);
  return (
    <aside aria-label="Purchase details" className="purchase-details">
      {status !== "Cancelled" && (
        <div className="flex gap-2">
          <Button icon={Pencil} onClick={onEdit}>
            Edit purchase
          </Button>
          {status === "Received" && (
            <ConfirmActionButton
              icon={Undo2}
              label="Return purchase"
              title="Return purchase?"
              message="Return this entire purchase? Stock will decrease and the supplier ledger will be debited."
              onConfirm={onReturn}
            />
          )}
        </div>
      )}
      <section className="card purchase-sheet">
        <header className="tinted-row flex items-start gap-2 p-3">
          <div className="min-w-0 flex-1">
            <div className="flex items-center gap-2">
              <h2 className="text-lg font-strong">{`Purchase # ${purchaseNumber(invoice)}`}</h2>
              <Badge tone={STATUS_TONES[status]}>{status}</Badge>
            </div>
            <p className="text-muted">
              <bdi>{supplier}</bdi>
              {" · "}
              <span className="whitespace-nowrap">{date}</span>
            </p>
            <p className="text-muted">{`Payment: ${paymentMode}`}</p>
            {supplierInvoice && <p className="text-muted">{`Supplier Invoice: ${supplierInvoice}`}</p>}
          </div>
          <PurchasePrintButton purchase={purchase} />
          <IconButton icon={X} label="Close details" data-popup-close="" onClick={onClose} />
        </header>
        <div className="purchase-lines">
          <Table
            label="Items"
            columns={COLUMNS}
            rows={items.map((line, place) => ({ ...line, place }))}
            rowKey={(line) => (line as PurchaseLine & { place: number }).place}
          />
        </div>
        <p className="flex justify-between border-t border-line p-3 text-lg font-strong">
          <span>Total Cost</span>
          <span>{rupees(totalCost)}</span>
        </p>
      </section>
    </aside>
  );
}
