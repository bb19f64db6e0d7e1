/*
 * Sums up the last sending attempt and the report dates still queued, in one coloured line.
 */
import { CircleCheck, Clock, TriangleAlert } from "lucide-react";
import type { DailyEmailStatus } from "../../../shared/bridge/reportMethods";
import { formatDateTime } from "../../core/text/format";
import { classes } from "../../kit";

/** How the last report went, and which ones still wait. */
export function EmailStatusLine({ status: { last, queued } }: { status: DailyEmailStatus }) {
  // Nothing has been tried and nothing waits, so the panel shows no line at all.
  if (!last && queued.length === 0) return null;
  // Without a last attempt this is false, so a queue on its own gets the warning colours.
  const isGood = last?.ok === true;
  // A successful last attempt wins over a queue. With no success, two queued dates give the clock,
  // and an empty queue after a failure gives the triangle.
  const Icon = isGood ? CircleCheck : queued.length > 0 ? Clock : TriangleAlert;
  return (
    <div
      className={classes(
        "flex items-start gap-2 rounded-lg px-3 py-2",
        isGood ? "bg-good-soft text-good" : "bg-warn-soft text-warn",
      )}
    >
      <Icon size={16} className="mt-px flex-none" aria-hidden />
      <div className="min-w-0">
        {last && <p>{lastAttempt(last)}</p>}
        {queued.length > 0 && (
          <p>
            {`Pending dates: ${queued.join(", ")}. Connection failures retry automatically; access changes require resending from Day Close.`}
          </p>
        )}
      </div>
    </div>
  );
}

/**
 * The reason is used for a failure and the sending time for a success; the report's own date
 * appears in both.
 */
function lastAttempt({ ok, date, at, reason }: NonNullable<DailyEmailStatus["last"]>): string {
  if (!ok) return `Last attempt (${date}) failed: ${reason}`;
  return `Last report (${date}) sent ${formatDateTime(at)}.`;
}
