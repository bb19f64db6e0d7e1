import { CalendarClock } from "lucide-react";
import { clocksDiffer } from "../../../shared/day/clocks";
import { useAuth } from "../../core/auth";
import { answerDateQuestion, useDateQuestion, useIsDateWrong, wrongDateText } from "../../core/dateQuestion";
import { type PendingDayClose, usePendingDayClose } from "../../core/providers/businessDayClient";
import { useOrders } from "../../core/providers/orders";
import { useServerClocks } from "../../core/shopServer/useServerClocks";
import { showFailure } from "../../core/showFailure";
import { formatDate } from "../../core/text/format";

/** Reminds of a day that nobody has closed yet. */
export function DayClosePending({ onOpen }: { onOpen(): void }) {
  const { canFeature } = useAuth();
  const pending = usePendingDayClose(useOrders().completedOrders);
  const clocks = useServerClocks();
  // Whether the day is over is known once the wrong clock is set.
  if (!pending || (clocks && clocksDiffer(clocks))) return null;
  return (
    <div role="status" className="notice-bar bg-warn-soft text-warn">
      <CalendarClock size={16} aria-hidden />
      {pending.isStuck ? (
        <StuckDate {...pending} />
      ) : (
        `Day Close of ${formatDate(pending.day)} is pending. New bills are dated ${formatDate(pending.newBills)}.`
      )}
      {canFeature("Day Close", "create") && (
        <button type="button" className="font-strong underline" onClick={onOpen}>
          Open Day Close
        </button>
      )}
    </div>
  );
}

/**
 * After a holiday the first sale asks whether this PC's date is right. Whoever answers here dates a payment or a return
 * before it rightly, too.
 */
function StuckDate({ newBills }: Pick<PendingDayClose, "newBills">) {
  const question = useDateQuestion();
  if (useIsDateWrong()) return wrongDateText(newBills);
  if (!question) return null;
  const answer = (isRight: boolean) =>
    void answerDateQuestion(question, isRight).catch((error) =>
      showFailure(error, "The answer could not be saved. Try again."),
    );
  return (
    <>
      {question.message}
      <button type="button" className="font-strong underline" onClick={() => answer(true)}>
        Yes
      </button>
      <button type="button" className="font-strong underline" onClick={() => answer(false)}>
        No
      </button>
    </>
  );
}
