import type { ComponentProps } from "react";
import { Field, type FieldTexts } from "./Field";
import { IconInput } from "./iconFields";

export interface TextFieldProps
  extends FieldTexts,
    Omit<ComponentProps<typeof IconInput>, keyof FieldTexts | "value" | "onChange"> {
  value: string;
  onChange(text: string): void;
}

/** One line of text. Takes every option of an input besides. */
export function TextField({ label, hideLabel, hint, error, required, onChange, ...input }: TextFieldProps) {
  return (
    <Field {...{ label, hideLabel, hint, error, required }}>
      {(wiring) => (
        <IconInput
          aria-required={required}
          // A long Urdu name shows its beginning, too.
          dir="auto"
          {...input}
          {...wiring}
          onChange={(event) => onChange(event.currentTarget.value)}
        />
      )}
    </Field>
  );
}
