import type { ComponentProps } from "react";
import { classes } from "./classes";
import { Field, type FieldTexts } from "./Field";

/** A choice list with its label; the choices are `<option>`s. */
export function SelectField({ label, hint, error, className, ...select }: FieldTexts & ComponentProps<"select">) {
  return (
    <Field label={label} hint={hint} error={error}>
      {(wiring) => <select {...select} {...wiring} className={classes("control", className)} />}
    </Field>
  );
}
