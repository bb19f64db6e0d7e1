/*
 * Asks which role a PC takes and hands the answer to `onChosen`. One component holds two views:
 * the form with the cards and, for a main server alone, a confirmation. Both end in the same
 * `save`, so the busy state and the error line are shared between them. The cards keep no state of
 * their own: the picked entry of ROLE_CHOICES lives in the chooser, and a card only reports that
 * it was picked. A former counter changes the preselected card and the texts, but not the path to
 * `save`.
 */
import { ArrowLeft, ArrowRight, CircleCheck, Circle as CircleOpen, Network, Server, Settings } from "lucide-react";
import { useState } from "react";
import type { FormerCounter } from "../../shared/bridge/lostServerOperations";
import type { PcRole } from "../../shared/bridge/shopPcMethods";
import { Badge, Button, ErrorLine, useAction } from "../kit";
import { FormerCounterNote } from "./lost/FormerCounterNote";
import { ROLE_CHOICES, type RoleChoice } from "./roleChoices";
import { StartPage } from "./StartPage";

interface Props {
  /** The counter that this PC was: its shop comes back on a main server. */
  former: FormerCounter | null;
  onChosen(role: PcRole): void;
}

/**
 * Serves twice: as the visible title and as the hidden legend of the radio group, so that a screen
 * reader ties the same question to the cards.
 */
const HEADING = "How will this PC be used?";

/** The first question on a new PC. A main server is confirmed, since there is no way back from it. */
export function PcRoleChooser({ former, onChosen }: Props) {
  // Also decides which card has the "Recommended" badge, so the badge stays where it is when
  // another card is picked.
  const usual = former ? "server" : "single";
  // Only the first render uses this lookup: a `former` that arrives later moves the badge and the
  // texts, but not the choice. The state is the entry of ROLE_CHOICES itself, not a copy, because
  // the cards are compared with it by identity.
  const [choice, setChoice] = useState(ROLE_CHOICES.find(({ role }) => role === usual));
  const [isConfirming, setConfirming] = useState(false);
  const { busy, error, setError, run } = useAction("The choice could not be saved. Try again.");
  // Stands below the hooks, since React needs the same hooks in the same order at every render.
  // From here on `choice` is known to be set, also inside the callbacks.
  if (!choice) return null;

  const save = () =>
    run(async () => {
      // The role in the answer wins over the picked one: if "single" was sent and "counter" comes
      // back, `onChosen` gets "counter". Without the bridge or its method the call gives
      // undefined, and the picked role is passed on. A rejected call doesn't reach `onChosen`.
      const answer = await window.posDesktop?.setupRole?.({ op: "choose", role: choice.role });
      onChosen(answer?.role ?? choice.role);
    });

  // This view replaces the form, but the choice survives in the state above it: whoever goes back
  // finds the server card still selected.
  if (isConfirming) {
    return (
      <StartPage narrow>
        <ServerWarning former={former} />
        <ErrorLine>{error}</ErrorLine>
        <div className="flex flex-wrap gap-2">
          <Button
            size="lg"
            icon={ArrowLeft}
            autoFocus
            disabled={busy}
            onClick={() => {
              // The error is cleared together with the step, or the message of a failed save would
              // show again under the cards.
              setConfirming(false);
              setError("");
            }}
          >
            Go back
          </Button>
          <Button size="lg" variant="main" busy={busy} onClick={save}>
            {busy ? "Saving…" : "Yes, this is the Main Server"}
          </Button>
        </div>
      </StartPage>
    );
  }
  return (
    <StartPage>
      <header>
        <h1 className="text-3xl font-heavy tracking-tight">{HEADING}</h1>
        {/* A shop that has lost its server PC may have a single one left, and still comes back on a main server alone. */}
        {!former && (
          <p className="mt-1.5 text-lg text-muted">
            Count the computers that will make bills in this shop, then pick the matching card.{" "}
            <strong className="text-ink">Not sure? Choose Single PC</strong> — it suits most shops.
          </p>
        )}
      </header>
      {former && (
        <FormerCounterNote former={former}>
          Choose “Main Server + Counter” to bring the shop back on this PC.
        </FormerCounterNote>
      )}
      <form
        className="grid gap-6"
        onSubmit={(event) => {
          // Otherwise the browser would submit the form by itself and load the page anew, which
          // loses the choice.
          event.preventDefault();
          // "server" only opens the confirmation, and nothing is saved until its second button
          // calls `save`. Any other role is saved at once.
          if (choice.role === "server") setConfirming(true);
          else void save();
        }}
      >
        <fieldset className="grid gap-3 md:grid-cols-3">
          <legend className="sr-only">{HEADING}</legend>
          {ROLE_CHOICES.map((each) => (
            <ChoiceCard
              key={each.role}
              choice={each}
              isRecommended={each.role === usual}
              isChosen={each === choice}
              onChoose={() => {
                // A message left from a failed save was about the card picked before, so it goes
                // when the choice changes.
                setChoice(each);
                setError("");
              }}
            />
          ))}
        </fieldset>
        <ErrorLine>{error}</ErrorLine>
        <div className="flex flex-wrap items-center gap-4">
          <Button type="submit" size="lg" variant="main" busy={busy}>
            {busy ? "Saving…" : "Continue"}
            {!busy && <ArrowRight aria-hidden />}
          </Button>
          <span className="text-muted">
            Selected: <strong className="text-ink">{choice.title}</strong>
          </span>
        </div>
      </form>
    </StartPage>
  );
}

