/*
 * Lets the user set how much of each line of a bill comes back, and leads on to the review or an
 * exchange. The state lives in the work object; here its review and exchange are wrapped so that
 * they first stop at a quantity that cannot be read, and the scan, the summary and the keys use
 * the wrapped ones. Focus is moved by finding controls inside the panes by class or data
 * attribute, so these selectors must match the marks on the controls. Shortcuts are caught in the
 * capture phase, before the fields see them. Without an order there is only a note or the shop
 * server's panel.
 */
import { RotateCcw } from "lucide-react";
import { type KeyboardEvent, useEffect, useRef } from "react";
import { getPosShortcuts } from "../../core/settings";
import { formatDate } from "../../core/text/format";
import { formatMoney } from "../../core/text/rupees";
import { Button, FormPopup, goToUnread, TextField } from "../../kit";
import { PosShortcutBadge, PosShortcutHint } from "./PosShortcutBadge";
import { ReturnExtent } from "./ReturnExtent";
import { ReturnItemScan } from "./ReturnItemScan";
import { ReturnLinesTable } from "./ReturnLinesTable";
import { ReturnReasonSelect } from "./ReturnReasonSelect";
import { cycleReturnTab, focusControl, RETURN_SCOPE, returnStop } from "./returnFocus";
import type { ReturnWork } from "./useReturnWork";

interface Props {
  work: ReturnWork;
  onClose(): void;
}

/** The bill's lines, and how much of each comes back. */
export function SelectStep({ work: given, onClose }: Props) {
  const panes = useRef<HTMLDivElement>(null);
  const scanField = useRef<HTMLInputElement>(null);
  /** Nothing is reviewed while a quantity is no number. */
  const unlessWrong = (goOn: () => void | Promise<void>) => async () => {
    // The panes are looked up when the action runs, not when it is wrapped: at the first render
    // the element does not exist yet. If a wrong field is found, goOn is not called.
    if (!goToUnread(panes.current)) await goOn();
  };
  // The given work is spread first, so the wrapped functions replace its own. Calling given.review
  // directly would skip the check.
  const work = { ...given, review: unlessWrong(given.review), exchange: unlessWrong(given.exchange) };
  const { order, soughtLine = "" } = work;
  // Searches inside the panes only, and gives undefined while they are not mounted. An id put into
  // a selector has to go through CSS.escape, as for the scan below, because a quote in it would
  // break the selector.
  const find = (selector: string) => panes.current?.querySelector<HTMLElement>(selector);

  useEffect(() => {
    // Disabled quantities are left out before the sought line is looked for. With lines A
    // (disabled), B and C, seeking C focuses C, while seeking A falls back to B, the first one
    // open.
    const open = [...(panes.current?.querySelectorAll<HTMLElement>(".return-quantity:enabled") ?? [])];
    focusControl(open.find(({ dataset }) => dataset.line === soughtLine) ?? open[0]);
  }, [soughtLine]);

  const pressKey = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing) return;
    // Read at each key press, so shortcuts changed in the settings count without a new render.
    const { returnReview, returnScan } = getPosShortcuts();
    if (event.key === returnReview || event.key === returnScan) {
      event.preventDefault();
      event.stopPropagation();
      // A held shortcut is still cancelled above, so it reaches no field, but it acts only once.
      if (event.repeat) return;
      if (event.key === returnReview) work.review();
      else focusControl(scanField.current);
    } else {
      cycleReturnTab(event);
    }
  };

  /** An answer of the shop server was lost: the next return waits for it, and nothing may be left to review. */
  const recovery = work.shop.pending && <div>{work.shop.panel}</div>;
  // Shown only without an order, and not while the shop server's panel stands in its place.
  const missing = work.isUnread
    ? "This bill could not be read. Close Return and try again."
    : "Find the sale by invoice number or product barcode.";
  return (
    <FormPopup
      size="window"
      icon={RotateCcw}
      title="Return Order"
      label="Return order"
      note={order ? "Choose the items and quantities coming back, then review." : !recovery && missing}
      closeLabel="Close return"
      onClose={onClose}
      {...RETURN_SCOPE}
      onKeyDownCapture={pressKey}
    >
      {order ? (
        <div ref={panes} className="return-panes">
          <div className="return-goods">
            {recovery}
            <div className="card return-strip">
              <p className="mr-auto">
                <strong>{order.id}</strong>
                <span className="text-muted">{` · ${formatDate(order.time)} · Bill ${formatMoney(order.total)}`}</span>
              </p>
              <ReturnItemScan
                work={work}
                field={scanField}
                focusQuantity={(cartId) => focusControl(find(`[data-line="${CSS.escape(cartId)}"]`))}
              />
              <ReturnExtent value={work.extent} onChange={work.chooseExtent} />
              <Button onClick={() => work.setStep("search")}>Back</Button>
            </div>
            <p className="flex justify-between px-1 text-page-muted">
              <span>{`Items on this order ${work.lines.length}`}</span>
              <span>Enter quantities for items brought back</span>
            </p>
            <ReturnLinesTable
              lines={work.lines}
              isFull={work.extent === "full"}
              choose={work.choose}
              focusReason={() => find('[data-return-stop="reason"]')?.focus()}
            />
          </div>
          <ReturnSummary work={work} />
        </div>
      ) : (
        recovery
      )}
    </FormPopup>
  );
}

function ReturnSummary({ work }: { work: ReturnWork }) {
  // The header counts the entries of chosen, not pieces: entries for 2 of 5 lines give "2 / 5
  // lines", whatever their quantities.
  const { lines, chosen, canReturn } = work;
  return (
    <aside aria-label="Return summary" className="card return-summary">
      <header className="flex items-baseline gap-2">
        <h3 className="flex-1 text-[0.875rem] font-strong">Return summary</h3>
        <span className="text-muted">{`${Object.keys(chosen).length} / ${lines.length} lines`}</span>
      </header>
      <div>
        <span className="field-label">Return reason</span>
        <ReturnReasonSelect value={work.category} onChange={work.setCategory} />
      </div>
      <TextField
        hideLabel
        label="Additional return note"
        placeholder="Additional note (optional)"
        tabIndex={-1}
        value={work.note}
        onChange={work.setNote}
        onKeyDown={(event) => {
          // An Enter that ends the composing of a character belongs to the text and must not start
          // the review.
          if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
          event.preventDefault();
          // This is the wrapped review, so Enter in the note also stops at a quantity that is no
          // number.
          if (!event.repeat) work.review();
        }}
      />
      <div className="return-total" title="Item amounts minus the bill-discount share, plus the tax on those items.">
        <span>Refund total</span>
        <strong>{formatMoney(work.refund.refundTotal)}</strong>
      </div>
      <Button variant="main" size="lg" disabled={!canReturn} {...returnStop("review")} onClick={work.review}>
        Review Return
        <PosShortcutBadge action="returnReview" />
      </Button>
      <Button disabled={!canReturn} {...returnStop("exchange")} onClick={work.exchange}>
        {"Return & Exchange"}
      </Button>
      <ReturnKeyHints />
    </aside>
  );
}

/**
 * Scan and review are named by their action, since their keys come from the settings; the keys for
 * moving about are fixed text.
 */
export function ReturnKeyHints() {
  return (
    <p className="text-sm text-muted">
      <PosShortcutHint action="returnScan" label="Scan" />
      <PosShortcutHint action="returnReview" label="Review" />
      {"Left/Right: Qty | Up/Down: Items | Tab: Next"}
    </p>
  );
}
