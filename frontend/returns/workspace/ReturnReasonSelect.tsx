/*
 * Offers a fixed list of return reasons under a button, and joins a reason with its note into the
 * text to store. One state value, the highlighted place, also tells whether the list is open:
 * undefined means closed. Mouse and keys both end in choose, which reports the reason to the
 * parent, where the value lives, and closes the list. The focus stays on the button all the while,
 * so the highlighted option is named through aria-activedescendant and losing the focus closes the
 * list.
 */
import { type KeyboardEvent, useId, useState } from "react";
import { classes, PickerButton } from "../../kit";
import { returnStop } from "./returnFocus";

export const REASONS = [
  "Customer Return",
  "Damaged Product",
  "Defective Item",
  "Wrong Item",
  "Wrong Size / Color",
  "Incorrect Billing",
  "Other",
] as const;

/** What comes back for these is no goods to sell, and is counted with them all the same. */
const SPOILT: ReadonlySet<string> = new Set<(typeof REASONS)[number]>(["Damaged Product", "Defective Item"]);

/** What is stored as the reason: the chosen one, and the note behind it. */
export const reasonText = (reason: string, note: string): string =>
  note.trim() ? `${reason}: ${note.trim()}` : reason;

interface Props {
  value: string;
  onChange(reason: string): void;
}

/** Why goods come back. */
export function ReturnReasonSelect({ value, onChange }: Props) {
  const id = useId();
  /** The highlighted reason while the list is open. */
  const [active, setActive] = useState<number>();
  const isOpen = active !== undefined;

  // Opens at the current reason. A value that is not in the list gives -1, which is raised to 0,
  // so the first reason is highlighted.
  const open = () => setActive(Math.max(0, (REASONS as readonly string[]).indexOf(value)));
  const close = () => setActive(undefined);
  const choose = (place: number) => {
    onChange(REASONS[place] ?? value);
    close();
  };

  const pressKey = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing) return;
    const { key } = event;
    const last = REASONS.length - 1;
    // Returns before preventDefault: the list closes without a choice, and this handler does not
    // hold up the move to the next control.
    if (key === "Tab") return close();
    if (key === "Enter" || key === " ") {
      // A held key repeats. Without this check Enter would open the list, choose and open it again
      // in turn.
      if (!event.repeat) isOpen ? choose(active) : open();
    } else if (key === "ArrowDown" || key === "ArrowUp") {
      // The highlight stops at both ends: of the seven reasons, Down at place 6 stays at 6 and Up
      // at 0 stays at 0.
      if (isOpen) setActive(key === "ArrowDown" ? Math.min(active + 1, last) : Math.max(active - 1, 0));
      else open();
    } else if (isOpen && key === "Escape") close();
    else if (isOpen && (key === "Home" || key === "End")) setActive(key === "Home" ? 0 : last);
    else return;
    // Only keys that were used get here. Otherwise Enter would also click the button and undo the
    // change, and an Escape meant for the list would reach the handlers further out.
    event.preventDefault();
    event.stopPropagation();
  };

  return (
    <>
      <div className="relative">
        <PickerButton
          isOpen={isOpen}
          aria-haspopup="listbox"
          aria-controls={isOpen ? id : undefined}
          aria-activedescendant={isOpen ? `${id}${active}` : undefined}
          aria-label={`Return reason: ${value}`}
          {...returnStop("reason")}
          onClick={isOpen ? close : open}
          onBlur={close}
          onKeyDown={pressKey}
        >
          <span className="truncate">{value}</span>
        </PickerButton>
        {isOpen && (
          <div
            id={id}
            role="listbox"
            aria-label="Return reasons"
            className="choice-list absolute inset-x-0 top-full mt-1"
            // The button keeps the focus.
            onMouseDown={(event) => event.preventDefault()}
          >
            {REASONS.map((reason, place) => (
              <div
                key={reason}
                id={`${id}${place}`}
                role="option"
                tabIndex={-1}
                aria-selected={reason === value}
                className={classes("choice", place === active && "bg-soft", reason === value && "font-bold")}
                onMouseMove={() => setActive(place)}
                onMouseDown={(event) => event.button === 0 && choose(place)}
              >
                {reason === value ? `${reason} ✓` : reason}
              </div>
            ))}
          </div>
        )}
      </div>
      {SPOILT.has(value) && (
        <p className="mt-1 text-sm text-warn">
          It still goes back into stock. If nobody can buy it, write it off in Inventory: Actions, Report Damage.
        </p>
      )}
    </>
  );
}
