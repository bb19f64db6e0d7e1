/*
 * Shows a saved return and offers three papers: the return receipt, the updated bill and the
 * original bill. Buttons and keys all go through print, which adds the receipt template and closes
 * the popup once something was printed or previewed. Keys are caught in the capture phase, ahead
 * of the focused Done button, so Enter prints the updated bill instead of closing. Without the
 * right to print, the print buttons are disabled and the keys pass through, so Enter then presses
 * Done.
 */
import { CircleCheck } from "lucide-react";
import type { KeyboardEvent } from "react";
import type { ExchangeCredit } from "../../../shared/events/exchange";
import { type TimedSale, useOrders } from "../../core/providers/orders";
import { getReceiptTemplateId } from "../../core/settings";
import { showToast } from "../../core/showToast";
import { formatMoney } from "../../core/text/rupees";
import { Button, FormPopup, useAction } from "../../kit";
import { type PrintOutcome, printOrderReceipt, printOriginalOrderReceipt, returnNumber } from "../../printing";
import { UnstockedNotes } from "../UnstockedNotes";
import { printSavedReturn } from "./printSavedReturn";
import { ReceiptPrintButton } from "./ReceiptPrintButton";
import { usePrintRights } from "./usePrintRights";
import { useScannedGoods } from "./useScannedGoods";

export const RETURN_SAVED_NAME = "Return saved";

interface Props {
  saved: ExchangeCredit;
  /** The bill as it was before the return. */
  order: TimedSale;
  /** What is scanned is sold by the screen under it. */
  isOverSale: boolean;
  onClose(): void;
}

/** After a return against a bill: what the customer gets on paper. */
export function ReturnSaved({ saved, order, isOverSale, onClose }: Props) {
  const { canPrintOrders: mayPrint } = usePrintRights();
  const { run } = useAction("Could not print.", showToast.error);
  // The return may not be among the loaded ones; the notes on unstocked goods are then given
  // undefined.
  const record = useOrders().returns.find(({ id }) => id === saved.returnId);

  // The next customer's scan must not print this one's bill.
  useScannedGoods(() => undefined, !isOverSale);

  const print = (receipt: (templateId: string) => Promise<PrintOutcome | undefined>) =>
    run(async () => {
      // The template is read at each print rather than at render, so a setting changed meanwhile
      // counts.
      const outcome = await receipt(getReceiptTemplateId());
      // On any other outcome, undefined included, the popup stays open and the papers can still be
      // printed.
      if (outcome === "printed" || outcome === "previewed") onClose();
    });
  const printReturn = () => print((templateId) => printSavedReturn(saved.returnId, templateId));
  const printUpdatedBill = () => print((templateId) => printOrderReceipt(order, templateId));

  const pressKey = (event: KeyboardEvent) => {
    const hasModifier = event.altKey || event.ctrlKey || event.metaKey;
    // A key that is not listed gives undefined and is left untouched below.
    const action = { Enter: printUpdatedBill, F9: printReturn }[event.key];
    // This holds whichever button has the focus: Enter on "Print Original Bill" prints the updated
    // bill too, as the key never reaches the button.
    if (!action || !mayPrint || hasModifier || event.nativeEvent.isComposing) return;
    event.preventDefault();
    event.stopPropagation();
    // Repeats are cancelled above but not acted on, so a held Enter prints once and does not press
    // Done.
    if (!event.repeat) void action();
  };

  return (
    <FormPopup
      icon={CircleCheck}
      title={RETURN_SAVED_NAME}
      size="sm"
      isPassed={isOverSale}
      closeLabel="Close return"
      onClose={onClose}
      onKeyDownCapture={pressKey}
    >
      <p className="text-muted">
        Invoice <strong className="text-ink">{saved.orderId}</strong>
        {" · Return "}
        <strong className="text-ink" title={saved.returnId}>
          {returnNumber(saved.returnId)}
        </strong>
      </p>
      <p className="text-lg">
        Return value: <strong>{formatMoney(saved.amount)}</strong>
      </p>
      <UnstockedNotes goods={record?.unstocked} />
      <ReceiptPrintButton prominent label="Print Return Receipt · F9" disabled={!mayPrint} onPrint={printReturn} />
      <div className="grid grid-cols-2 gap-2">
        <ReceiptPrintButton label="Print Updated Bill · Enter" disabled={!mayPrint} onPrint={printUpdatedBill} />
        <ReceiptPrintButton
          label="Print Original Bill"
          disabled={!mayPrint}
          onPrint={() => print((templateId) => printOriginalOrderReceipt(order, templateId))}
        />
      </div>
      <Button autoFocus onClick={onClose}>
        Done
      </Button>
    </FormPopup>
  );
}
