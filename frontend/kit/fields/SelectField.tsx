/*
 * Joins a `Field`, which gets the label, hint and error, with an `IconSelect` inside it. What
 * `Field` wires in is spread after the caller's attributes, so these can't replace it.
 */
import type { ComponentProps } from "react";
import { Field, type FieldTexts } from "./Field";
import { IconSelect } from "./iconFields";

interface Props<Value extends string>
  extends FieldTexts,
    Omit<ComponentProps<typeof IconSelect>, keyof FieldTexts | "value" | "onChange"> {
  value: Value;
  /**
   * Gets the chosen string cast to `Value` unchecked: the options must hold such values alone.
   */
  onChange(value: Value): void;
}

/** A choice list; the choices are `<option>`s, whose values are what the field can hold. */
export function SelectField<Value extends string>({
  label,
  hideLabel,
  hint,
  error,
  required,
  onChange,
  ...select
}: Props<Value>) {
  return (
    <Field {...{ label, hideLabel, hint, error, required }}>
      {(wiring) => (
        <IconSelect
          aria-required={required}
          {...select}
          {...wiring}
          onChange={(event) => onChange(event.currentTarget.value as Value)}
        />
      )}
    </Field>
  );
}
