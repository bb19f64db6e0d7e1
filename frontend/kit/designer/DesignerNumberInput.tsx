import { type ComponentProps, useEffect, useEffectEvent, useRef, useState } from "react";
import { classes } from "../classes";

type Input = Omit<ComponentProps<"input">, "type" | "value" | "onChange" | "min" | "max" | "step">;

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
 * nothing; once the box is left it shows what its owner holds.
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
  /** Only while the box has the focus. */
  const [typed, setTyped] = useState<string>();
  const isEntered = typed !== undefined;
  const isRefused = isEntered && typed !== "" && numberWithin(typed, min, max) === undefined;

  const type = (text: string, isMalformed: boolean) => {
    setTyped(text);
    const number = numberWithin(text, min, max);
    if (number !== undefined || (text === "" && allowEmpty && !isMalformed)) onValueChange(number);
  };
  const showValue = (text: string | undefined) => {
    // What is no number at all has no text that could be replaced.
    if (box.current?.validity.badInput) box.current.value = "";
    setTyped(text);
  };

  // Ahead of everything else that listens for Escape: the dialog around the box stays open.
  const pressEscape = useEffectEvent((event: KeyboardEvent) => {
    if (event.key !== "Escape" || event.target !== box.current || event.isComposing) return;
    event.preventDefault();
    event.stopPropagation();
    showValue(textOf(value));
  });
  useEffect(() => {
    if (!isEntered) return;
    window.addEventListener("keydown", pressEscape, { capture: true });
    return () => window.removeEventListener("keydown", pressEscape, { capture: true });
  }, [isEntered]);

  return (
    <input
      title={`${min} to ${max}${allowEmpty ? "; blank = Auto" : ""}`}
      {...input}
      ref={box}
      type="number"
      inputMode="decimal"
      min={min}
      max={max}
      step={step}
      value={typed ?? textOf(value)}
      aria-invalid={isRefused || undefined}
      className={classes(
        "control control-sm text-right aria-invalid:ring-2 aria-invalid:ring-bad",
        // The browser draws its arrows on black in a dark theme.
        "[&::-webkit-inner-spin-button]:ml-1 [&::-webkit-inner-spin-button]:inline-block",
        "[&::-webkit-inner-spin-button]:opacity-100",
        "dark:[&::-webkit-inner-spin-button]:mix-blend-screen",
        className,
      )}
      onChange={({ currentTarget }) => type(currentTarget.value, currentTarget.validity.badInput)}
      // Scrolling the panel must not change a measure.
      onWheel={(event) => event.currentTarget.blur()}
      onFocus={(event) => {
        setTyped(textOf(value ?? resolveEmptyOnFocus?.()));
        onFocus?.(event);
      }}
      onBlur={(event) => {
        showValue(undefined);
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
  );
}

const textOf = (value: number | undefined) => (value === undefined ? "" : String(value));

function numberWithin(text: string, min: number, max: number): number | undefined {
  const number = text.trim() === "" ? Number.NaN : Number(text);
  return number >= min && number <= max ? number : undefined;
}
