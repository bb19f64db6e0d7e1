/*
 * Polls the local shop server through the shop channel and turns a "yes" into a warning bar with a
 * card above it. Two pieces of state carry this: the last known answer decides whether anything is
 * rendered, and a second value picks which of three cards is open. The first card only branches,
 * to staying here or to connecting. Staying sends one operation and clears the warning at once;
 * connecting hosts the pairing panel and ends in a logout when the counter setup changes.
 */
import { Server, TriangleAlert } from "lucide-react";
import { useRef, useState } from "react";
import { useAuth } from "../../core/auth";
import { showToast } from "../../core/showToast";
import { useEvery } from "../../core/useEvery";
import { Button, ConfirmationCard, DangerQuestion } from "../../kit";
import { useConnected } from "../pairing/ConnectAgain";
import { CounterPairingPanel } from "../pairing/CounterPairingPanel";
import { dataOf, shopChannel } from "../panel/shopChannel";

/**
 * The bar can lag behind the server's answer by up to one interval, so by about 15 seconds.
 */
const LOOK_EVERY_MS = 15_000;
const QUESTION = "Is the shop on another PC now?";

/**
 * Gives three results: true, false, or undefined when the request failed. An answer without the
 * field counts as false because of the strict comparison.
 */
const isElsewhere = () =>
  dataOf(shopChannel().server({ op: "elsewhere" })).then(
    (answer) => answer.isElsewhere === true,
    () => undefined,
  );

/**
 * Asks the administrator of a server PC that was away while its shop came back on another one. Until she has answered,
 * everything goes on here.
 */
export function ShopElsewhere() {
  // The last answer that was taken over. It guards the whole output, so setting it to false also
  // removes an open card.
  const [isAsked, ask] = useState(false);
  // Which card is open; undefined leaves just the bar, from which "Answer" opens the question
  // again.
  const [shown, show] = useState<"question" | "stay" | "connect">();
  useEvery(LOOK_EVERY_MS, isElsewhere, (found) => {
    // A failed look must neither raise nor clear the warning. An unchanged answer is dropped too:
    // otherwise a card that she has closed would open again at each look, and one that she is
    // working in would jump back to the question.
    if (found === undefined || found === isAsked) return;
    ask(found);
    // Opens the card by itself on the change from false to true. This also overwrites a card name
    // left from an earlier warning, which survives while nothing is rendered.
    if (found) show("question");
  });
  // Has to stay below the hooks, since React needs the same hooks in each render.
  if (!isAsked) return null;

  // Closing a card answers nothing: the bar stays until the shop goes on here or a look finds
  // false.
  const close = () => show(undefined);
  return (
    <>
      <div role="alert" className="notice-bar bg-bad-soft font-strong text-bad">
        <TriangleAlert size={16} aria-hidden />
        {QUESTION} Then what is done here is missing there.
        <button type="button" className="underline" onClick={() => show("question")}>
          Answer
        </button>
      </div>
      {shown === "question" && (
        <WhereQuestion onCancel={close} onMoved={() => show("connect")} onStayed={() => show("stay")} />
      )}
      {shown === "stay" && (
        <StayQuestion
          onCancel={close}
          onDone={() => {
            // Clears the warning without waiting for the next look. Should the server still say
            // true then, that counts as a new change and the question opens again.
            close();
            ask(false);
          }}
        />
      )}
      {shown === "connect" && <ConnectServerPc onCancel={close} />}
    </>
  );
}

/**
 * Sends nothing itself. Both answers just switch the card, so she can still cancel on the next
 * one.
 */
function WhereQuestion({ onCancel, onMoved, onStayed }: { onCancel(): void; onMoved(): void; onStayed(): void }) {
  return (
    <ConfirmationCard
      icon={Server}
      title={QUESTION}
      description="It seems that the shop was brought back on another PC while this one was away. If so, everything that is sold and entered here is missing there."
      onCancel={onCancel}
      actions={
        <>
          <Button onClick={onStayed}>No, it is here</Button>
          <Button variant="main" onClick={onMoved}>
            Yes, connect this PC to it
          </Button>
        </>
      }
    />
  );
}

function StayQuestion({ onCancel, onDone }: { onCancel(): void; onDone(): void }) {
  return (
    <DangerQuestion
      icon={Server}
      title="Stop the other shop server first"
      description="Stop it in Settings → System of the other PC, or switch that PC off: what is sold there is missing here. The counters then come back by themselves, or with “Connect again” on their sign-in page."
      action="The shop goes on here"
      onCancel={onCancel}
      onConfirm={async () => {
        // Awaited before the toast and onDone: if the operation is refused, neither runs and the
        // warning stays.
        await dataOf(shopChannel().server({ op: "stayHere" }));
        showToast.success("The shop goes on here. Counters may come back to this PC.");
        onDone();
      }}
    />
  );
}

/** This PC becomes a counter of the server that has its shop now. */
function ConnectServerPc({ onCancel }: { onCancel(): void }) {
  // The card has no finish of its own. The hook below listens for the counter setup change, shows
  // its toast and then calls logout.
  const { logout } = useAuth();
  // Takes the focus when the card opens. The div is no control, so it needs its tabIndex of -1 to
  // be focusable from code.
  const card = useRef<HTMLDivElement>(null);
  // On a counter no administrator signs in.
  useConnected(logout);
  return (
    <ConfirmationCard
      icon={Server}
      tone="info"
      title="Connect this PC to the shop"
      description="Nothing changes here until the administrator approves it on the new server PC. Then this PC is a counter there, and hands over what only it has. Its own shop server stays off, with its database on this disk."
      wide
      focusRef={card}
      onCancel={onCancel}
    >
      <div ref={card} tabIndex={-1} className="grid gap-3.5">
        <CounterPairingPanel purpose="again" />
      </div>
    </ConfirmationCard>
  );
}
