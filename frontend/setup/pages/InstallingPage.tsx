/*
 * Shows how the installation stands, as one of three views chosen from the `installation` object
 * on every render: the progress, the refusal or the summary. Nothing is installed from here; the
 * buttons of the refusal and the countdown of the summary only call back to the owner of the page.
 * The views replace each other, so each one mounts afresh when its turn comes, with its own focus
 * and its own countdown.
 */
import { ArrowLeft, Check, CircleAlert, CircleCheck, Database, RotateCcw } from "lucide-react";
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from "react";
import { BACKUPS_ARE_OFF } from "../../backup";
import { Button, classes, ErrorLine, Spinner } from "../../kit";
import { currencySymbol } from "../fields/currencies";
import type { Installation } from "../useInstallation";
import type { Answers } from "../wizardState";

/**
 * The order matters, since a task's position decides at which percentage it is ticked. The texts
 * also serve as React keys and must differ from each other.
 */
const TASKS = ["Database created", "Tables initialized", "Admin account secured", "Business settings saved"];
/** Each task counts as done after as much more of the progress. */
const PERCENT_PER_TASK = 22;

/**
 * The page holds no progress of its own; a new `installation` object is what moves it on.
 */
interface Props {
  installation: Installation;
  answers: Answers;
  onRetry(): void;
  /** Back to the fields, after a refusal. */
  onBack(): void;
  /**
   * Called by the countdown of the summary, which has no button for it.
   */
  onComplete(): void;
}

export function InstallingPage({ installation, answers, onRetry, onBack, onComplete }: Props) {
  // Reaching 100 percent isn't enough for the summary: it waits for `isDone`, so the full bar can
  // be seen for a moment first.
  if (installation.isDone) return <Summary answers={answers} onComplete={onComplete} />;
  // A retry must replace the object with one that has no `error`, or this view would stay in place
  // of the progress.
  if (installation.error) return <Refused error={installation.error} onRetry={onRetry} onBack={onBack} />;

  const { message, percent } = installation;
  return (
    <>
      <Heading
        icon={<Database size={30} aria-hidden />}
        title="Setting Up Your System"
        text="Please wait — configuring your POS installation..."
      />
      <div className="rounded-xl border border-border bg-soft p-3.5">
        <div className="mb-2 flex justify-between gap-3 font-semibold">
          <span role="status">{message || "Starting..."}</span>
          <span>{percent}%</span>
        </div>
        <div className="h-2 overflow-hidden rounded-full bg-card">
          <div
            className="h-full rounded-full bg-(image:--theme-gradient) transition-[width] duration-500"
            style={{ width: `${percent}%` }}
          />
        </div>
      </div>
      <ul className="grid gap-1">
        {TASKS.map((task, index) => {
          // The first task needs 22 percent and the fourth 88. At 65 percent two are ticked, as
          // the third needs 66; at 88 all four are, before the bar is full. A retry that starts
          // from 0 unticks them all.
          const isDone = percent >= PERCENT_PER_TASK * (index + 1);
          return (
            <li key={task} className={classes("flex h-8 items-center gap-2.5", !isDone && "text-muted")}>
              <span
                className={classes(
                  "grid size-5 place-items-center rounded-full border",
                  isDone ? "border-transparent bg-good text-card" : "border-input",
                )}
              >
                {isDone && <Check size={12} strokeWidth={3.5} aria-hidden />}
              </span>
              <span className="flex-1">{task}</span>
              {isDone && <span className="font-semibold text-good">Done</span>}
            </li>
          );
        })}
      </ul>
    </>
  );
}

function Heading({ icon, title, text }: { icon: ReactNode; title: string; text: ReactNode }) {
  return (
    <header className="grid justify-items-center gap-1.5 pt-3 text-center">
      <span className="mb-1.5 grid size-16 place-items-center rounded-2xl bg-soft text-accent">{icon}</span>
      <h1 className="text-2xl font-heavy tracking-tight">{title}</h1>
      <p className="text-muted text-pretty">{text}</p>
    </header>
  );
}

function Refused({ error, onRetry, onBack }: { error: string; onRetry(): void; onBack(): void }) {
  const retryButton = useRef<HTMLButtonElement>(null);
  // Runs once per mount, so the keyboard lands on "Try again" as soon as the refusal appears. A
  // retry that fails again mounts this view anew and moves the focus there again.
  useEffect(() => retryButton.current?.focus(), []);
  return (
    <>
      <Heading
        icon={<CircleAlert size={30} className="text-bad" aria-hidden />}
        title="The shop is not set up yet"
        text="What you typed is still here. Try again, or go back and change it."
      />
      <ErrorLine className="py-3 text-center">{error}</ErrorLine>
      <div className="flex flex-row-reverse gap-2.5">
        <Button ref={retryButton} variant="main" icon={RotateCcw} onClick={onRetry} className="min-h-10 flex-1">
          Try again
        </Button>
        <Button icon={ArrowLeft} onClick={onBack} className="min-h-10 flex-1">
          Go Back
        </Button>
      </div>
    </>
  );
}

function Summary({ answers, onComplete }: { answers: Answers; onComplete(): void }) {
  const { shopName, ownerName, adminUsername, currency, dbPath } = answers;
  // The countdown starts when the summary first appears, which gives four seconds to read it.
  const secondsLeft = useCountdown(4, onComplete);
  // The labels are the keys of the rows below, so no two may be the same.
  const rows = [
    ["Business", shopName],
    ["Owner", ownerName],
    ["Currency", `${currency} (${currencySymbol(currency)})`],
    ["Backup folder", dbPath],
  ];
  return (
    <>
      <Heading
        icon={<CircleCheck size={32} className="text-good" aria-hidden />}
        title="Setup Complete!"
        text={
          <>
            <strong className="text-ink">{shopName}</strong> has been configured successfully. Admin account{" "}
            <code className="rounded-md bg-soft px-1.5 py-0.5 text-ink">{adminUsername}</code> is ready.
          </>
        }
      />
      <dl className="rounded-xl border border-border">
        {rows.map(([label, value]) => (
          <div key={label} className="flex justify-between gap-4 border-line px-3.5 py-2 not-first:border-t">
            <dt className="text-muted">{label}</dt>
            <dd className="max-w-3/5 truncate font-semibold">{value}</dd>
          </div>
        ))}
      </dl>
      <p className="text-center text-pretty">{BACKUPS_ARE_OFF}</p>
      <p className="flex items-center justify-center gap-2 pb-1 text-muted">
        <Spinner />
        Redirecting in {secondsLeft}s...
      </p>
    </>
  );
}

/** Counts the seconds down and calls `onEnd` once there is none left. */
function useCountdown(seconds: number, onEnd: () => void): number {
  // `seconds` counts only at the first render; another value later doesn't restart the countdown.
  const [left, setLeft] = useState(seconds);
  // Gives the effect the newest `onEnd` without making it a dependency. As a dependency, a
  // callback created anew on each render would restart the running second every time.
  const end = useEffectEvent(onEnd);
  useEffect(() => {
    if (left === 0) {
      end();
      return;
    }
    // One timeout per second, each started by the change of `left`: from 4 it goes to 3, 2, 1 and
    // 0, and the run at 0 calls `end` instead of starting another.
    const second = setTimeout(() => setLeft(left - 1), 1_000);
    // Stops the pending second when the summary is unmounted, so `onEnd` isn't called after the
    // page has gone.
    return () => clearTimeout(second);
  }, [left]);
  return left;
}
