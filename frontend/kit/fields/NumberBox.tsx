import type { ComponentProps } from "react";
import { roundQty } from "../../../shared/money/quantities";
import { isUnread, type NumberReading, useTypedNumber, whyUnread } from "./useTypedNumber";

const UNREAD = "unread";

/** Marks an input in which a number is typed, and whether its text is one. */
export const numberMark = (why: string | undefined) => ({ "data-number": why ? UNREAD : true });

/** Leads to the first box of which the text is no number; answers whether there is one, for then nothing may be saved. */
export function goToUnread(area: Element | null | undefined): boolean {
  const wrong = area?.querySelector<HTMLInputElement>(`input[data-number=${UNREAD}]`);
  const folded = wrong?.closest("details");
  if (folded) folded.open = true;
  wrong?.focus();
  return Boolean(wrong);
}

interface Steps {
  min?: number | undefined;
  max?: number | undefined;
  step?: number | "any" | undefined;
}

interface Props
  extends Steps,
    NumberReading,
    Omit<ComponentProps<"input">, keyof Steps | "type" | "value" | "onChange" | "onInput"> {
  value: string;
  /** Hears whatever is typed, also the same number again. */
  onType(text: string): void;
}

/**
 * The bare box in which a number is typed, held as text. Unlike the browser's own it shows whatever is typed behind a first
 * digit, in place of making 25 of 2,5 and 101 of 10+1: say why with an `UnreadNote`. Up and Down step the number. Where
 * none can be below zero, a minus makes it none: -3 must neither become 3 nor be forgotten.
 */
export function NumberBox({ value, isPercent, isRead, onType, min, max, step, onKeyDown, ...input }: Props) {
  const { shown, why, take } = useTypedNumber(value, onType, { isPercent, isRead, isUnsigned: Number(min) >= 0 });
  return (
    <input
      role="spinbutton"
      aria-valuenow={value === "" || Number.isNaN(Number(value)) ? undefined : Number(value)}
      aria-valuemin={min}
      aria-valuemax={max}
      inputMode="decimal"
      autoComplete="off"
      {...input}
      {...numberMark(why)}
      aria-invalid={why !== undefined || input["aria-invalid"]}
      aria-description={why}
      value={shown}
      onInput={({ currentTarget }) => take(currentTarget.value)}
      onKeyDown={(event) => {
        onKeyDown?.(event);
        const direction = { ArrowUp: 1, ArrowDown: -1 }[event.key];
        if (!direction || event.defaultPrevented || event.altKey || event.ctrlKey || event.metaKey) return;
        event.preventDefault();
        if (!Number.isNaN(Number(value))) onType(steppedNumber(value, direction, { min, max, step }));
      }}
    />
  );
}

/** A typed number one step further, within its bounds. */
export function steppedNumber(text: string, direction: number, { min, max, step = 1 }: Steps): string {
  const next = roundQty((Number(text) || 0) + direction * (step === "any" ? 1 : step));
  return String(Math.min(Math.max(next, min ?? next), max ?? Number.POSITIVE_INFINITY));
}

/** Stands below a `NumberBox` while its text is no number. */
export function UnreadNote({ text }: { text: string | undefined }) {
  return (
    isUnread(text) && (
      <span role="alert" className="number-note">
        {whyUnread(text)}
      </span>
    )
  );
}