/**
 * The two flags are independent. On a PC without a former counter, picking the server card gives
 * it `isChosen`, while `isRecommended` stays with the single one.
 */
interface CardProps {
  choice: RoleChoice;
  isRecommended: boolean;
  isChosen: boolean;
  onChoose(): void;
}

/**
 * A real radio input carries the choice, hidden from sight but not from the keyboard or a screen
 * reader. The label around it makes the whole card clickable, and the shared name joins the cards
 * into one group for the arrow keys. The borders for checked and focused come from the `has-`
 * classes, which read the state of that input.
 */
function ChoiceCard({ choice, isRecommended, isChosen, onChoose }: CardProps) {
  const { role, icon: Icon, title, fits, points } = choice;
  const Mark = isChosen ? CircleCheck : CircleOpen;
  return (
    <label className="card flex flex-col gap-3.5 p-4.5 cursor-pointer hover:border-focus has-checked:border-focus has-checked:bg-soft has-focus-visible:outline-2 has-focus-visible:outline-offset-2 has-focus-visible:outline-focus">
      <input
        type="radio"
        name="pc-role"
        value={role}
        checked={isChosen}
        // biome-ignore lint/a11y/noAutofocus: on a new PC the arrow keys choose and the Enter key goes on, without the mouse
        autoFocus={isChosen}
        onChange={onChoose}
        className="sr-only"
      />
      <span className="flex items-center gap-3">
        <span className="round-icon">
          <Icon aria-hidden />
        </span>
        <span className="flex-1 text-lg font-strong">{title}</span>
        {isRecommended && <Badge tone="good">Recommended</Badge>}
      </span>
      <span className="flex gap-2 font-semibold text-accent">
        <fits.icon size={16} className="mt-px flex-none" aria-hidden />
        {fits.text}
      </span>
      <span className="grid gap-2 text-pretty text-muted">
        {points.map((point) => (
          <span key={point.text} className="flex gap-2">
            <point.icon size={16} className="mt-px flex-none" aria-hidden />
            {point.text}
          </span>
        ))}
      </span>
      <span className="mt-auto flex items-center gap-2 pt-1 font-semibold">
        <Mark size={18} className={isChosen ? "text-accent" : "text-muted"} aria-hidden />
        {isChosen ? "Selected" : "Select this setup"}
      </span>
    </label>
  );
}

/**
 * The numbers on screen come from the position in this list, so its order is the order of the
 * work. The texts are the React keys and must differ from each other.
 */
const SERVER_STEPS = [
  { icon: Settings, text: "Enter the shop details and create the administrator." },
  { icon: Server, text: "Open Settings → System and follow the checklist of the shop server." },
  { icon: Network, text: "Approve each additional counter on this PC." },
];

/**
 * Only the last paragraph depends on `former`: a PC that was a counter reads what comes back to
 * it, any other PC reads that the step is final.
 */
function ServerWarning({ former }: Pick<Props, "former">) {
  return (
    <>
      <header className="flex items-center gap-3.5">
        <span className="round-icon">
          <Server aria-hidden />
        </span>
        <div>
          <h1 className="text-2xl font-heavy tracking-tight">Set up this PC as the Main Server?</h1>
          <p className="mt-1 text-muted">
            This PC makes bills and keeps the shop's data. More counters can be added later.
          </p>
        </div>
      </header>
      <ol className="card grid gap-3 p-4.5">
        {SERVER_STEPS.map(({ icon: Icon, text }, index) => (
          <li key={text} className="flex items-center gap-3">
            <Icon size={18} className="flex-none text-accent" aria-hidden />
            {index + 1}. {text}
          </li>
        ))}
      </ol>
      {former ? (
        <p>The checklist also brings back all that “{former.counterId}” had. No other PC is needed for it.</p>
      ) : (
        <p className="rounded-lg bg-warn-soft px-3.5 py-3 text-warn">
          <strong>Choose this only if other billing computers will connect to this PC.</strong> A Main Server cannot be
          changed back to a Single PC later. If this shop has only one billing computer, go back and choose Single PC.
        </p>
      )}
    </>
  );
}
