/*
 * Shows the stop that is current in a store outside React and sends the cashier's choice back
 * through `answerStop`. The number of `ways` to go on decides the look: with none it is a plain
 * refusal in the danger tone, otherwise a question with a button for each way. A stop that brings
 * its own `card` replaces all this and only receives the line about what was scanned since.
 */
import { CircleHelp, OctagonAlert } from "lucide-react";
import { useRef, useSyncExternalStore } from "react";
import { usePosShortcuts } from "../../core/settings/usePosShortcuts";
import { Button, ConfirmationCard } from "../../kit";
import { countNext, isNextServed } from "./saveAlone";
import { answerStop, stopNow, subscribeStop } from "./stop";

/** Says what has stopped a sale, and waits for the answer, with the bill in view behind it. */
export function StopCard({ mayHold }: { mayHold: boolean }) {
  // React compares snapshots by identity, so `stopNow` has to return the same object until the
  // stop really changes; a fresh one at each call would render without end.
  const stop = useSyncExternalStore(subscribeStop, stopNow);
  // This count and the flag below are read again when `subscribeStop` notifies, so a change in
  // them has to be announced there to show up at once.
  const waiting = useSyncExternalStore(subscribeStop, countNext);
  const isServed = useSyncExternalStore(subscribeStop, isNextServed);
  const start = useRef<HTMLDivElement>(null);
  const { checkout } = usePosShortcuts();
  // Has to come after all the hooks, since React needs them called in the same order at each
  // render.
  if (!stop) return null;
  const { reason, details = [], ways } = stop;
  // This reads the stop's own `mayHold`, not the prop. When true, holding takes the place of going
  // back; otherwise the hold button also needs the prop and a stop without ways.
  const mustHold = stop.mayHold && isServed;
  // With nothing waiting this is false, which React renders as nothing.
  const since = waiting > 0 && <p className="text-warn">{waitingText(waiting, ways.length > 0, mustHold)}</p>;
  if (stop.card) return stop.card(since);
  const goBack = () => answerStop("back");
  return (
    <ConfirmationCard
      title={reason}
      icon={ways.length > 0 ? CircleHelp : OctagonAlert}
      tone={ways.length > 0 ? "warning" : "danger"}
      focusRef={start}
      onCancel={goBack}
      actions={
        <>
          {(mustHold || (stop.mayHold && mayHold && ways.length === 0)) && (
            <Button shortcut={mustHold ? "Esc" : undefined} onClick={() => answerStop("hold")}>
              Put on hold
            </Button>
          )}
          {!mustHold && (
            <Button shortcut="Esc" onClick={goBack}>
              Back to the bill
            </Button>
          )}
          {ways.map((way, place) => (
            <Button
              key={way.label}
              variant={place === ways.length - 1 ? "main" : undefined}
              shortcut={ways.length === 1 ? checkout : undefined}
              onClick={() => answerStop(way)}
            >
              {way.label}
            </Button>
          ))}
        </>
      }
    >
      {/* No button has the focus: a scanner types Enter, and so does habit. */}
      <div ref={start} tabIndex={-1} className="stop-card grid gap-2 outline-none">
        {details.length > 0 && (
          <ul className="grid gap-1 font-strong wrap-anywhere">
            {details.map((each) => (
              <li key={each}>{each}</li>
            ))}
          </ul>
        )}
        {since}
      </div>
    </ConfirmationCard>
  );
}

/** Where what was scanned since goes. */
function waitingText(count: number, canGoOn: boolean, mustHold: boolean): string {
  // Comes first because the count and the ways no longer matter once the bill has to be held.
  if (mustHold) return "The next customer's bill was completed, too, so this one can't be changed now.";
  return canGoOn
    ? `${count} scanned since: on the next bill, or on this one if you go back.`
    : `${count} scanned since: on this bill if you go back, or on the next one if this goes on hold.`;
}
