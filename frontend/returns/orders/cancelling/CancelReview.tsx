/*
 * Renders the confirmation dialog for cancelling several bills and follows the run from the first
 * choice to the last bill. All state and actions come from the `bulk` object of
 * useBulkCancellation; this code only derives what to show and which fields to lock. A payment
 * status and a reason are set first, then the box is ticked and the run confirmed. If the run
 * stops halfway, the same dialog offers to retry the bills that remain.
 */
import { Ban } from "lucide-react";
import { useEffect, useRef } from "react";
import { formatMoney } from "../../../core/text/rupees";
import { Badge, Button, Checkbox, ConfirmationCard, ErrorLine, SelectField, TextField } from "../../../kit";
import { UnstockedPreview } from "../../UnstockedNotes";
import { bulkReturnAmounts, type CancelMode, type CancelPlan, PAYMENT_STATUS } from "./cancelPlans";
import type { BulkCancellation } from "./useBulkCancellation";

/**
 * Counted in characters, as the field's maxLength.
 */
const LONGEST_REASON = 250;

/** The bills that are about to be cancelled, and how far that has come. */
export function CancelReview({ bulk }: { bulk: BulkCancellation }) {
  const { plans, doneCount, isAllDone, busy, mode } = bulk;
  const closing = useRef<HTMLButtonElement>(null);
  // The last bill may be done while the run is still busy, so both are checked.
  const isFinished = isAllDone && !busy;
  useEffect(() => {
    // The confirm button disappears once all bills are done, and the focus would go with it.
    // Moving it to the closing button lets Enter end the dialog. This has to wait until busy is
    // over, as a disabled button can't take the focus.
    if (isFinished) closing.current?.focus();
  }, [isFinished]);
  // Payment status and reason stay fixed from the start of a run, and after a stop as soon as one
  // bill is done, so that the remaining bills go through with the same values. The confirming
  // checkbox is locked only while busy.
  const isLocked = busy || doneCount > 0;

  // With three bills, the danger button reads "Confirm selected bills" at 0 done, "Processing…"
  // while busy and "Retry remaining bills" after a stop at 1 or 2; at 3 it is gone. The empty
  // "Choose…" option exists only until a payment status is chosen, so the choice can be changed
  // but not undone. The settlement needs a chosen status and no problem, since its amounts depend
  // on that choice.
  return (
    <ConfirmationCard
      wide
      scrollBody
      icon={Ban}
      tone="danger"
      title="Cancel selected bills"
      description="Review the bills and payment status before confirming."
      busy={busy}
      onCancel={bulk.close}
      actions={
        <>
          <Button ref={closing} disabled={busy} onClick={bulk.close}>
            {isAllDone ? "Done · Enter" : "Close"}
          </Button>
          {!isAllDone && (
            <Button variant="danger" busy={busy} disabled={!busy && !bulk.canConfirm} onClick={bulk.confirm}>
              {busy ? "Processing…" : doneCount > 0 ? "Retry remaining bills" : "Confirm selected bills"}
            </Button>
          )}
        </>
      }
    >
      {bulk.shop.panel}
      <Figures plans={plans} doneCount={doneCount} />
      <div className="grid grid-cols-[16rem_1fr] gap-3">
        <SelectField<CancelMode | ""> label="Payment status" value={mode} disabled={isLocked} onChange={bulk.setMode}>
          {mode === "" && <option value="">Choose…</option>}
          {Object.entries(PAYMENT_STATUS).map(([each, text]) => (
            <option key={each} value={each}>
              {text}
            </option>
          ))}
        </SelectField>
        <TextField
          label="Reason"
          aria-label="Cancellation reason"
          maxLength={LONGEST_REASON}
          value={bulk.reason}
          disabled={isLocked}
          onChange={bulk.setReason}
        />
      </div>
      {bulk.doubtful > 0 && !isFinished && (
        <p>
          {`${formatMoney(bulk.doubtful)} was entered as paid. If the bill was a mistake, choose '${PAYMENT_STATUS.uncollected}' and make the right one.`}
        </p>
      )}
      <ErrorLine>{bulk.problem}</ErrorLine>
      {mode && !bulk.problem && <Settlement plans={plans} uncollected={mode === "uncollected"} />}
      <UnstockedPreview bills={plans} />
      <BillsToProcess bulk={bulk} />
      <Checkbox
        label="Goods are back with me and the payment status is correct."
        checked={bulk.isConfirmed}
        disabled={busy}
        onChange={bulk.setConfirmed}
      />
      <ErrorLine>
        {bulk.error &&
          `Stopped: ${bulk.error} Completed bills above will not be repeated. Recover any pending server transaction before retrying.`}
      </ErrorLine>
    </ConfirmationCard>
  );
}

