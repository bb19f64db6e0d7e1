/*
 * Puts a textarea into a `Field` and hands on its text instead of the event. A caller's attributes
 * can replace the three rows and `aria-required`, but not what `Field` wires in, which is spread
 * after them.
 */
import type { ComponentProps } from "react";
import { classes } from "../classes";
import { Field, type FieldTexts } from "./Field";

interface Props extends FieldTexts, Omit<ComponentProps<"textarea">, keyof FieldTexts | "value" | "onChange"> {
  value: string;
  onChange(text: string): void;
}

/** Several lines of text. */
export function TextAreaField({ label, hideLabel, hint, error, required, onChange, className, ...area }: Props) {
  return (
    <Field {...{ label, hideLabel, hint, error, required }}>
      {(wiring) => (
        <textarea
          rows={3}
          aria-required={required}
          {...area}
          {...wiring}
          onChange={(event) => onChange(event.currentTarget.value)}
          className={classes("control", className)}
        />
      )}
    </Field>
  );
}
