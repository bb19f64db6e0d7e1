/*
 * The row of buttons under a bill's details: edit, print and return. What is printed, and under
 * which label, depends on whether the bill was edited or has returns.
 */
import { RotateCcw } from "lucide-react";
import type { TimedSale } from "../../../core/providers/orders";
import { usePosShortcuts } from "../../../core/settings/usePosShortcuts";
import { Button, PopupButtons } from "../../../kit";
import { orSayUnprinted, printOrderReceipt, printOriginalOrderReceipt } from "../../../printing";
import { ReceiptPrintButton } from "../../workspace/ReceiptPrintButton";
import { EditBillButton } from "./EditBillButton";

interface Props {
  order: TimedSale;
  hasReturns: boolean;
  /**
   * Left out where nothing can be returned or the user may not do it; the button is then missing.
   */
  onReturn?(): void;
  onClose(): void;
}

export function InvoiceActions({ order, hasReturns, onReturn, onClose }: Props) {
  const { orderPrint, orderReturn } = usePosShortcuts();
  const isEdited = (order.billEdits?.length ?? 0) > 0;
  // An edit outranks a return: a bill with both reads "Print Current Bill", and the button for the
  // original bill is offered only for returns without edits.
  const printLabel = isEdited ? "Print Current Bill" : hasReturns ? "Print Updated Bill" : "Print Receipt";
  return (
    <PopupButtons>
      <EditBillButton orderId={order.id} onOpen={onClose} />
      {hasReturns && !isEdited && (
        <ReceiptPrintButton
          label="Print Original Bill"
          onPrint={(templateId) => orSayUnprinted(printOriginalOrderReceipt(order, templateId))}
        />
      )}
      <ReceiptPrintButton
        label={printLabel}
        shortcut={orderPrint}
        onPrint={(templateId) => orSayUnprinted(printOrderReceipt(order, templateId))}
      />
      {onReturn && (
        <Button variant="main" icon={RotateCcw} shortcut={orderReturn} onClick={onReturn}>
          Process Return
        </Button>
      )}
    </PopupButtons>
  );
}
