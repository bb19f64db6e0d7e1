/*
 * Draws the window in which goods come back without a bill, and ties its parts to one shared
 * state. The `work` object from `useReceiptlessReturn` holds the lines, the reason, the note and
 * the open question; the scan field, the table and the summary read it and change it through its
 * methods. Codes arrive from the scan listener here or from the scan field, and both end in
 * `work.enter`. Saving takes two steps: asking for a refund or an exchange sets `work.asking`,
 * which brings up the confirmation card, and its confirm button calls `work.save`.
 */
import { PackageOpen, RotateCcw } from "lucide-react";
import { type KeyboardEvent, useEffect, useRef } from "react";
import { formatQty } from "../../../../shared/money/quantities";
import { itemTitle } from "../../../catalogue";
import { getPosShortcuts, getTaxEnabled } from "../../../core/settings";
import { useStored } from "../../../core/store/useStored";
import { formatMoney } from "../../../core/text/rupees";
import { Button, ConfirmationCard, FormPopup, TextField } from "../../../kit";
import { PosShortcutBadge } from "../PosShortcutBadge";
import { ReturnReasonSelect } from "../ReturnReasonSelect";
import { cycleReturnTab, focusControl, RETURN_SCOPE, returnStop } from "../returnFocus";
import { ReturnKeyHints } from "../SelectStep";
import { useScannedGoods } from "../useScannedGoods";
import { ReceiptlessScan } from "./ReceiptlessScan";
import { ReceiptlessTable } from "./ReceiptlessTable";
import { type ReceiptlessInputs, type ReceiptlessWork, useReceiptlessReturn } from "./useReceiptlessReturn";

interface Props extends ReceiptlessInputs {
  /** Back to the search for a bill. */
  onBack(): void;
}

/** Takes goods back from a customer who has no bill, at their price of today. */
export function NoReceiptReturn({ onBack, ...inputs }: Props) {
  // `onBack` was taken out of the props before this, so the hook gets just its own inputs.
  // `onDone` is among them, and closing the window calls it too.
  const work = useReceiptlessReturn(inputs);
  // Changes the words of the hint and nothing else here: the amounts come from `work` as they are.
  const hasTax = useStored(getTaxEnabled);
  // The first quantity and the reason are looked up below this element at the moment of the jump,
  // as they are drawn by other components. The class `return-quantity` and the stop `reason` are
  // therefore part of the behaviour: rename one of them and its jump finds nothing.
  const panes = useRef<HTMLDivElement>(null);
  // Made here and handed to the scan field, so that the window and the table can bring the focus
  // back to it.
  const scanField = useRef<HTMLInputElement>(null);
  const focusScan = () => focusControl(scanField.current);

  // The empty list of dependencies matters: with a new run after a render, the focus would be
  // pulled out of a quantity or the note while somebody types there.
  useEffect(() => focusControl(scanField.current), []);
  // A scan while the question is open is dropped, so that it adds nothing to the goods that are
  // just being confirmed.
  useScannedGoods((code) => {
    if (!work.asking) work.enter(code);
  });

  // Bound to the capture phase, so it hears a key before the scan field and the quantities do. A
  // shortcut is stopped here and doesn't reach them as well.
  const pressKey = (event: KeyboardEvent) => {
    // Keys of an unfinished composition belong to the text being written. While the question is
    // open, its card has the keys, and the review key can't ask a second time.
    if (event.nativeEvent.isComposing || work.asking) return;
    // Read at each key press instead of once per render, so the keys compared are the ones set at
    // that moment.
    const { returnReview, returnScan } = getPosShortcuts();
    if (event.key === returnReview || event.key === returnScan) {
      event.preventDefault();
      event.stopPropagation();
      // Comes after the key was stopped: a shortcut that is held down is still swallowed, but acts
      // once.
      if (event.repeat) return;
      if (event.key === returnReview) work.askRefund();
      else focusScan();
    } else {
      cycleReturnTab(event);
    }
  };

  // The question is mounted just while `work.asking` is set, so the card starts afresh each time.
  // It lies beside the panes in the same popup, which is why `pressKey` has to step back by
  // itself.
  return (
    <FormPopup
      size="window"
      icon={RotateCcw}
      title="Return Order"
      label="Return without receipt"
      note="No bill: scan each item the customer brought back."
      closeLabel="Close return"
      onClose={inputs.onDone}
      {...RETURN_SCOPE}
      onKeyDownCapture={pressKey}
    >
      <div ref={panes} className="return-panes">
        <div className="return-goods">
          <div className="card return-strip">
            <p className="mr-auto">
              <strong className="block font-strong">Return without receipt</strong>
              <span className="text-muted">
                Scan the items the customer brought back. Prices come from the POS{hasTax && ", without tax"}.
              </span>
            </p>
            <ReceiptlessScan
              work={work}
              field={scanField}
              focusFirstQuantity={() => focusControl(panes.current?.querySelector<HTMLElement>(".return-quantity"))}
            />
            <Button onClick={onBack}>Back</Button>
          </div>
          <p className="flex justify-between px-1 text-page-muted">
            <span>{`Items to return ${work.lines.length}`}</span>
            <span>Prices are the POS prices</span>
          </p>
          <ReceiptlessTable
            work={work}
            focusScan={focusScan}
            focusReason={() => panes.current?.querySelector<HTMLElement>('[data-return-stop="reason"]')?.focus()}
          />
        </div>
        <Summary work={work} />
      </div>
      {work.asking && <Question work={work} />}
    </FormPopup>
  );
}

