/*
 * Reads the state of the server, its certificate and this PC's counter, has guideSteps turn that
 * into a list, and renders one row for each step. The first step still to do is highlighted, and
 * its button either leads to a section of the page or runs a server operation through the shared
 * panel. After such an operation the change is announced to the other panels. Rows remember how
 * they stood when they first appeared, which decides whether the page moves to them later.
 */
import { Circle, CircleCheck, CircleDashed, ListChecks } from "lucide-react";
import { useState } from "react";
import { COUNTER_SETUP_CHANGED, SHOP_SERVER_CHANGED } from "../../../shared/bridge/counterChannel";
import { Button, classes, FormSection, Spinner } from "../../kit";
import { FormerCounterNote } from "../lost/FormerCounterNote";
import { PanelButton } from "../panel/PanelButton";
import { PanelNote } from "../panel/PanelNote";
import { SignInAnew } from "../panel/SignInAnew";
import { announceServerChange, useOwner } from "../panel/serverChange";
import { dataOf, shopChannel } from "../panel/shopChannel";
import { leadToSection, useLead } from "../panel/useLead";
import { type Panel, usePanel } from "../panel/usePanel";
import { type GuideStep, guideSteps, SECTIONS } from "./guideSteps";

const FAILED = "The step could not complete. Try again.";

/**
 * Asks all three at once. A failure of the server or certificate status fails the whole reading,
 * while a failed counter status is swallowed: the PC then counts as not paired and without a
 * former counter, and the guide still shows.
 */
async function readStatuses() {
  const channel = shopChannel();
  const [server, certificate, counter] = await Promise.all([
    dataOf(channel.server({ op: "status" })),
    dataOf(channel.serverTls({ op: "status" })),
    dataOf(channel.status()).catch(() => undefined),
  ]);
  // Missing values become plain false here, so that the steps need not tell "unknown" from "not
  // paired".
  return { server, certificate, isPaired: counter?.configured === true, former: counter?.former };
}

/** The steps in which a PC becomes the shop's server. It only shows how far they are: other panels do the work. */
export function ShopServerGuide() {
  const panel = usePanel({
    read: readStatuses,
    unavailable: "Server status is unavailable. Refresh and retry.",
    unfinished: FAILED,
    hears: [SHOP_SERVER_CHANGED, COUNTER_SETUP_CHANGED],
  });
  const owner = useOwner();
  // Remembers that the server was seen running while this guide is mounted. If it is stopped
  // afterwards, the administrator step stays done, even when the owner isn't known here.
  const [hasRun, setHasRun] = useState(false);
  // Setting state during render makes React render again at once. The check of hasRun is what ends
  // that; without it the render would loop.
  if (panel.state?.server.phase === "running" && !hasRun) setHasRun(true);
  // Without an owner the server doesn't start, and no counter is paired.
  const hasOwner = Boolean(owner) || hasRun || panel.state?.isPaired === true;
  const former = panel.state?.former;
  // The steps need just the name of the former counter, so its id replaces the whole record from
  // the spread. Before the first reading the list is empty and no row mounts.
  const steps = panel.state ? guideSteps({ ...panel.state, former: former?.counterId, hasOwner }) : [];
  // Steps that are not needed are passed over. With "Not needed", "Done", "To do" this gives 2, so
  // the row numbered 3 is highlighted; with nothing left to do it gives -1, and the text above the
  // list says that the server is set up.
  const next = steps.findIndex(({ state }) => state === "To do");
  return (
    <FormSection icon={ListChecks} title="Shop server setup">
      {former && <FormerCounterNote former={former} />}
      {steps.length > 0 && (
        <p className="text-muted">
          {next >= 0
            ? "Follow the steps in order. The next step is highlighted."
            : 'The shop server is set up. Counters can now connect from their own "Connect this counter" screen.'}
        </p>
      )}
      <ol className="grid gap-1">
        {steps.map((step, index) => (
          <StepRow key={step.title} panel={panel} step={step} number={index + 1} isNext={index === next} />
        ))}
      </ol>
      {panel.state?.isPaired && (
        <SignInAnew>
          Now log out, and sign in with the account of step 3. The one that this PC had before can't change what belongs
          to all counters.
        </SignInAnew>
      )}
      {panel.state && <LostShopLine isConfigured={panel.state.server.configured === true} />}
      {!panel.state && !panel.error && <Spinner label="Checking…" />}
      <PanelNote panel={panel} waiting="Working…" />
    </FormSection>
  );
}

