/*
 * Draws the frame around a wizard page: the row of steps on top, and below it a scrolling area
 * with one card that holds the banner and the fields passed in as children. The place of `step` in
 * WIZARD_STEPS drives it all. StepFrame looks it up once, takes the colours and the banner from
 * that entry, and passes the index on to StepList, which compares it with each entry's own index.
 * When the step changes, an effect resets the scroll position and moves the keyboard focus.
 */
import { Check, ChevronRight } from "lucide-react";
import { Fragment, type ReactNode, type Ref, useLayoutEffect, useRef } from "react";
import { classes } from "../kit";
import { WIZARD_STEPS } from "./steps";
import { toneStyle } from "./tone";
import type { Step } from "./wizardState";

interface Props {
  step: Step;
  /** The part of the page that scrolls. */
  areaRef: Ref<HTMLElement>;
  children: ReactNode;
}

/** The list of steps, and the present one on its card. */
export function StepFrame({ step, areaRef, children }: Props) {
  // A step that is not on the list gives -1. The lookup below then falls back to an empty object,
  // so the card shows its children without a banner, and StepList draws every step as still to
  // come.
  const current = WIZARD_STEPS.findIndex((each) => each.step === step);
  const { colours = [], banner } = WIZARD_STEPS[current] ?? {};
  const card = useRef<HTMLElement>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: every step starts at its top
  useLayoutEffect(() => {
    // The card's parent is the scrolling area. It is reached through the card because `areaRef`
    // belongs to the caller and may be a function, which has no `current` to read. A layout effect
    // runs before the browser paints, so the new step is not seen at the old scroll position.
    card.current?.parentElement?.scrollTo(0, 0);
    // Without `preventScroll` the focus could undo the scroll to the top. A step with no marked
    // field leaves the focus where it is.
    card.current?.querySelector<HTMLElement>("[data-first-field]")?.focus({ preventScroll: true });
  }, [step]);

  // The total in the banner is one less than the number of entries: with five entries, the second
  // reads "Step 2 of 4".
  return (
    <>
      <StepList current={current} />
      <main ref={areaRef} className="min-h-0 flex-1 overflow-y-auto px-4 py-4">
        <section
          ref={card}
          style={toneStyle(colours[0] ?? "", colours[1])}
          className="toned card mx-auto w-full max-w-3xl overflow-hidden"
        >
          {banner && (
            <header className="flex items-center gap-3.5 bg-(image:--theme-gradient) px-5 py-3 text-white">
              <span className="grid size-10 flex-none place-items-center rounded-xl bg-white/18">
                <banner.icon size={20} aria-hidden />
              </span>
              <div>
                <p className="text-2xs font-strong tracking-widest uppercase">
                  Step {current + 1} of {WIZARD_STEPS.length - 1}
                </p>
                <h1 className="text-xl font-heavy tracking-tight">{banner.title}</h1>
                <p className="text-sm">{banner.line}</p>
              </div>
            </header>
          )}
          <div className="grid gap-3.5 px-5 py-4">{children}</div>
        </section>
      </main>
    </>
  );
}

function StepList({ current }: { current: number }) {
  return (
    <header className="flex-none border-b border-border bg-card px-4 py-2.5">
      <ol className="mx-auto flex max-w-3xl items-start justify-between">
        {WIZARD_STEPS.map(({ label, icon: Icon, colours }, index) => {
          // With `current` at 2, entries 0 and 1 are done, 2 is the present one and 3 is still to
          // come. The connector in front of entry 2 is green already, because it tells about entry
          // 1.
          const isDone = index < current;
          const isCurrent = index === current;
          return (
            <Fragment key={label}>
              {index > 0 && <Connector isDone={index <= current} />}
              <li
                aria-current={isCurrent ? "step" : undefined}
                style={toneStyle(colours[0], colours[1])}
                className="toned grid flex-none justify-items-center gap-1 sm:w-24"
              >
                <span
                  className={classes(
                    "grid size-8 place-items-center rounded-full",
                    isDone && "bg-good text-card",
                    isCurrent && "bg-(image:--theme-gradient) text-white ring-4 ring-(--tone)/18",
                    index > current && "bg-soft text-muted",
                  )}
                >
                  {isDone ? <Check size={16} strokeWidth={3} aria-hidden /> : <Icon size={16} aria-hidden />}
                </span>
                <span
                  className={classes(
                    "text-sm whitespace-nowrap max-sm:sr-only",
                    isDone && "font-semibold text-good",
                    isCurrent && "font-strong text-accent",
                    index > current && "text-muted",
                  )}
                >
                  {label}
                  {isDone && <span className="sr-only"> – done</span>}
                </span>
              </li>
            </Fragment>
          );
        })}
      </ol>
    </header>
  );
}

/** Green once the step before it is done. */
function Connector({ isDone }: { isDone: boolean }) {
  // A connector is an item of the same list as the steps, so it is hidden from screen readers,
  // which would otherwise count it as a step.
  return (
    <li aria-hidden className={classes("flex h-8 flex-1 items-center gap-1", isDone ? "text-good" : "text-muted")}>
      <span className="h-0.5 flex-1 rounded-full bg-current opacity-35" />
      <ChevronRight size={14} className="flex-none" />
      <span className="h-0.5 flex-1 rounded-full bg-current opacity-35" />
    </li>
  );
}
