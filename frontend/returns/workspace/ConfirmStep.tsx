/*
 * Shows the last of three steps of a return: what goes to the customer's account, what is handed
 * over, and which goods come back. Everything it shows is taken from the `work` object, and both
 * typing a cash amount and confirming go back through it, so nothing is kept here. Closing the
 * popup and the Back button do the same: they return to the item selection. The keys of the two
 * footer buttons share one handler, which moves the focus between them.
 */
import { HandCoins } from "lucide-react";
import type { KeyboardEvent } from "react";
import { asksCashBack, cashBackEntry } from "../../../shared/returns/cashBack";
import type { TimedSale } from "../../core/providers/orders";
import { formatMoney } from "../../core/text/rupees";
import { Button, FormPopup } from "../../kit";
import { UnstockedPreview } from "../UnstockedNotes";
import { ReturnCashBack } from "./ReturnCashBack";
import { ReturnReviewDetails } from "./ReturnReviewDetails";
import type { ReturnWork } from "./useReturnWork";
import { useScannedGoods } from "./useScannedGoods";

/** What the customer gets back and how, before it is saved. */
export function ConfirmStep({ work, order }: { work: ReturnWork; order: TimedSale }) {
  // An account credit and a payout can stand side by side. With neither, the payout is still
  // shown, as zero, so the popup never lacks an amount.
  const { refund, paidOut, toAccount, cashBack } = work;
  const amount = formatMoney(refund.refundTotal);
  // Only the step changes here; the chosen quantities and the reason are left alone.
  const back = () => work.setStep("select");
  // A scan must not confirm the return.
  useScannedGoods(() => undefined);

  return (
    <FormPopup
      icon={HandCoins}
      title="Confirm return"
      note={`Invoice ${order.id} · Step 3 of 3`}
      closeLabel="Back to the return items"
      onClose={back}
      footer={
        <>
          <footer className="popup-buttons">
            <Button onClick={back} onKeyDown={chooseButton}>
              Back
            </Button>
            <Button
              variant="main"
              autoFocus
              disabled={!cashBackEntry(cashBack, paidOut).valid}
              onClick={work.confirm}
              onKeyDown={chooseButton}
            >
              {`Confirm return · ${amount}`}
            </Button>
          </footer>
          <p className="px-4 pb-3 text-right text-sm text-muted">Enter: confirm · ← → choose button</p>
        </>
      }
    >
      <div className="return-amount">
        {toAccount > 0 && <Amount label="Credit to customer account" amount={toAccount} />}
        {(paidOut > 0 || toAccount === 0) && <Amount label="Give back to customer" amount={paidOut} />}
        <span className="return-reason">{`Reason: ${work.reason}`}</span>
      </div>
      {paidOut > 0 && asksCashBack(order.paymentMethod) && (
        <ReturnCashBack
          refund={paidOut}
          paymentMethod={order.paymentMethod}
          value={cashBack}
          onChange={work.setCashBack}
          onEnter={work.confirm}
        />
      )}
      <ReturnReviewDetails order={order} quantities={work.chosen} refund={refund} />
      {work.markup > 0 && (
        <p className="text-muted">
          {`The installment markup of ${formatMoney(work.markup)} is taken off the account as well.`}
        </p>
      )}
      <UnstockedPreview bills={[{ order, quantities: work.chosen }]}>
        <p className="text-muted">Returned items go back into stock.</p>
      </UnstockedPreview>
      {work.shop.panel}
    </FormPopup>
  );
}

/**
 * Formats the figure itself, so callers pass the plain number.
 */
function Amount({ label, amount }: { label: string; amount: number }) {
  return (
    <span>
      <span className="block text-muted">{label}</span>
      <strong>{formatMoney(amount)}</strong>
    </span>
  );
}

/** Left and Right go round the enabled buttons; a key that is still held down from before presses none. */
function chooseButton(event: KeyboardEvent<HTMLButtonElement>): void {
  // While an input method is composing, its keys belong to the text and must not move the focus.
  if (event.nativeEvent.isComposing) return;
  if (event.key === "Enter" && event.repeat) event.preventDefault();
  if (event.key !== "ArrowLeft" && event.key !== "ArrowRight") return;
  event.preventDefault();
  // Disabled buttons are left out, so with an invalid cash amount Back is the only stop and the
  // arrows stay on it.
  const buttons = [...(event.currentTarget.parentElement?.querySelectorAll<HTMLElement>("button:enabled") ?? [])];
  const step = event.key === "ArrowRight" ? 1 : -1;
  // Left from the first of two buttons gives (0 - 1) % 2 = -1, which `at` reads as the last one;
  // Right from the last gives 2 % 2 = 0, the first.
  buttons.at((buttons.indexOf(event.currentTarget) + step) % buttons.length)?.focus();
}