/**
 * Both buttons merely open the question; nothing is saved from here. The exchange button appears
 * only where `work` has an `askExchange`. The review key calls `work.askRefund` without going
 * through the button, so `disabled` governs the click alone.
 */
function Summary({ work }: { work: ReceiptlessWork }) {
  return (
    <aside aria-label="Return summary" className="card return-summary">
      <h3 className="text-[0.875rem] font-strong">No-receipt return</h3>
      <div>
        <span className="field-label">Return reason</span>
        <ReturnReasonSelect value={work.category} onChange={work.setCategory} />
      </div>
      <TextField
        hideLabel
        label="Additional return note"
        placeholder="Additional note (optional)"
        value={work.note}
        onChange={work.setNote}
      />
      <div className="return-total">
        <span>Give back</span>
        <strong>{formatMoney(work.total)}</strong>
      </div>
      <Button variant="main" size="lg" disabled={!work.canSave} {...returnStop("review")} onClick={work.askRefund}>
        Review Return
        <PosShortcutBadge action="returnReview" />
      </Button>
      {work.askExchange && (
        <Button disabled={!work.canSave} {...returnStop("exchange")} onClick={work.askExchange}>
          {"Return & Exchange"}
        </Button>
      )}
      <p className="text-sm text-muted">Shown in Day Close as a no-receipt return with your name.</p>
      <ReturnKeyHints />
    </aside>
  );
}

function Question({ work }: { work: ReceiptlessWork }) {
  const confirm = useRef<HTMLButtonElement>(null);
  // Picks the words of the card. Either way the same `work.save` is called, and the same lines and
  // total are shown.
  const isExchange = work.asking === "exchange";
  const total = formatMoney(work.total);
  // While `work.busy` is set, the Back button is disabled and the confirm button shows as busy.
  // The parts list one amount per line, so 2 pieces at 150 show as 300, and close with the total
  // from `work`.
  return (
    <ConfirmationCard
      tone="danger"
      icon={PackageOpen}
      title={isExchange ? "Exchange without receipt?" : "Return without receipt?"}
      description={
        isExchange
          ? "The items go back into stock and their value becomes credit on the new sale."
          : "The items go back into stock. Give this amount back to the customer."
      }
      busy={work.busy}
      focusRef={confirm}
      dismissOnOverlay
      onCancel={work.stopAsking}
      actions={
        <>
          <Button disabled={work.busy} onClick={work.stopAsking}>
            Back
          </Button>
          <Button ref={confirm} variant="danger" busy={work.busy} onClick={work.save}>
            {`${isExchange ? "Exchange" : "Confirm return"} · ${total}`}
          </Button>
        </>
      }
    >
      <dl className="return-parts">
        {work.lines.map(({ item, quantity, price }) => (
          <div key={item.id}>
            <dt>{`${itemTitle(item)} × ${formatQty(quantity, item.unit, item.loose)}`}</dt>
            <dd>{formatMoney(price * quantity)}</dd>
          </div>
        ))}
        <div>
          <dt>{`Reason: ${work.reason}`}</dt>
          <dd>{total}</dd>
        </div>
      </dl>
    </ConfirmationCard>
  );
}
