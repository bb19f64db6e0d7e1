/*
 * Draws two buttons that switch a return between part of the bill and all of it. The parent holds
 * the choice; a click or an arrow key only reports the new one through `onChange` and then moves
 * the focus. A click sends the focus on to the return details, while an arrow key keeps it within
 * the pair.
 */
import type { KeyboardEvent } from "react";
import { focusReturnDetails } from "./returnFocus";
import type { Extent } from "./useChosenLines";

const CHOICES = [
  { extent: "partial", text: "Partial Return" },
  { extent: "full", text: "Full Return" },
] as const;

interface Props {
  value: Extent;
  onChange(extent: Extent): void;
}

/** Whether some or all of the bill comes back. A press begins the quantities anew, also on the chosen one. */
export function ReturnExtent({ value, onChange }: Props) {
  const pressKey = (event: KeyboardEvent<HTMLButtonElement>, other: Extent) => {
    // Other keys keep their usual effect, so Enter and Space still click the button.
    if (event.nativeEvent.isComposing || (event.key !== "ArrowLeft" && event.key !== "ArrowRight")) return;
    event.preventDefault();
    onChange(other);
    const { previousElementSibling, nextElementSibling } = event.currentTarget;
    // Works for exactly two buttons: one sibling is null, so either arrow lands on the other
    // button.
    ((previousElementSibling ?? nextElementSibling) as HTMLElement | null)?.focus();
  };
  return (
    <fieldset aria-label="Return type" className="segments">
      {CHOICES.map(({ extent, text }) => (
        <button
          key={extent}
          type="button"
          aria-pressed={extent === value}
          className="segment"
          onClick={(event) => {
            onChange(extent);
            focusReturnDetails(event.currentTarget);
          }}
          onKeyDown={(event) => pressKey(event, extent === "full" ? "partial" : "full")}
        >
          {text}
        </button>
      ))}
    </fieldset>
  );
}