function Figures({ plans, doneCount }: { plans: readonly CancelPlan[]; doneCount: number }) {
  // Bills already done stay in the sum, so the total doesn't shrink during a run. Two bills of 380
  // and 370 make 750, with "1/2 completed" after the first.
  const value = plans.reduce((sum, { amount }) => sum + amount, 0);
  const figures = [
    ["Selected bills", plans.length],
    ["Total value", formatMoney(value)],
    ["Progress", `${doneCount}/${plans.length} completed`],
  ] as const;
  return (
    <dl className="grid grid-cols-3 gap-2.5">
      {figures.map(([label, figure]) => (
        <div key={label} className="rounded-lg bg-soft px-3 py-2">
          <dt className="text-sm text-muted">{label}</dt>
          <dd className="text-lg font-heavy">{figure}</dd>
        </div>
      ))}
    </dl>
  );
}

/** What becomes of the money. */
function Settlement({ plans, uncollected }: { plans: readonly CancelPlan[]; uncollected: boolean }) {
  // The amounts cover all plans, also those already done. Cash to return is shown even at zero,
  // the account adjustment only above zero, and the uncollected adjustment only for that payment
  // status.
  const { cashRefund, creditAdjustment, cashCorrection } = bulkReturnAmounts(plans, uncollected);
  return (
    <section aria-label="Refund" className="rounded-lg border px-3 py-2.5">
      <dl className="grid gap-1">
        <Sum label="Cash to return" amount={cashRefund} />
        {creditAdjustment > 0 && <Sum label="Customer account adjustment" amount={creditAdjustment} />}
        {uncollected && <Sum label="Uncollected bill adjustment" amount={cashCorrection} />}
      </dl>
      <p className="mt-1.5 text-sm text-muted">
        {uncollected ? "No cash is handed back." : "Cash total for the selected bills."}
        {" Earlier recorded returns are excluded."}
      </p>
      <p className="text-sm text-muted">
        {uncollected
          ? "No cash refund. Adjust recorded cash or unpaid credit. Cash cancellations: today’s unreturned bills in an open cash period only."
          : "Cash bills: refund the customer. Credit bills: adjust the customer account."}
      </p>
    </section>
  );
}

/**
 * One labelled amount of the settlement, as a term and its description, so it belongs inside a dl.
 */
function Sum({ label, amount }: { label: string; amount: number }) {
  return (
    <div className="flex justify-between gap-3">
      <dt>{label}</dt>
      <dd className="font-strong">{formatMoney(amount)}</dd>
    </div>
  );
}

function BillsToProcess({ bulk }: { bulk: BulkCancellation }) {
  return (
    <section aria-label="Bills to process" className="overflow-clip rounded-lg border">
      <div className="flex justify-between bg-head px-3 py-1.5 text-xs font-semibold text-muted">
        <span>Bills to process</span>
        <span>Value</span>
      </div>
      <ul className="max-h-48 overflow-y-auto">
        {bulk.plans.map((plan) => {
          const { order, quantities, amount } = plan;
          // Counts lines, not pieces: quantities of 3, 0.8 and 0 make 2 item lines, because a line
          // with nothing to take back is left out.
          const lines = Object.values(quantities).filter((quantity) => quantity > 0).length;
          // A finished bill shows a badge in place of its amount, which tells after a stop which
          // bills are still to do.
          return (
            <li key={order.id} className="flex items-center gap-3 border-t border-line px-3 py-1.5">
              <div className="min-w-0 flex-1">
                <div className="truncate font-strong">{order.id}</div>
                <div className="text-sm text-muted">{`${order.paymentMethod} · ${lines} item lines`}</div>
              </div>
              {bulk.isDone(plan) ? <Badge tone="good">Completed</Badge> : formatMoney(amount)}
            </li>
          );
        })}
      </ul>
    </section>
  );
}
