import { useState } from "react";
import { classes } from "../classes";
import { NO_FRACTION, whyUnread, withoutSigns } from "./NumberBox";
import { plainNumber } from "./plainNumber";
import { TextField, type TextFieldProps } from "./TextField";

interface Props extends Omit<TextFieldProps, "type" | "inputMode"> {
  /** How many are taken: 2 for money and percents, 3 for what is weighed, 0 for what is counted, 4 for a piece's cost. */
  decimals?: 0 | 2 | 3 | 4;
  /** A percentage is typed: its sign goes without saying. */
  isPercent?: boolean;
  /** Whether a text that is no number stays in view, for an owner who can read it. */
  isRead?(text: string): boolean;
}

/**
 * An amount or a quantity. It holds the text as it was typed: the form's checks and the shared money rules read it.
 * Whatever could not become a number is not taken. A minus is: without it, -100 would become 100. So are a comma that parts
 * no thousands, without which 2,5 kg would become 25, a percent sign, without which 10% would be Rs. 10, and the star of a
 * 3* that was meant for the next scan. They stay in view and make the text no number, so that nobody can book or save it.
 */
export function NumberField({ decimals = 2, isPercent, isRead, className, error, onChange, ...field }: Props) {
  // What was stored otherwise before, and isn't touched, keeps nobody from saving the rest.
  const [typed, setTyped] = useState<string>();
  const isBroken = decimals === 0 && field.value === typed && !Number.isInteger(Number(typed));
  const take = (text: string) => {
    setTyped(text);
    onChange(text);
  };
  return (
    <TextField
      {...field}
      data-number
      data-percent={isPercent || undefined}
      data-amount={isRead && true}
      error={
        (SIGNED.test(field.value) && "Write it without a minus sign.") ||
        whyUnread(field.value) ||
        error ||
        (isBroken && NO_FRACTION)
      }
      inputMode={decimals === 0 ? "numeric" : "decimal"}
      className={classes("text-right", className)}
      onChange={(text) => {
        const unsigned = text.replace(/[-–−]/g, "");
        const number = plainNumber(unsigned);
        const isTaken = TAKEN[decimals].test(withoutSigns(number, isPercent)) || isRead?.(number);
        if (isTaken) take(unsigned === text ? number : MINUS + number);
      }}
    />
  );
}

/** What is stored below zero begins with a hyphen, and is no mistake of whoever sees it. */
const MINUS = "−";
const SIGNED = new RegExp(`^${MINUS}`);

/** What is counted takes its point too, to be said: without it, 2.5 months would become 25. */
const TAKEN = { 0: /^\d*\.?\d*$/, 2: /^\d*\.?\d{0,2}$/, 3: /^\d*\.?\d{0,3}$/, 4: /^\d*\.?\d{0,4}$/ };
