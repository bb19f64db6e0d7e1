import { classes } from "../classes";
import { numberMark } from "./NumberBox";
import { TextField, type TextFieldProps } from "./TextField";
import { NO_FRACTION, type NumberReading, useTypedNumber } from "./useTypedNumber";

interface Props extends NumberReading, Omit<TextFieldProps, "type" | "inputMode"> {
  /** How many are taken: 2 for money and percents, 3 for what is weighed, 0 for what is counted, 4 for a piece's cost. */
  decimals?: 0 | 2 | 3 | 4;
}

/**
 * An amount or a quantity. It holds the text as it was typed: the form's checks and the shared money rules read it. What
 * is typed behind a first digit and makes it no number stays in view and says why, so that nobody can book or save it.
 */
export function NumberField({ decimals = 2, isPercent, isRead, className, error, onChange, ...field }: Props) {
  const { shown, why, take } = useTypedNumber(field.value, onChange, {
    isPercent,
    isRead,
    isUnsigned: true,
    whyRefused: (number) => (hasMore(number, decimals) ? tooMany(decimals) : undefined),
  });
  return (
    <TextField
      {...field}
      {...numberMark(why)}
      value={shown}
      error={why ?? error}
      inputMode={decimals === 0 ? "numeric" : "decimal"}
      className={classes("text-right", className)}
      onChange={take}
    />
  );
}

const hasMore = (number: string, decimals: number) => (number.split(".")[1] ?? "").length > decimals;

const tooMany = (decimals: number) => (decimals ? `Write ${decimals} digits behind the point at most.` : NO_FRACTION);
