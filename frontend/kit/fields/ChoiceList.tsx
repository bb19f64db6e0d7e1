/*
 * Draws the open list of choices for a text box, either in the box's own container or in a portal,
 * placed by measurement. Only a slice of the rows is in the page; blank blocks above and below
 * stand for the rest, so that the list scrolls at its full height. The value and the active row
 * belong to the owner, which hears of pointing, picking and closing through callbacks.
 */
import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef } from "react";
import { createPortal } from "react-dom";
import { classes } from "../classes";
import { useVisibleRows } from "../lists/useVisibleRows";
import { choiceListPlace } from "./choiceListPlace";
import type { Choice } from "./choices";

interface Props {
  id: string;
  box: RefObject<HTMLInputElement | null>;
  /** Over the page instead of in the box's own container. */
  isFloating: boolean;
  choices: readonly Choice[];
  /** What stands in an empty list. */
  none: string;
  value: string;
  /**
   * An index into all of `choices`, not into the rows drawn.
   */
  active: number;
  /** The active one is in view, since the mouse is over it. */
  isPointed?: boolean;
  onPoint(index: number): void;
  onPick(choice: Choice): void;
  onClose(): void;
}

/** The open list of a `SearchSelect`. The box keeps the focus. */
export function ChoiceList(props: Props) {
  const { box, isFloating, onClose } = props;

  // Ahead of everything else that listens for Escape: the dialog around the box stays open.
  const pressKey = useEffectEvent((event: KeyboardEvent) => {
    // While an input method is composing, Escape belongs to it.
    if (event.key !== "Escape" || event.isComposing) return;
    event.preventDefault();
    event.stopPropagation();
    onClose();
  });
  useEffect(() => {
    window.addEventListener("keydown", pressKey, { capture: true });
    return () => window.removeEventListener("keydown", pressKey, { capture: true });
  }, []);

  if (!isFloating) return <List {...props} />;
  // A modal dialog takes the pointer from all that lies outside of it.
  return createPortal(<List {...props} />, box.current?.closest('[role="dialog"]') ?? document.body);
}

function List({ id, box, isFloating, choices, none, value, active, isPointed, onPoint, onPick, onClose }: Props) {
  const list = useRef<HTMLDivElement>(null);
  const { first, end, rowHeight } = useVisibleRows(list, choices.length);
  // `index` counts in the whole list: with `first` at 20, the fourth row drawn has 23.
  const rows = choices.slice(first, end).map((choice, place) => ({ choice, index: first + place }));

  // Runs after every render, since the box may have moved. A length left out becomes "auto", so
  // that an earlier `top` doesn't stay beside a new `bottom`.
  useLayoutEffect(() => {
    if (!isFloating || !list.current || !box.current) return;
    const { left, width, maxHeight, top, bottom } = choiceListPlace(
      box.current.getBoundingClientRect(),
      window.innerHeight,
    );
    const pixels = (length?: number) => (length === undefined ? "auto" : `${length}px`);
    Object.assign(list.current.style, {
      left: pixels(left),
      width: pixels(width),
      maxHeight: pixels(maxHeight),
      top: pixels(top),
      bottom: pixels(bottom),
    });
  });

  // Scrolls by arithmetic, since the active row may not be drawn yet. With rows of 30, a padding
  // of 8 and a view of 300 scrolled to 0, row 12 ends at 398, so the list scrolls to 98. The
  // effect above must run first: it sets the height measured here.
  useLayoutEffect(() => {
    const frame = list.current;
    if (!frame || isPointed) return;
    const padding = frame.scrollHeight - choices.length * rowHeight;
    const top = active * rowHeight;
    const bottom = top + rowHeight + padding;
    if (top < frame.scrollTop) frame.scrollTop = top;
    else if (bottom > frame.scrollTop + frame.clientHeight) frame.scrollTop = bottom - frame.clientHeight;
  }, [active, isPointed, rowHeight, choices.length]);

  // Scrolling within the list keeps it open; other scrolling could part it from the box.
  const moveAway = useEffectEvent((event: Event) => {
    if (!list.current?.contains(event.target as Node)) onClose();
  });
  // Scroll events of inner containers don't bubble, hence the capture.
  useEffect(() => {
    if (!isFloating) return;
    window.addEventListener("scroll", moveAway, { capture: true, passive: true });
    window.addEventListener("resize", onClose);
    return () => {
      window.removeEventListener("scroll", moveAway, { capture: true });
      window.removeEventListener("resize", onClose);
    };
  }, [isFloating, onClose]);

  return (
    <div
      ref={list}
      id={id}
      role="listbox"
      className={classes("choice-list", isFloating ? "fixed" : "absolute inset-x-0 top-full mt-1")}
      // A press keeps the focus in the box.
      onMouseDown={(event) => event.preventDefault()}
    >
      {choices.length === 0 && <p className="choice text-muted">{none}</p>}
      <div style={{ height: first * rowHeight }} />
      {rows.map(({ choice, index }) => (
        <div
          key={index}
          data-row
          id={`${id}${index}`}
          role="option"
          tabIndex={-1}
          aria-selected={choice.value === value}
          aria-setsize={choices.length}
          aria-posinset={index + 1}
          className={classes(
            "choice",
            index === active && "bg-soft",
            !choice.value && "text-muted",
            choice.value !== "" && choice.value === value && "font-bold",
          )}
          onMouseMove={() => onPoint(index)}
          onMouseDown={(event) => event.button === 0 && onPick(choice)}
        >
          <ChoiceText {...choice} />
        </div>
      ))}
      <div style={{ height: (choices.length - end) * rowHeight }} />
    </div>
  );
}

/**
 * `tail` counts the characters kept apart at the end: with 4, "Blue paint 5 l" splits into "Blue
 * paint" and " 5 l". Zero has to return early, as `slice(0, -0)` is empty.
 */
function ChoiceText({ label, tail }: Choice) {
  if (!tail) return label;
  return (
    <span className="flex whitespace-pre">
      <span className="truncate">{label.slice(0, -tail)}</span>
      <span className="max-w-3/5 flex-none overflow-hidden text-ellipsis">{label.slice(-tail)}</span>
    </span>
  );
}
