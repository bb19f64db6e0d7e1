/*
 * Lists the purchases that carry reasons for a review, each with its reasons, and draws nothing
 * when there are none. The dismissal is one stored flag for the whole notice and not one for each
 * purchase, so it also covers purchases that come to need a review later.
 */
import type { Purchase } from "../../../shared/records/purchase";
import { useStoredState } from "../../core/store/storedState";
import { Button } from "../../kit";

/** Tells of imported purchases whose supplier or goods are not known, until somebody dismisses it. */
export function ReviewNotice({ purchases }: { purchases: readonly Purchase[] }) {
  const [isDismissed, dismiss] = useStoredState("pos_purchase_review_dismissed", false);
  if (isDismissed) return null;
  // A missing list and an empty one both count as clear, as neither has a length above zero.
  const unclear = purchases.filter(({ needsReview }) => needsReview?.length);
  if (unclear.length === 0) return null;
  return (
    <section aria-label="Imported purchases need review" className="card flex items-start gap-3 px-3.5 py-2">
      <div className="min-w-0 flex-1">
        <p className="font-strong text-warn">Imported purchases need review</p>
        <p className="text-muted">These records were kept without guessing supplier or product matches.</p>
        <ul className="max-h-24 overflow-y-auto">
          {unclear.map(({ id, invoice, needsReview = [] }) => (
            <li key={id}>{`${invoice || id}: ${needsReview.join("; ")}`}</li>
          ))}
        </ul>
      </div>
      <Button onClick={() => dismiss(true)}>Dismiss notice</Button>
    </section>
  );
}
