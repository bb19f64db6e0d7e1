/*
 * Shows one return record in a popup: its number and kind in the title, the order it belongs to in
 * the note, then the goods, the refund, the reason and what was not put back in stock. Everything
 * is read from the record that the caller passes; nothing is loaded or changed here. The texts and
 * amounts come from helpers shared with the other order screens.
 */
import { RotateCcw } from "lucide-react";
import type { ReturnLine } from "../../../../shared/records/saleReturn";
import { isOrderCancellation } from "../../../../shared/sale/cancellations";
import { soldName } from "../../../../shared/sale/soldVariant";
import type { TimedReturn } from "../../../core/providers/orders";
import { formatDateTime } from "../../../core/text/format";
import { Badge, type Column, FormPopup, PopupButtons, Table } from "../../../kit";
import { returnNumber } from "../../../printing";
import { TotalRow } from "../../history/TotalRow";
import { UnstockedNotes } from "../../UnstockedNotes";
import { lineQuantity, refundLabel, rowAmount } from "../orderTexts";
import { ReturnReason } from "./ReturnReason";
import { ReturnReceiptButton } from "./ReturnReceiptButton";

interface Props {
  record: TimedReturn;
  onClose(): void;
}

/** One return or cancelled bill. */
export function ReturnDetailModal({ record, onClose }: Props) {
  const { id, originalOrderId, time, businessDate, returnedBy, items, refundTotal } = record;
  return (
    <FormPopup
      icon={RotateCcw}
      dismissOnOverlay
      label="Return details"
      title={
        <span className="flex items-center gap-2">
          <span className="font-mono">{returnNumber(id)}</span>
          <ReturnKind record={record} />
        </span>
      }
      note={
        <>
          {"Order: "}
          <span className="font-mono">{originalOrderId}</span>
          {` · ${formatDateTime(time, businessDate)} · By: ${returnedBy ?? ""}`}
        </>
      }
      onClose={onClose}
      footer={
        <PopupButtons>
          <ReturnReceiptButton record={record} />
        </PopupButtons>
      }
    >
      <div className="order-goods">
        <Table label="Returned items" columns={COLUMNS} rows={items} rowKey={({ cartId }) => cartId} />
      </div>
      <TotalRow label={refundLabel(record)} value={rowAmount(refundTotal)} look="text-lg font-heavy" />
      <ReturnReason record={record} />
      <UnstockedNotes goods={record.unstocked} />
    </FormPopup>
  );
}

/**
 * Picks the badge by the first case that fits. Cancellation is asked first, so a cancelled bill
 * reads "Cancelled" even if its type is "full"; any type other than "full" reads as partial.
 */
function ReturnKind({ record }: { record: TimedReturn }) {
  if (isOrderCancellation(record)) return <Badge tone="bad">Cancelled</Badge>;
  return record.type === "full" ? <Badge tone="bad">Full Return</Badge> : <Badge tone="warn">Partial Return</Badge>;
}

/**
 * Stands outside the component, so the table gets the same array on each render.
 */
const COLUMNS: readonly Column<ReturnLine>[] = [
  { key: "item", title: "Item", wrap: true, cell: soldName },
  {
    key: "quantity",
    title: "Qty",
    right: true,
    wrap: true,
    width: "6rem",
    // Shows what came back, not the quantity the line was sold with.
    cell: (line) => lineQuantity(line, line.returnQty),
  },
  {
    key: "refund",
    title: "Refund",
    right: true,
    wrap: true,
    width: "8rem",
    // The price is per unit: 3 pieces at 250 give 750. Each row is rounded to whole rupees by
    // itself, while the total below comes from the record, so the rows need not add up to it
    // exactly.
    cell: ({ price, returnQty }) => rowAmount(price * returnQty),
  },
];
