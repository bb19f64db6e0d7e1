import { type ComponentProps, useState } from "react";
import { NumberField } from "../../kit";

interface Props extends Omit<ComponentProps<typeof NumberField>, "value" | "onChange" | "hideLabel"> {
  /** Nothing shows an empty box. */
  value: number | undefined;
  onChange(value: number): void;
}

/** What is no number, such as one with a minus, counts as nothing and stays in view: the purchase isn't saved with it. */
const numberOf = (typed: string) => Number(typed) || 0;

/** A number in a row. What is typed stays as it is typed, as long as it means the number. */
export function AmountField({ value, onChange, ...field }: Props) {
  const [typed, setTyped] = useState<string>();
  const isMeant = typed !== undefined && numberOf(typed) === (value ?? 0);
  return (
    <NumberField
      {...field}
      hideLabel
      value={isMeant ? typed : String(value ?? "")}
      onChange={(text) => {
        setTyped(text);
        onChange(numberOf(text));
      }}
      onBlur={() => setTyped((text) => (Number.isNaN(Number(text)) ? text : undefined))}
    />
  );
}
