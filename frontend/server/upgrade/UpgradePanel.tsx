/*
 * Offers the upgrade, asks before it begins and then leads through its steps in a large popup.
 * `UpgradePanel` holds the state that has to outlive the popup: the review, the way back and the
 * part of the last step. The stage in the view decides whether an upgrade is active, and `stepOf`
 * turns it into the step to show. The same step content goes into the popup or, once that is
 * closed, onto the page. Every action runs through the one shared panel, which also carries
 * progress and errors.
 */
import { RefreshCw, ServerCog } from "lucide-react";
import { type ReactNode, type Ref, useLayoutEffect, useRef, useState } from "react";
import type { UpgradeView } from "../../../shared/bridge/upgradeOperations";
import { onHold } from "../../../shared/events/heldOrders";
import type { HeldOrder } from "../../../shared/records/heldOrder";
import { useStoredState } from "../../core/store/storedState";
import { Button, ConfirmationCard, classes, FormPopup, FormSection, PopupButtons } from "../../kit";
import { PanelButton } from "../panel/PanelButton";
import { PanelNote } from "../panel/PanelNote";
import { shopChannel } from "../panel/shopChannel";
import type { Panel } from "../panel/usePanel";
import { UpgradeStep } from "./UpgradeStep";
import { stepOf, sumLines, UPGRADE_STEPS, WAITS_FOR } from "./upgradeSteps";
import { useTransferReview } from "./useTransferReview";

/**
 * The props shared by the components of the upgrade. They all work on the same panel, so an action
 * started in one of them shows as busy in the others.
 */
export interface UpgradeProps {
  panel: Panel<UpgradeView>;
  /**
   * The state of the panel, passed on its own because the caller has already made sure that it
   * exists.
   */
  view: UpgradeView;
}

const TITLE = "Upgrade to Server + Main PC";
const WAITING = "Please wait for the current step to finish…";

/** The way from a single PC to a server. Once it has begun, it takes the whole window: the shop can't sell meanwhile. */
export function UpgradePanel({ panel, view }: UpgradeProps) {
  // These states and the review live here and not in the step. Closing the popup moves the step to
  // another place in the tree, where React mounts it anew and would lose whatever it held itself.
  const [isAsked, ask] = useState(false);
  const [isClosed, setClosed] = useState(false);
  const [wentBack, goBack] = useState(false);
  const [part, showPart] = useState(0);
  const review = useTransferReview(panel);
  // A stage without an entry in `WAITS_FOR` has nothing under way, so the start button is shown in
  // place of "Resume upgrade".
  const isActive = WAITS_FOR[view.stage] !== undefined;
  // `isClosed` begins as false, so an upgrade that is active when this is mounted opens its popup
  // at once.
  const isOpen = isActive && !isClosed;
  const step = stepOf(view, wentBack);
  // Made once and placed in one of two spots. The page takes it when the popup is closed and the
  // popup when it is open, and these conditions exclude each other, so the step is never mounted
  // twice.
  const work = <UpgradeStep {...{ panel, view, step, review, goBack, part, showPart }} />;
  return (
    <>
      <FormSection icon={ServerCog} title={TITLE}>
        <p className="text-muted">
          Use this PC as the shop server and billing PC. Add extra counters later. Your existing shop records and
          reviewed business details move to PostgreSQL.
        </p>
        {isActive && (
          <p className="text-warn">
            Upgrade in progress. Billing and local changes are paused until you finish or cancel it.
          </p>
        )}
        <div className="flex flex-wrap gap-2">
          {isActive ? (
            <Button variant="main" onClick={() => setClosed(false)}>
              Resume upgrade
            </Button>
          ) : (
            <PanelButton panel={panel} action="begin" variant="main" onClick={() => ask(true)}>
              Start upgrade
            </PanelButton>
          )}
          <PanelButton panel={panel} action="status" icon={RefreshCw} onClick={panel.refresh}>
            Refresh upgrade status
          </PanelButton>
        </div>
        {isActive && isClosed && work}
        {!isOpen && <PanelNote panel={panel} waiting={WAITING} />}
      </FormSection>
      {isOpen && (
        <UpgradeWizard panel={panel} view={view} step={step} part={part} onClose={() => setClosed(true)}>
          {work}
        </UpgradeWizard>
      )}
      {isAsked && (
        <BeginQuestion
          onConfirm={() => {
            // The question goes away before the request starts. Clearing `isClosed` matters when
            // an earlier upgrade was closed and then cancelled: the new one would otherwise begin
            // with its popup hidden.
            ask(false);
            setClosed(false);
            // The promise is not awaited here; progress shows through the panel while the backup
            // is made.
            void panel.act("begin", () => shopChannel().upgrade({ op: "begin" }));
          }}
          onCancel={() => ask(false)}
        />
      )}
    </>
  );
}

interface WizardProps extends UpgradeProps {
  /**
   * Counted from 0, so the popup shows `step + 1`: step 2 reads "Step 3".
   */
  step: number;
  /** Of the last step. */
  part: number;
  /**
   * Hides the popup and nothing more. The upgrade stays active and billing stays paused.
   */
  onClose(): void;
  children: ReactNode;
}

