import { type ComponentProps, useState } from "react";
import { NumberField } from "../../kit";

interface Props extends ComponentProps<typeof NumberField> {
  /** What a typed text means, as the row says it; nothing where it is no number. */
  read?(text: string): string | undefined;
}

const asNumber = (text: string) => (Number.isNaN(Number(text)) ? undefined : String(Number(text)));

/**
 * A number in a row. What is typed stays as it is typed, as long as it means what the row says. What is no number, such as
 * one with a minus, counts as nothing and stays in view: the purchase isn't saved with it.
 */
export function AmountField({ value, read = asNumber, onChange, ...field }: Props) {
  const [typed, setTyped] = useState<string>();
  const isMeant = typed !== undefined && (read(typed) || "0") === (value || "0");
  return (
    <NumberField
      {...field}
      hideLabel
      value={isMeant ? typed : value}
      onChange={(text) => {
        setTyped(text);
        onChange(text);
      }}
      onBlur={() => setTyped((text) => (text !== undefined && read(text) === undefined ? text : undefined))}
    />
  );
}
