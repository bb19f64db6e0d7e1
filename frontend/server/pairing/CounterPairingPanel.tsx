/*
 * Draws the whole course of a pairing from one usePairing object, which each part below receives.
 * The host's view decides which parts show: finding a server, choosing a counter, waiting with a
 * code, then connecting with the approval. Each action goes through the panel, which runs it,
 * reads the view again and so brings up the next part; nothing here moves on by itself. Steps sent
 * through `take` also announce a completed pairing to the rest of the window.
 */
import { CircleCheck } from "lucide-react";
import { useState } from "react";
import { EMPTY_SHOP } from "../../../shared/bridge/pairingOperations";
import { Button, classes, DangerQuestion } from "../../kit";
import { PanelButton } from "../panel/PanelButton";
import { PanelNote } from "../panel/PanelNote";
import { shopChannel } from "../panel/shopChannel";
import { useLead } from "../panel/useLead";
import { useMakingRoom } from "../panel/useMakingRoom";
import { ChooseCounter } from "./ChooseCounter";
import { ConnectToServer } from "./ConnectToServer";
import { CONNECT_THIS_PC, decisionText, keepCounter, NEW_ACCOUNTS, NEXT_STEPS, OTHER_SHOP } from "./pairingText";
import { type Pairing, type PairingPurpose, usePairing } from "./usePairing";

/** Everything that makes this PC a counter: the server is found and compared, and its administrator approves. */
export function CounterPairingPanel({ purpose = "settings" }: { purpose?: PairingPurpose }) {
  // True for "again" as well as "new PC". Both show the row of steps and hide the server search
  // once it is done; the settings keep the search in place, disabled, until the PC is paired.
  const firstRun = purpose !== "settings";
  const pairing = usePairing(purpose);
  // isAway also turns isConnecting on, even with an approval at hand, so a trusted server that
  // stopped answering can be looked for at another address.
  const { panel, view, isPaired, ownServer, isAway, isAsking, isConnecting, isChoosing, step } = pairing;
  // A server that is merely trusted is nothing to cancel; there must be a request, an approval or
  // a saved pairing.
  const hasSomethingToCancel = isAsking || view.adminSignedIn || view.pending || view.recoveryBlocked;
  return (
    <>
      {firstRun ? (
        <PairingSteps current={step} />
      ) : (
        <p className="text-muted">
          {ownServer
            ? "Connect to the shop server of this PC, whose code is checked by itself, then ask for approval."
            : "Connect to the shop server and check that its code matches the code on the server PC, then ask the administrator to approve this counter there. No administrator password is typed here."}
        </p>
      )}
      {isAway && (
        <p role="status" className="rounded-lg bg-warn-soft px-3 py-2 text-warn">
          The shop server at {view.url} does not answer. Check that it is running. If it has another address now, find
          it below.
        </p>
      )}
      {view.trusted && !isAway && (
        <p className="flex items-center gap-2 rounded-lg bg-good-soft px-3 py-2 break-all text-good">
          <CircleCheck size={16} className="flex-none" aria-hidden />
          Verified server: {view.url}
        </p>
      )}
      {panel.state && (firstRun ? isConnecting : !isPaired) && (
        <ConnectToServer
          pairing={pairing}
          firstRun={firstRun}
          isReturning={purpose === "again"}
          disabled={!isConnecting}
        />
      )}
      {view.trusted && purpose === "again" && <ShopThere pairing={pairing} />}
      {isChoosing && !isPaired && !isAway && <ChooseCounter pairing={pairing} />}
      {isAsking && <ApprovalCode pairing={pairing} />}
      {view.adminSignedIn && <Approved pairing={pairing} />}
      {view.recoveryBlocked && (
        <p className="text-warn">
          Saved pairing cannot resume. Ask the administrator to review it before cancelling and starting again.
        </p>
      )}
      {isPaired && view.trusted && !view.pending && (
        <PanelButton
          panel={panel}
          action="finishTrust"
          variant="link"
          className="justify-self-start"
          onClick={() => pairing.take("finishTrust", () => shopChannel().pairing({ op: "finishTrust" }))}
        >
          Finish saved connection setup
        </PanelButton>
      )}
      <PanelNote panel={panel} waiting="Waiting for the current action…" />
      {hasSomethingToCancel && <CancelPairing pairing={pairing} />}
    </>
  );
}

/**
 * The order matters: stageOf gives the current step as an index into this list.
 */
const STEPS = ["Connect to server", "Get approval", "Start billing"];

/**
 * With current = 1 the row reads “✓ Connect to server”, “2. Get approval”, “3. Start billing”: the
 * first two have the strong border, and only the second is marked as the current step for screen
 * readers.
 */
function PairingSteps({ current }: { current: number }) {
  return (
    <ol aria-label="Pairing steps" className="grid grid-cols-3 gap-2">
      {STEPS.map((text, index) => (
        <li
          key={text}
          aria-current={index === current ? "step" : undefined}
          className={classes(
            "border-t-3 pt-2 font-semibold",
            index <= current ? "border-focus" : "border-border text-muted",
          )}
        >
          {index < current ? "✓" : `${index + 1}.`} {text}
        </li>
      ))}
    </ol>
  );
}

