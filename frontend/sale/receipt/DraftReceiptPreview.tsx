import { type ReactNode, useState } from "react";
import type { CartLine } from "../../../shared/records/sale";
import { Button, Dialog, DialogContent, DialogHeading } from "../../kit";
import type { PrintableOrder } from "../../printing";
import { ReceiptDialogBody } from "./ReceiptDialogBody";
import "./receipt.css";

/** The sale as it would be billed now. Nothing of it is stored. */
interface DraftOrder {
  items: readonly CartLine[];
  subtotal: number;
  discount: number;
  tax: number;
  total: number;
  cashier: string;
  customerName?: string;
}

interface Props {
  order: DraftOrder;
  /** Gets the way to open the preview, while there is something to show. */
  children(open: (() => void) | undefined): ReactNode;
}

/** Shows what the receipt of the running sale would look like. */
export function DraftReceiptPreview({ order, children }: Props) {
  const [draft, setDraft] = useState<PrintableOrder | null>(null);
  const open = () =>
    setDraft({
      ...structuredClone(order),
      id: "DRAFT",
      draft: true,
      time: new Date(),
      paymentMethod: "Not paid — draft only",
      status: "completed",
    });
  const close = () => setDraft(null);
  return (
    <>
      {children(order.items.length > 0 ? open : undefined)}
      {draft && (
        <Dialog open onOpenChange={close}>
          <DialogContent aria-label="Draft receipt preview" aria-labelledby={undefined} className="receipt-dialog">
            <DialogHeading
              title="Draft Receipt"
              description="Sale not completed. Stock and payments have not been recorded."
            />
            <ReceiptDialogBody order={draft} />
            <Button variant="main" onClick={close}>
              Back to Cart
            </Button>
          </DialogContent>
        </Dialog>
      )}
    </>
  );
}
