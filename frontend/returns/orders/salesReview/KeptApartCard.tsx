import type { KeptApart } from "../../../../shared/shopServer/restoredShop";
import { lostSums } from "../../../core/shopServer/lostTexts";
import { formatDateTime } from "../../../core/text/format";
import { Button } from "../../../kit";
import { keptApartText, lostText } from "./keptApartTexts";
import { counterText } from "./salesReviewTexts";

/** Nobody reads on, and a page with a year of bills would be slow. */
const MOST_SHOWN = 500;

interface Props {
  kept: KeptApart;
  busy: boolean;
  /** Only the administrator can say that it was seen to. */
  onReviewed?: () => void;
}

/** What the shop has lost with a restored copy, and the counter whose safety backup still has it. */
export function KeptApartCard({ kept, busy, onReviewed }: Props) {
  const { counterId, savedAt, records } = kept;
  return (
    <article className="rounded-lg border border-warn p-3">
      <h3 className="font-strong">
        {[counterText(counterId), `Only in its backup: ${lostSums(records)}`].join(" · ")}
      </h3>
      <p className="text-sm text-muted">{formatDateTime(savedAt)}</p>
      <p className="mt-1 whitespace-pre-line text-muted wrap-anywhere">{keptApartText(kept)}</p>
      <ul className="my-2 max-h-48 list-disc overflow-y-auto pl-5">
        {records.slice(0, MOST_SHOWN).map((record) => (
          <li key={`${record.list}:${record.id}`}>{lostText(record)}</li>
        ))}
        {records.length > MOST_SHOWN && <li>{records.length - MOST_SHOWN} more stand in the backup</li>}
      </ul>
      {onReviewed && (
        <Button size="sm" disabled={busy} onClick={onReviewed}>
          Acknowledge review
        </Button>
      )}
    </article>
  );
}
