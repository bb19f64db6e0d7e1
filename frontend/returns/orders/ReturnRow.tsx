/*
 * Renders one return as a single button showing its number, kind, original bill, time, reason and
 * refund, and calls onOpen when pressed. ORDER_ROW, spread onto the button, ties it to the
 * keyboard handling of the list.
 */
import { ChevronRight } from "lucide-react";
import type { TimedReturn } from "../../core/providers/orders";
import { formatDateTime } from "../../core/text/format";
import { Badge } from "../../kit";
import { returnNumber, returnReasonText } from "../../printing";
import { ORDER_ROW } from "./ordersKeyboard";
import { rowAmount } from "./orderTexts";

export function ReturnRow({ record, onOpen }: { record: TimedReturn; onOpen(): void }) {
  const { id, type, originalOrderId, time, businessDate, reasonCategory, refundTotal } = record;
  // Any type other than "full" is shown as Partial. The reason comes from reasonCategory, not from
  // the free text in `reason`.
  return (
    <button type="button" className="order-row" onClick={onOpen} {...ORDER_ROW}>
      <span className="order-number">
        <span className="truncate">{returnNumber(id)}</span>
        <Badge tone={type === "full" ? "bad" : "warn"}>{type === "full" ? "Full" : "Partial"}</Badge>
      </span>
      <span className="order-time font-mono">{originalOrderId}</span>
      <span className="order-time max-md:hidden">{formatDateTime(time, businessDate)}</span>
      <span className="order-rest">{returnReasonText(reasonCategory)}</span>
      <span className="order-amount">{rowAmount(refundTotal)}</span>
      <ChevronRight size={16} className="flex-none text-muted" aria-hidden />
    </button>
  );
}
