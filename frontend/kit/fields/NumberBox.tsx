import type { ComponentProps } from "react";
import { roundQty } from "../../../shared/money/quantities";
import { plainNumber } from "./plainNumber";
import { NUMBER_BOX } from "./selectWhole";

export const NO_FRACTION = "Write a whole number.";

/** Why a text that was typed as a number is none, and must neither be taken nor forgotten. */
export function whyUnread(text: string | undefined): string | undefined {
  if (text?.includes("*")) return "Write it without *. The article scanned next has counted once.";
  if (text?.includes("%")) return "Write the amount, not a percentage.";
  if (text?.includes(",")) return "Write it without a comma.";
  return /[/⁄]|\d[x×]\d/.test(text ?? "") ? "Write one number, such as 0.5." : undefined;
}

export const isUnread = (text: string | undefined): boolean => whyUnread(text) !== undefined;

/** Leads to the first box of which the text is no number; answers whether there is one, for then nothing may be saved. */
export function goToUnread(area: Element | null | undefined): boolean {
  const boxes = [...(area?.querySelectorAll<HTMLInputElement>(NUMBER_BOX) ?? [])];
  const wrong = boxes.find(({ value }) => isUnread(value));
  const folded = wrong?.closest("details");
  if (folded) folded.open = true;
  wrong?.focus();
  return wrong !== undefined;
}

interface Steps {
  min?: number | undefined;
  max?: number | undefined;
  step?: number | "any" | undefined;
}

interface Props extends Steps, Omit<ComponentProps<"input">, keyof Steps | "type" | "value" | "onChange" | "onInput"> {
  value: string;
  /** A percentage is typed: its sign goes without saying. */
  isPercent?: boolean;
  /** Whether a text that is no number stays in view, for an owner who can read it. */
  isRead?(text: string): boolean;
  /** Hears whatever is typed, also the same number again. */
  onType(text: string): void;
}

/** A typed text without the signs that stay in view and make it no number. */
export const withoutSigns = (text: string, isPercent = false): string =>
  text.replace(isPercent ? /[,*/⁄]/g : /[,*/⁄%]/g, "");

/** One point at most: what is typed as 2..5 would else become the number from before. */
const TYPED = /^-?\d*\.?\d*$/;

/**
 * The bare box in which a number is typed, held as text. Unlike the browser's own it shows a comma in place of dropping
 * it, which made 25 of 2,5, the stroke of 1/2, of which 12 were counted, a percent sign, without which 10% was Rs. 10, and the
 * star of a 3* that was meant for the next scan: say why with an `UnreadNote`. Up and Down step the number.
 */
export function NumberBox({ value, isPercent, isRead, onType, min, max, step, onKeyDown, ...input }: Props) {
  return (
    <input
      role="spinbutton"
      aria-valuenow={value === "" || Number.isNaN(Number(value)) ? undefined : Number(value)}
      aria-valuemin={min}
      aria-valuemax={max}
      inputMode="decimal"
      autoComplete="off"
      {...input}
      data-number
      data-percent={isPercent || undefined}
      data-amount={isRead && true}
      aria-invalid={isUnread(value) || input["aria-invalid"]}
      aria-description={whyUnread(value)}
      value={value}
      onInput={({ currentTarget }) => {
        const text = plainNumber(currentTarget.value).replace(/^[–−]/, "-");
        if (TYPED.test(withoutSigns(text, isPercent)) || isRead?.(text)) onType(text);
      }}
      onKeyDown={(event) => {
        onKeyDown?.(event);
        const direction = { ArrowUp: 1, ArrowDown: -1 }[event.key];
        if (!direction || event.defaultPrevented || event.altKey || event.ctrlKey || event.metaKey) return;
        event.preventDefault();
        if (!isUnread(value) && !Number.isNaN(Number(value)))
          onType(steppedNumber(value, direction, { min, max, step }));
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
