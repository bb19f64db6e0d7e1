/*
 * Sums up in one link what the bank owes, how long the oldest bill has waited and what came in
 * this month. The figures come ready from the Kissan context; only the colours and badges are
 * chosen here.
 */
import { ArrowRight, Landmark } from "lucide-react";
import { Link } from "react-router";
import { howMany } from "../../core/text/format";
import { rupees } from "../../core/text/rupees";
import { Badge, classes } from "../../kit";
import { useKissanReceivable } from "./KissanProvider";
import { KISSAN_LATE_DAYS, KISSAN_PATH } from "./kissanStatus";
import { waitingText } from "./waitingText";

/** What the bank owes for Kissan Card bills, as one line that leads to them; only for shops that take these cards. */
export function KissanDueStrip() {
  const { show, due, dueTotal, oldestDays, lateCount, receivedThisMonth } = useKissanReceivable();
  // Outside the provider the context's default says not to show either, so the strip stays away
  // there.
  if (!show) return null;
  // One late bill is enough to turn the whole strip red. With nothing due the strip still stands,
  // but without the badge for the oldest.
  const isLate = lateCount > 0;
  return (
    <Link
      to={KISSAN_PATH}
      className={classes("card tone tone-card flex items-center gap-3 px-3 py-2", isLate ? "tone-red" : "tone-emerald")}
    >
      <Landmark size={16} className="tone-icon flex-none" aria-hidden />
      <strong>Kissan Card</strong>
      <span>{`Due from bank ${rupees(dueTotal)} · ${howMany(due.length, "bill")}`}</span>
      {due.length > 0 && <Badge tone={isLate ? "bad" : "neutral"}>{`Oldest ${waitingText(oldestDays)}`}</Badge>}
      {isLate && <Badge tone="bad">{`${lateCount} waiting ${KISSAN_LATE_DAYS}+ days`}</Badge>}
      <span className="ml-auto text-muted">{`Received this month ${rupees(receivedThisMonth)}`}</span>
      <span className="flex items-center gap-1 font-semibold text-accent">
        Open <ArrowRight size={14} aria-hidden />
      </span>
    </Link>
  );
}
