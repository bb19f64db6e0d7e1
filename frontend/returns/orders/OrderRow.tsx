/*
 * Draws one bill as a row of the orders list, the whole of which is a button that opens it. Items
 * and amount are worked out from the order together with what came back of it, so a bill of 945
 * with 189 refunded stands at 756. The row keeps no state of its own.
 */
import { ChevronRight, Pencil } from "lucide-react";
import { netTotal } from "../../../shared/returns/netSale";
import type { GivenBack } from "../../../shared/returns/returnsOfBills";
import type { TimedSale } from "../../core/providers/orders";
import { formatDateTime } from "../../core/text/format";
import { oldInvoiceNumber } from "../../printing";
import { OrderStatus } from "./OrderStatus";
import { ORDER_ROW } from "./ordersKeyboard";
import { editsText, itemsText, rowAmount } from "./orderTexts";

interface Props {
  order: TimedSale;
  /**
   * Must belong to this very order, as both the items text and the net amount are taken from it.
   */
  givenBack: GivenBack;
  onOpen(): void;
}

export function OrderRow({ order, givenBack, onOpen }: Props) {
  // Bills that were never edited may lack `billEdits`; the empty list lets the badge test its
  // length without a check.
  const { id, time, businessDate, status, billEdits = [] } = order;
  const oldNumber = oldInvoiceNumber(order);
  return (
    <button type="button" className="order-row" onClick={onOpen} {...ORDER_ROW}>
      <span className="order-number">
        <span className="truncate">{id}</span>
        {billEdits.length > 0 && (
          <span className="badge badge-accent" title={editsText(billEdits.length)}>
            <Pencil size={11} aria-hidden />
            Edited
          </span>
        )}
      </span>
      <span className="order-rest">{oldNumber && `Old no. ${oldNumber}`}</span>
      <span className="order-time">{formatDateTime(time, businessDate)}</span>
      <span className="order-items">{itemsText(order, givenBack)}</span>
      <span className="order-state">
        <OrderStatus status={status} />
      </span>
      <span className="order-amount">{rowAmount(netTotal(order, givenBack))}</span>
      <ChevronRight size={16} className="flex-none text-muted" aria-hidden />
    </button>
  );
}