/** What a counter meets at another server than its own. */
function ShopThere({ pairing: { offer } }: { pairing: Pairing }) {
  // An empty shop is told alone, without the other notes. Until the first offer is read, or when
  // reading fails, none of these flags is set and only the note on accounts shows.
  if (offer.isEmpty) return <p className="text-warn">{EMPTY_SHOP}</p>;
  return (
    <>
      {offer.isOtherShop && <p className="rounded-lg bg-warn-soft px-3 py-2 text-warn">{OTHER_SHOP}</p>}
      {offer.ownCounter && <p className="text-warn">{keepCounter(offer.ownCounter)}</p>}
      <p className="text-muted">{NEW_ACCOUNTS}</p>
    </>
  );
}

/** The code that the administrator types on the server PC. */
function ApprovalCode({ pairing: { panel, view, ownServer } }: { pairing: Pairing }) {
  // usePairing already asks for the decision every three seconds while the code shows; the button
  // asks at once. It uses panel.act instead of `take`, since the answer is a decision and not an
  // outcome with a phase. While the decision is pending, decisionText gives an empty sentence.
  return (
    <section aria-labelledby="approval-code" className="grid justify-items-center gap-2 rounded-lg bg-soft px-4 py-4">
      <h3 id="approval-code" className="font-semibold">
        Approval code for “{view.approvalCounterId}”
      </h3>
      <p aria-live="polite" className="font-mono text-3xl font-heavy tracking-[0.3em]">
        {view.approvalCode}
      </p>
      <p className="max-w-120 text-center text-muted text-pretty">
        {ownServer
          ? "This is the server PC: press “Approve” under “Counters waiting for approval” below."
          : "On the server PC, the administrator opens Settings → System, finds “Counters waiting for approval” under “Shop server”, types this code there and approves."}
      </p>
      <PanelButton
        panel={panel}
        action="checkApproval"
        onClick={() => panel.act("checkApproval", () => shopChannel().pairing({ op: "checkApproval" }), decisionText)}
      >
        Check now
      </PanelButton>
    </section>
  );
}

/** The administrator has approved: this PC can be registered as the counter. */
function Approved({ pairing: { panel, view, take, isAtIt } }: { pairing: Pairing }) {
  const { approvalCounterId: counterId, pending, phase, recoveryBlocked } = view;
  // A saved pairing replaces the “begin” button with the step that fits its phase: “submitting”
  // gives “Retry saved request” with the op “retry”. A phase without an entry, such as “complete”,
  // gives no button.
  const next = pending && phase ? NEXT_STEPS[phase] : undefined;
  // isAtIt needs a step taken through `take` in this panel and no action under way, so somebody
  // who just opens the settings with an approval at hand doesn't have the focus moved.
  const lead = useLead<HTMLElement>(isAtIt);
  // The first call goes out without `confirmed`. If the host refuses with a code that has a
  // question, the same op is repeated with it after a yes. `question` must stay rendered below:
  // the action waits for its answer, and the panel is busy until then.
  const { makingRoom, question } = useMakingRoom();
  return (
    <section ref={lead} className="grid gap-2.5">
      <p>
        Approved for counter: <strong>{counterId}</strong>
      </p>
      <div className="flex flex-wrap gap-2">
        {!pending && (
          <PanelButton
            panel={panel}
            action="begin"
            variant="main"
            disabled={!counterId}
            onClick={() =>
              counterId &&
              take("begin", () =>
                makingRoom((confirmed) => shopChannel().pairing({ op: "begin", counterId, confirmed })),
              )
            }
          >
            {CONNECT_THIS_PC}
          </PanelButton>
        )}
        {next && (
          <PanelButton
            panel={panel}
            action={next.op}
            variant="main"
            disabled={next.op === "resume" && recoveryBlocked}
            onClick={() =>
              take(next.op, () => makingRoom((confirmed) => shopChannel().pairing({ op: next.op, confirmed })))
            }
          >
            {next.text}
          </PanelButton>
        )}
        <PanelButton
          panel={panel}
          action="logout"
          onClick={() => take("logout", () => shopChannel().pairing({ op: "logout" }))}
        >
          End approval
        </PanelButton>
      </div>
      {question}
    </section>
  );
}

/**
 * Nothing reaches the host until the question is confirmed.
 */
function CancelPairing({ pairing: { panel, take } }: { pairing: Pairing }) {
  const [isAsked, ask] = useState(false);
  return (
    <>
      <Button
        variant="link"
        className="justify-self-start"
        disabled={panel.doing !== undefined}
        onClick={() => ask(true)}
      >
        Cancel saved pairing…
      </Button>
      {isAsked && (
        <DangerQuestion
          icon={CircleCheck}
          title="Discard the saved pairing?"
          description="This PC forgets its request and its approval. You can begin again at any time."
          action="Discard"
          onConfirm={() => {
            // Closes the question before the request starts; progress and result then show in the
            // panel's note.
            ask(false);
            void take("cancel", () => shopChannel().pairing({ op: "cancel" }));
          }}
          onCancel={() => {
            ask(false);
            // No action ran, so the panel has nothing to report and the sentence is set by hand.
            panel.say("Action cancelled.");
          }}
        />
      )}
    </>
  );
}
