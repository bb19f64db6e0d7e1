import type { ComponentProps } from "react";
import { classes } from "./classes";
import { Field, type FieldTexts } from "./Field";

/** One line of text with its label; takes every option of an input. */
export function TextField({ label, hint, error, className, ...input }: FieldTexts & ComponentProps<"input">) {
  return (
    <Field label={label} hint={hint} error={error}>
      {(wiring) => (
        <input type="text" autoComplete="off" {...input} {...wiring} className={classes("control", className)} />
      )}
    </Field>
  );
}
