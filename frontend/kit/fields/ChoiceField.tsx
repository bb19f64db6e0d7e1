import type { ComponentProps } from "react";
import type { Choice } from "./choices";
import { SelectField } from "./SelectField";

interface Props<Value extends string> extends Omit<ComponentProps<typeof SelectField<Value>>, "children"> {
  choices: readonly Choice[];
  /** What a value is called that isn't among the choices, such as the name of somebody who has left. */
  unlisted?: string;
}

/**
 * A choice list that never shows one thing and holds another: a stored value that isn't among the choices stands there
 * as one of its own, until another is chosen.
 */
export function ChoiceField<Value extends string>({ choices, unlisted, ...field }: Props<Value>) {
  const isListed = choices.some(({ value }) => value === field.value);
  return (
    <SelectField {...field}>
      {!isListed && <option value={field.value}>{unlisted ?? field.value}</option>}
      {choices.map(({ value, label }) => (
        <option key={value} value={value}>
          {label}
        </option>
      ))}
    </SelectField>
  );
}
