/*
 * Shows a saved sale's receipt with buttons to print it, send it, make a godown slip or close. It
 * keeps no state of the sale: the order is passed to each part, and closing is left to the caller
 * through onClose. The dialog is not modal, and a press beside it closes it too.
 */
import { useRef } from "react";
import { WhatsAppReceiptButton } from "../../customers";
import { Button, Dialog, DialogHeading, TellingDialogContent } from "../../kit";
import type { PrintableOrder } from "../../printing";
import { GodownSlipButton } from "../../stock";
import { ReceiptDialogBody } from "./ReceiptDialogBody";
import "./receipt.css";

export const INVOICE_NAME = "Sale invoice";

/** The receipt of a sale that was just saved. The screen closes it on Enter, wherever the cursor is. */
export function InvoiceDialog({ order, onClose }: { order: PrintableOrder; onClose(): void }) {
  const close = useRef<HTMLButtonElement>(null);
  return (
    <Dialog open modal={false} onOpenChange={onClose}>
      <TellingDialogContent
        onPressBeside={onClose}
        aria-label={INVOICE_NAME}
        aria-labelledby={undefined}
        aria-describedby={undefined}
        className="receipt-dialog"
        onOpenAutoFocus={(event) => {
          // The dialog's own choice of focus must be stopped first, or it could land on another
          // button, such as Print, which Enter would then press.
          event.preventDefault();
          close.current?.focus();
        }}
      >
        <DialogHeading title="Invoice" />
        <ReceiptDialogBody order={order} />
        <WhatsAppReceiptButton order={order} />
        <GodownSlipButton order={order} />
        <Button ref={close} shortcut="Enter" onClick={onClose}>
          Close
        </Button>
      </TellingDialogContent>
    </Dialog>
  );
}
