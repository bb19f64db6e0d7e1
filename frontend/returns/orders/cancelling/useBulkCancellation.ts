/*
 * Holds the state of cancelling many bills at once, from ticking them to writing a return for
 * each. Ticked bills become a batch in `review`, which fixes the plans and a tag, and `confirm`
 * then works through that batch in order. Each finished bill is noted in the batch and unticked,
 * so after a failure the same batch can be confirmed again and only the rest is sent. Which bills
 * are done is drawn from that note and from the stored returns that carry the tag.
 */
import { useMemo, useState } from "react";
import { returnSoldGoods } from "../../../../shared/events/saleReturn";
import { Refusal } from "../../../../shared/refusal";
import { canCancelOrderToday } from "../../../../shared/sale/cancellations";
import { useAuth } from "../../../core/auth";
import { currentBusinessDay, useBusinessDay } from "../../../core/providers/businessDayClient";
import { type TimedSale, useOrders } from "../../../core/providers/orders";
import { useShop } from "../../../core/shopServer/useShop";
import { showFailure } from "../../../core/showFailure";
import { showToast } from "../../../core/showToast";
import { useAction, useFeatureGuard } from "../../../kit";
import { mayCancelBills } from "../../mayCancelBills";
import {
  type CancelMode,
  type CancelPlan,
  cancelledBills,
  checkPlans,
  countsInDrawer,
  doubtfulPayments,
  MOST_BILLS,
  planProblem,
  plansFor,
} from "./cancelPlans";

/** One run over the chosen bills. */
interface Batch {
  /** In every return's reason: it tells which bills are done, also after an answer was lost. */
  tag: string;
  /**
   * Fixed at review together with their return ids, so a bill that is tried again is sent under
   * the same id.
   */
  plans: readonly CancelPlan[];
  /**
   * Ids of the bills whose return was answered in this run; they count as done even before
   * `returns` shows them.
   */
  written: readonly string[];
}

/**
 * Stands before the cashier's own reason in the stored return.
 */
const REASONS: Record<CancelMode, string> = {
  uncollected: "Cancelled before payment — no cash refund",
  paid: "Cancelled after payment",
};

