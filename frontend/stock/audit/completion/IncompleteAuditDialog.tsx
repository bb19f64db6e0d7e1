/*
 * Asks before an audit is completed with items still uncounted, and names those that the books
 * have but nobody found. It decides nothing itself: cancelling, showing the items and going on are
 * callbacks. The caller works out progress and the unfound rows, which may be empty; then the
 * warning and "Show them" are both left out.
 */
import { TriangleAlert } from "lucide-react";
import { useRef } from "react";
import { itemTitle } from "../../../catalogue";
import { Button, ConfirmationCard } from "../../../kit";
import type { AuditProgress, CountedRow } from "../counting/countProgress";

/**
 * With 6 unfound items, 4 are named and the list ends with "and 2 more".
 */
const MOST_NAMES = 4;

interface Props {
  progress: AuditProgress;
  /** What may be gone. */
  unfound: readonly CountedRow[];
  /** Shop and godown are counted, and only what was counted in both becomes the stock. */
  isOfBoth: boolean;
  onShow(): void;
  onCancel(): void;
  onContinue(): void;
}

/** Asks whether what is counted so far is to be enough. */
export function IncompleteAuditDialog({ progress, unfound, isOfBoth, onShow, onCancel, onContinue }: Props) {
  // The card gets this button for its focus, so the cautious answer is the one at hand.
  const cancel = useRef<HTMLButtonElement>(null);
  const { uncounted, partly } = progress;
  const names = unfound.slice(0, MOST_NAMES).map(({ item }) => itemTitle(item));
  const others = unfound.length - names.length;
  // Items counted in only one place are part of the uncounted number, not added to it.
  const half = partly > 0 ? `, including ${partly} counted in only one place` : "";
  return (
    <ConfirmationCard
      title="Audit Incomplete"
      description={`${uncounted} product(s) not yet counted${half}. Complete the audit anyway? Uncounted products will be left as-is.`}
      icon={TriangleAlert}
      focusRef={cancel}
      onCancel={onCancel}
      actions={
        <>
          <Button ref={cancel} onClick={onCancel}>
            Cancel
          </Button>
          {names.length > 0 && <Button onClick={onShow}>Show them</Button>}
          <Button variant="main" onClick={onContinue}>
            Complete Anyway
          </Button>
        </>
      }
    >
      {names.length > 0 && (
        <div className="text-warn">
          <p>The books have these beside what you counted, and nobody has found them:</p>
          <ul className="my-1 font-strong">
            {names.map((name) => (
              <li key={name}>{name}</li>
            ))}
            {others > 0 && <li>{`and ${others} more`}</li>}
          </ul>
          <p>{`They stay in stock until you enter 0${isOfBoth ? " for both places" : ""}.`}</p>
        </div>
      )}
    </ConfirmationCard>
  );
}
