/*
 * Guides the person at a counter through the loss of the server PC: save what the counter has, set
 * up another PC, then connect again or use this PC instead. Saving and taking the place are
 * separate requests to the bridge, each with its own busy state and error. Connecting is left to
 * the parent through a callback. Taking the place sits behind a card, which may need a second,
 * explicit consent.
 */
import { MonitorCog } from "lucide-react";
import { useRef, useState } from "react";
import { SHOP_ELSEWHERE } from "../../../shared/bridge/lostServerOperations";
import { formatDateTime } from "../../core/text/format";
import { Button, ConfirmationCard, ErrorLine, useAction } from "../../kit";
import { dataOf, shopChannel } from "../panel/shopChannel";

interface Props {
  /** When the server has answered last. */
  since: number;
  /**
   * Called when "Connect again" is pressed; nothing is connected here.
   */
  onConnect(): void;
}

/** How a shop comes back whose server PC is lost, for whoever stands at a counter: that one has the whole shop. */
export function LostServer({ since, onConnect }: Props) {
  // Its busy state also locks the two other buttons, so nobody leaves or replaces this counter
  // while its backup is being written.
  const saving = useAction("The backup could not be saved. Try again.");
  // Where the last successful backup lies; the line about the USB stick appears once there is a
  // path.
  const [backup, setBackup] = useState("");
  const [isAsking, ask] = useState(false);
  // The path is set after the answer has arrived. If a later attempt fails, the error appears
  // while the earlier path stays on screen, as that backup was reported as saved.
  const save = () => saving.run(async () => setBackup((await dataOf(shopChannel().lostServer({ op: "save" }))).path));
  return (
    <section aria-labelledby="lost-server" className="grid gap-1.5 rounded-lg bg-warn-soft px-3.5 py-2.5 text-sm">
      <div className="text-warn">
        <h2 id="lost-server" className="font-strong">
          No shop server has answered since {formatDateTime(since)}.
        </h2>
        <p>
          Cash sales go on. Is the server PC switched on, and on the network? If it is lost, this counter has the whole
          shop:
        </p>
      </div>
      <ol className="grid list-decimal gap-0.5 pl-5">
        <li>
          <Button variant="link" busy={saving.busy} onClick={save}>
            Save all that this counter has
          </Button>
          {backup && (
            <p role="status" className="wrap-anywhere">
              It lies in <b>{backup}</b>. Copy it to a USB stick.
            </p>
          )}
          <ErrorLine>{saving.error}</ErrorLine>
        </li>
        <li>
          On another PC, open Kavro POS, choose “Main Server + Counter” and set it up. There, “Bring a lost shop back”
          in Settings → System takes that backup.
        </li>
        <li>
          Then come back here:{" "}
          <Button variant="link" disabled={saving.busy} onClick={onConnect}>
            Connect again
          </Button>
        </li>
        <li>
          Is there no other PC?{" "}
          <Button variant="link" disabled={saving.busy} onClick={() => ask(true)}>
            Use this PC in its place
          </Button>
        </li>
      </ol>
      {isAsking && <PlaceQuestion onCancel={() => ask(false)} />}
    </section>
  );
}

/**
 * Mounted just while it is open, so cancelling also forgets a consent that was being asked for;
 * the next opening starts with the plain question.
 */
function PlaceQuestion({ onCancel }: { onCancel(): void }) {
  const { busy, error, run } = useAction("This PC could not be made ready. Try again.");
  // Set on success and not set back here, so the card stays busy while the app starts anew and
  // nobody can press twice.
  const [isBeginning, begin] = useState(false);
  // True after the bridge has refused because the shop is on another PC. The button then reads
  // "Use this PC all the same", and pressing it is the consent.
  const [isElsewhere, setElsewhere] = useState(false);
  // Takes the focus at first, so that a hasty Enter falls on "Not now".
  const notNow = useRef<HTMLButtonElement>(null);
  const isBusy = busy || isBeginning;
  const doing = isBeginning ? "Starting anew…" : "Saving all that is here…";
  const takePlace = () =>
    run(async () => {
      // The first press sends the operation alone, as spreading false adds nothing. If that is
      // refused with SHOP_ELSEWHERE, the next press sends confirmed: true as well.
      const answer = await shopChannel().lostServer({ op: "takePlace", ...(isElsewhere && { confirmed: true }) });
      // The code has to be read from the raw answer before it is unwrapped. A refusal for another
      // reason sets this to false again, so an earlier warning doesn't turn into consent for a
      // later try.
      if (!answer.ok) setElsewhere(answer.code === SHOP_ELSEWHERE);
      // Wrapped in a promise because dataOf takes one. A refused answer leaves through here as an
      // error, and the line that marks the new beginning isn't reached.
      await dataOf(Promise.resolve(answer));
      begin(true);
    });
  return (
    <ConfirmationCard
      icon={MonitorCog}
      title="Use this PC in the server's place?"
      description="Kavro POS saves all that this counter has and starts anew, as on a new PC. There the owner chooses “Main Server + Counter”, brings the shop back and makes new accounts. Until then, one press makes this PC the counter again."
      busy={isBusy}
      focusRef={notNow}
      onCancel={onCancel}
      actions={
        <>
          <Button ref={notNow} disabled={isBusy} onClick={onCancel}>
            Not now
          </Button>
          <Button variant="main" busy={isBusy} onClick={takePlace}>
            {isBusy ? doing : isElsewhere ? "Use this PC all the same" : "Yes, use this PC"}
          </Button>
        </>
      }
    >
      <ErrorLine>{error}</ErrorLine>
    </ConfirmationCard>
  );
}
