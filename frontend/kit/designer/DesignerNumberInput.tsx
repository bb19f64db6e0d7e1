import { ChevronDown, ChevronUp } from "lucide-react";
import { type ComponentProps, useEffect, useEffectEvent, useRef, useState } from "react";
import { classes } from "../classes";
import { NumberBox, steppedNumber, UnreadNote } from "../fields/NumberBox";
import { isUnread } from "../fields/useTypedNumber";

type Input = Omit<ComponentProps<typeof NumberBox>, "value" | "onType" | "min" | "max" | "step">;

interface Props extends Input {
  /** Nothing shows an empty box. */
  value: number | undefined;
  min: number;
  max: number;
  step?: number;
  /** An emptied box is a choice too: "Auto", which the owner hears of as nothing. */
  allowEmpty?: boolean;
  onValueChange(value: number | undefined): void;
  /** What somebody who enters the empty box starts from. */
  resolveEmptyOnFocus?(): number | undefined;
}

/**
 * A measure of a design. Every number within the bounds is handed on as it is typed, anything else is marked and changes
 * nothing; once the box is left it shows what its owner holds. Only what is no number stays, so that a save can stop at it.
 */
export function DesignerNumberInput({
  value,
  min,
  max,
  step = 1,
  allowEmpty = false,
  onValueChange,
  resolveEmptyOnFocus,
  className,
  onFocus,
  onBlur,
  onKeyDown,
  ...input
}: Props) {
  const box = useRef<HTMLInputElement>(null);
  /** Only while the box has the focus, or what is no number in it. */
  const [typed, setTyped] = useState<string>();
  const isEntered = typed !== undefined;
  const isRefused = isEntered && typed !== "" && numberWithin(typed, min, max) === undefined;

  const type = (text: string) => {
    setTyped(text);
    const number = numberWithin(text, min, max);
    if (number !== undefined || (text === "" && allowEmpty)) onValueChange(number);
  };
  const shown = typed ?? textOf(value);
  const stepBy = (direction: number) => {
    box.current?.focus();
    if (!isUnread(shown)) type(steppedNumber(shown, direction, { min, max, step }));
  };

  // Ahead of everything else that listens for Escape: the dialog around the box stays open.
  const pressEscape = useEffectEvent((event: KeyboardEvent) => {
    if (event.key !== "Escape" || event.target !== box.current || event.isComposing) return;
    event.preventDefault();
    event.stopPropagation();
    setTyped(textOf(value));
  });
  useEffect(() => {
    if (!isEntered) return;
    window.addEventListener("keydown", pressEscape, { capture: true });
    return () => window.removeEventListener("keydown", pressEscape, { capture: true });
  }, [isEntered]);

  return (
    <span className={classes("relative block", className)}>
      <NumberBox
        title={`${min} to ${max}${allowEmpty ? "; blank = Auto" : ""}`}
        {...input}
        ref={box}
        min={min}
        max={max}
        step={step}
        value={shown}
        aria-invalid={isRefused || undefined}
        className="control control-sm pr-6 text-right aria-invalid:ring-2 aria-invalid:ring-bad"
        onType={type}
        onFocus={(event) => {
          if (!isUnread(typed)) setTyped(textOf(value ?? resolveEmptyOnFocus?.()));
          onFocus?.(event);
        }}
        onBlur={(event) => {
          if (!isUnread(typed)) setTyped(undefined);
          onBlur?.(event);
        }}
        onKeyDown={(event) => {
          if (event.key === "Enter") {
            event.preventDefault();
            event.currentTarget.blur();
          }
          onKeyDown?.(event);
        }}
      />
      <span aria-hidden className="absolute top-px right-1 grid h-7 text-muted">
        {[ChevronUp, ChevronDown].map((Arrow, place) => (
          <button
            key={place === 0 ? "up" : "down"}
            type="button"
            tabIndex={-1}
            disabled={input.disabled}
            className="grid place-items-center"
            // The cursor stays in the box.
            onMouseDown={(event) => event.preventDefault()}
            onClick={() => stepBy(place === 0 ? 1 : -1)}
          >
            <Arrow className="size-3" />
          </button>
        ))}
      </span>
      <UnreadNote text={typed} />
    </span>
  );
}

const textOf = (value: number | undefined) => (value === undefined ? "" : String(value));

function numberWithin(text: string, min: number, max: number): number | undefined {
  const number = text.trim() === "" ? Number.NaN : Number(text);
  return number >= min && number <= max ? number : undefined;
}
