/*
 * Joins a labelled field and a number input, so that forms hand over and get back plain numbers.
 */
import type { ComponentProps } from "react";
import { Field, NumberInput } from "../../kit";

type Texts = Pick<ComponentProps<typeof Field>, "label" | "hideLabel" | "hint" | "required" | "error">;

interface Props extends Texts, Omit<ComponentProps<typeof NumberInput>, "value" | "onValueChange" | "required"> {
  value: number;
  onChange(value: number): void;
}

/** A figure that counts as it is typed. Corrections may be below zero. */
export function FigureField({ label, hideLabel, hint, required, error, onChange, ...input }: Props) {
  // A step from the caller, such as 1 for a year, replaces "any"; the wiring comes last and wins
  // over the caller's props.
  return (
    <Field {...{ label, hideLabel, hint, required, error }}>
      {(wiring) => <NumberInput step="any" {...input} {...wiring} onValueChange={onChange} />}
    </Field>
  );
}
