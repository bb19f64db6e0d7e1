/*
 * Shows the reason category of a return in bold, followed by a dash and the note if reasonNote
 * gives one.
 */
import type { TimedReturn } from "../../../core/providers/orders";
import { returnReasonText } from "../../../printing";
import { reasonNote } from "../orderTexts";

export function ReturnReason({ record }: { record: TimedReturn }) {
  const note = reasonNote(record);
  return (
    <p className="wrap-anywhere">
      <strong className="font-strong">{returnReasonText(record.reasonCategory)}</strong>
      {note && ` — ${note}`}
    </p>
  );
}