/** What stands around the current step while it has the whole window. */
function UpgradeWizard({ panel, view, step, part, onClose, children }: WizardProps) {
  // The popup is drawn for active stages only, which is why `WAITS_FOR[stage]` has a text to show
  // below.
  const { stage, verification, profile } = view;
  const steps = useRef<HTMLOListElement>(null);
  // Holds the step and part last shown, starting with those at mounting. The first run of the
  // effect finds no difference and leaves the focus where the popup put it.
  const shown = useRef(`${step} ${part}`);
  // The button that led on stood at the end of a long page: the next one is read from its beginning.
  useLayoutEffect(() => {
    // Both numbers are compared as one text, so a new part within the last step counts as a move
    // as well: "4 0" to "4 1" sets the focus, while a render with the same pair does not.
    if (shown.current === `${step} ${part}`) return;
    shown.current = `${step} ${part}`;
    steps.current?.focus();
  }, [step, part]);
  // Cancelling is offered until the stage is "committing" or "pairing", since there is no way back
  // to a single PC after the switch is confirmed. Step 0 has its own button here that sends
  // "begin" again, as `UpgradeStep` draws nothing for it. The verified sums stay visible from step
  // 3 on.
  return (
    <FormPopup
      icon={ServerCog}
      size="lg"
      title={TITLE}
      note={`Step ${step + 1} of ${UPGRADE_STEPS.length}: ${UPGRADE_STEPS[step]}`}
      footer={
        <>
          <div className="flex-none px-4 pb-3 has-[p:empty]:hidden">
            <PanelNote panel={panel} waiting={WAITING} />
          </div>
          <PopupButtons>
            {stage !== "committing" && stage !== "pairing" && (
              <PanelButton
                panel={panel}
                action="cancel"
                onClick={() => panel.act("cancel", () => shopChannel().upgrade({ op: "cancel" }))}
              >
                Cancel upgrade and keep using Single PC
              </PanelButton>
            )}
            <Button onClick={onClose}>Close, continue later</Button>
          </PopupButtons>
        </>
      }
    >
      <StepList current={step} ref={steps} />
      <p className="rounded-lg bg-warn-soft px-3 py-2 text-warn">
        Billing and local changes are paused. {WAITS_FOR[stage]}. You can close and reopen Kavro POS to resume here.
      </p>
      {step === 0 && (
        <>
          <p>
            Save unfinished work and close other work tabs first. You will choose a backup folder; another drive is
            recommended.
          </p>
          <PanelButton
            panel={panel}
            action="begin"
            variant="main"
            className="justify-self-start"
            onClick={() => panel.act("begin", () => shopChannel().upgrade({ op: "begin" }))}
          >
            Create verified safety backup
          </PanelButton>
        </>
      )}
      {step >= 3 && verification && (
        <section className="form-section">
          <h3 className="font-strong">Verified counts and totals</h3>
          <dl className="grid grid-cols-[1fr_auto] gap-x-6 gap-y-1">
            {sumLines(verification.sums, profile?.biz_currency).map(([label, value]) => (
              <div key={label} className="contents">
                <dt>{label}:</dt>
                <dd className="text-right font-semibold">{value}</dd>
              </div>
            ))}
          </dl>
        </section>
      )}
      {children}
    </FormPopup>
  );
}

/**
 * The list can take the focus from code through `ref`. Its `tabIndex` of -1 allows that and still
 * keeps it out of the Tab order.
 */
function StepList({ current, ref }: { current: number; ref: Ref<HTMLOListElement> }) {
  // Steps before the current one get a check mark and the others their number. With `current` at
  // 2, the first two are checked, the third reads "3." and is marked as the current step, and the
  // first three have the highlighted border.
  return (
    <ol ref={ref} tabIndex={-1} aria-label="Upgrade steps" className="grid grid-cols-5 gap-2 outline-none">
      {UPGRADE_STEPS.map((name, index) => (
        <li
          key={name}
          aria-current={index === current ? "step" : undefined}
          className={classes(
            "border-t-3 pt-1.5 text-sm font-semibold",
            index <= current ? "border-focus" : "border-border text-muted",
          )}
        >
          {index < current ? "✓" : `${index + 1}.`} {name}
        </li>
      ))}
    </ol>
  );
}

/**
 * Each sentence is also the React key of its list item, so no two may be the same.
 */
const BEFORE_YOU_BEGIN = [
  "Billing and local changes stay paused until the upgrade is finished or cancelled.",
  "You will choose a backup folder (another drive is recommended). A verified encrypted backup, product photos and a separate original SQLite copy are kept.",
  "A RECOVERY-KEY.txt file is saved beside the backup. Move it to a USB drive or another safe place, away from the backup.",
  "Save unfinished work and close other work tabs first.",
];

/**
 * One constant for all renders, because an array written in the call would be a new object each
 * time.
 */
const NONE: readonly HeldOrder[] = [];

function BeginQuestion({ onConfirm, onCancel }: { onConfirm(): void; onCancel(): void }) {
  // Bills on hold are counted for the notice alone and do not stop the upgrade from starting.
  const held = onHold(useStoredState("pos_held_orders", NONE)[0]).length;
  // The card is given the declining button as its focus target, so a hasty press of Enter does not
  // begin the upgrade.
  const notNow = useRef<HTMLButtonElement>(null);
  return (
    <ConfirmationCard
      icon={ServerCog}
      title="Make this PC the shop server?"
      focusRef={notNow}
      wide
      onCancel={onCancel}
      actions={
        <>
          <Button ref={notNow} onClick={onCancel}>
            Not now
          </Button>
          <Button variant="main" onClick={onConfirm}>
            Yes, start upgrade
          </Button>
        </>
      }
    >
      <ul className="grid list-disc gap-1.5 pl-5">
        {BEFORE_YOU_BEGIN.map((point) => (
          <li key={point}>{point}</li>
        ))}
        {held > 0 && (
          <li>
            {held === 1
              ? "1 bill is on hold. It can be sold again after the upgrade."
              : `${held} bills are on hold. They can be sold again after the upgrade.`}
          </li>
        )}
      </ul>
    </ConfirmationCard>
  );
}