/** Cancels several bills of the business day, one after the other; a run that stops goes on where it stopped. */
export function useBulkCancellation(onShowOrders: () => void) {
  const auth = useAuth();
  const { user, isShared } = auth;
  const isPermitted = mayCancelBills(auth);
  const may = useFeatureGuard("Orders");
  const { returns } = useOrders();
  const day = useBusinessDay();
  const shop = useShop("accounts");
  const { busy, error, setError, run } = useAction("Batch stopped. Review completed bills before retrying.");

  const [isSelecting, setSelecting] = useState(false);
  // By order id, so ticking a bill twice keeps it once.
  const [selection, setSelection] = useState<Readonly<Record<string, TimedSale>>>({});
  const [batch, setBatch] = useState<Batch>();
  /** Empty until somebody has said it, where money was entered that may never have come. */
  const [mode, setMode] = useState<CancelMode | "">("uncollected");
  const [reason, setReason] = useState("Customer cancelled purchase");
  const [isConfirmed, setConfirmed] = useState(false);

  // A return that was stored although its answer got lost is found by the tag as soon as `returns`
  // contains it.
  const done = useMemo(
    () => (batch ? cancelledBills(batch.written, returns, batch.tag) : new Set<string>()),
    [batch, returns],
  );
  const plans = batch?.plans ?? [];
  const isDone = ({ order }: CancelPlan) => done.has(order.id);
  const doneCount = plans.filter(isDone).length;
  // Not worked out while a run is going on; `confirm` makes the same checks itself before it
  // writes.
  const problem = busy ? "" : planProblem(plans, isDone, mode === "uncollected", day);

  // Works on the latest selection, since one run calls it repeatedly from the same render.
  const untick = (id: string) => setSelection(({ [id]: _unticked, ...others }) => others);
  const count = Object.keys(selection).length;

  return {
    isPermitted,
    /** Whether other counters' bills stand in the list as well. */
    isShared,
    day,
    isSelecting,
    count,
    canReview: isPermitted && count > 0 && count <= MOST_BILLS,
    isTicked: ({ id }: TimedSale) => selection[id] !== undefined,
    canTick: (order: TimedSale) => isPermitted && canCancelOrderToday(order, day),

    startSelecting() {
      if (!may("return")) return;
      setSelecting(true);
      onShowOrders();
    },
    stopSelecting() {
      setSelecting(false);
      setSelection({});
    },
    // Unticking is open to everyone, but a tick needs the right and a bill of the day as it is at
    // the click, not at the last render.
    tick(order: TimedSale, isTicked: boolean) {
      if (!isTicked) untick(order.id);
      else if (isPermitted && canCancelOrderToday(order, currentBusinessDay())) {
        setSelection((ticked) => ({ ...ticked, [order.id]: order }));
      }
    },

    review() {
      if (!isPermitted || !may("return")) return;
      try {
        const chosen = plansFor(Object.values(selection), returns, currentBusinessDay());
        setBatch({ tag: `[Batch-${crypto.randomUUID()}]`, plans: chosen, written: [] });
        // An advance that may never have come clears the mode, so somebody has to choose.
        // Otherwise the last choice stays, and an empty one falls back to "uncollected".
        setMode((last) => (doubtfulPayments(chosen, currentBusinessDay()) > 0 ? "" : last || "uncollected"));
        setConfirmed(false);
        setError("");
      } catch (failure) {
        showFailure(failure, "Refresh selected bills.");
      }
    },

    shop,
    plans,
    isOpen: batch !== undefined,
    isDone,
    doneCount,
    isAllDone: plans.length > 0 && doneCount === plans.length,
    busy,
    error,
    mode,
    setMode,
    reason,
    setReason,
    isConfirmed,
    setConfirmed,
    /** What keeps these bills from being cancelled in this way. */
    problem,
    doubtful: doubtfulPayments(plans, day),
    canConfirm: mode !== "" && !problem && isConfirmed && reason.trim() !== "" && !shop.blocked,
    // The ticks stay, so the bills that are left can be reviewed again as a new batch.
    close: () => setBatch(undefined),

    async confirm() {
      if (!batch || !mode || !isConfirmed || !reason.trim() || !may("return") || !isPermitted) return;
      const isUncollected = mode === "uncollected";
      await run(async () => {
        if (shop.blocked) throw new Refusal("Refresh or recover shop records before continuing.");
        // Checked against the day at this moment, and for all open bills, before the first is
        // written.
        checkPlans(plans, isDone, isUncollected, currentBusinessDay());
        for (const plan of plans) {
          // `done` is from the render that this call began in; that is enough, as a bill stands in
          // the plans once.
          if (isDone(plan)) continue;
          const { id } = plan.order;
          // One at a time: a failure ends the loop, and the later bills stay untouched and ticked.
          // An unpaid credit bill is sent as not `uncollected`, having no drawer money to correct.
          await shop.perform(returnSoldGoods, {
            id: plan.returnId,
            orderId: id,
            quantities: plan.quantities,
            reason: `${REASONS[mode]}: ${reason.trim()} ${batch.tag}`,
            user: user?.name ?? "Unknown",
            uncollected: isUncollected && countsInDrawer(plan.order),
            orderCancellation: true,
          });
          // Only after the answer, and added to the latest batch; one that was closed meanwhile
          // stays closed.
          setBatch((open) => open && { ...open, written: [...open.written, id] });
          untick(id);
        }
        // Counts the whole batch, including bills done in an earlier attempt.
        showToast.success(`${plans.length} bills processed. Stock and payment records updated.`);
      });
    },
  };
}

export type BulkCancellation = ReturnType<typeof useBulkCancellation>;