/** A shop that had several PCs before needs no other steps, but its records. */
function LostShopLine({ isConfigured }: { isConfigured: boolean }) {
  // The way to the records stays locked until the database settings are saved, and the sentence
  // then ends by saying so.
  return (
    <div className="flex flex-wrap items-center gap-3 border-t border-line px-3 pt-3">
      <p className="min-w-0 flex-1 text-sm text-muted">
        Was the server PC lost, or is its shop database damaged? The shop comes back from a .kvrodb copy or from a
        backup of any counter{isConfigured ? "." : ", once the database settings are saved."}
      </p>
      <Button disabled={!isConfigured} onClick={() => leadToSection(SECTIONS.lostShop)}>
        Bring a lost shop back
      </Button>
    </div>
  );
}

/** So high is the guide up to its last step: whoever is led to a step sees those that are done. */
const STEPS_ABOVE = "25rem";
/**
 * Has one icon for each state of GuideStep; a new state needs an entry here, or its row has no
 * icon to render.
 */
const MARKS = { Done: CircleCheck, "Not needed": CircleDashed, "To do": Circle };

/**
 * The panel's state is left unknown because a row just runs operations on it and never reads what
 * was loaded.
 */
interface RowProps {
  panel: Panel<unknown>;
  step: GuideStep;
  number: number;
  isNext: boolean;
}

/**
 * Rows are keyed by title, so a row and what it remembers live on while new readings change its
 * state.
 */
function StepRow({ panel, step: { title, text, state, button }, number, isNext }: RowProps) {
  // The capital letter matters: JSX takes a lower-case name for an HTML tag.
  const Mark = MARKS[state];
  const variant = isNext ? "main" : "secondary";
  // A step that is open again leads nobody: somebody has just stopped the server.
  const [hasWaited] = useState(state === "To do" && !isNext);
  // The owner's form stands below the settings, which lead there themselves.
  const leadsItself = button && "section" in button && button.section === SECTIONS.owner;
  // Leads to a row that was waiting when it first appeared and has become the next one since.
  // Example: the guide opens at step 3, so step 4 has waited; once step 3 is done, the page goes
  // to step 4. Step 3 itself didn't wait, so merely opening the guide moves nothing.
  const lead = useLead<HTMLLIElement>(hasWaited && isNext && !leadsItself, STEPS_ABOVE);
  return (
    <li
      ref={lead}
      aria-current={isNext ? "step" : undefined}
      className={classes("flex items-center gap-3 rounded-lg px-3 py-2", isNext && "bg-soft")}
    >
      <Mark size={18} role="img" aria-label={state} className={state === "Done" ? "text-good" : "text-muted"} />
      <div className="min-w-0 flex-1">
        <p className="font-semibold">
          {number}. {title}
        </p>
        <p className="text-sm text-muted">{text}</p>
      </div>
      {button && "op" in button && (
        <PanelButton
          panel={panel}
          action={button.op}
          variant={variant}
          onClick={async () => {
            // The announcement follows once the operation has ended. Sent earlier, whoever reads
            // the status upon it could still get the old one.
            await panel.act(button.op, () => shopChannel().server({ op: button.op }));
            announceServerChange();
          }}
        >
          {button.text}
        </PanelButton>
      )}
      {button && "section" in button && (
        <Button variant={variant} onClick={() => leadToSection(button.section)}>
          {button.text}
        </Button>
      )}
    </li>
  );
}
