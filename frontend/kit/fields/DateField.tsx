import { CalendarDays } from "lucide-react";
import { useState } from "react";
import { expiryDate } from "../../../shared/day/expiry";
import { dayFirst, readDay } from "./dayText";
import { TextField, type TextFieldProps } from "./TextField";

const UNREADABLE = "Write the day, the month and the year, such as 05/01/2025.";

interface Props extends Omit<TextFieldProps, "type" | "end"> {
  /** The date stands on a package: a month alone means its last day, typed or stored. */
  isExpiry?: boolean;
}

/**
 * A date, day first on every PC, typed or chosen from the calendar. It holds the date as it is stored ("2025-01-05"),
 * or nothing: also when what was left there can't be read, which stops the form.
 */
export function DateField({ value: stored, onChange, error, isExpiry, ...field }: Props) {
  const value = (isExpiry && expiryDate(stored)) || stored;
  // What is being typed, and the date that it belongs to: another date from elsewhere takes its place.
  const [draft, setDraft] = useState<{ text: string; date: string; isLeft?: boolean }>();
  const typed = draft?.date === value ? draft : undefined;

  const take = (text: string, isLeft: boolean) => {
    const date = text.trim() === "" ? "" : readDay(text, isLeft, isExpiry);
    // Half a date changes nothing yet; one that is left unreadable is none.
    const next = date ?? (isLeft ? "" : value);
    setDraft(isLeft && date !== undefined ? undefined : { text, date: next, isLeft });
    if (next !== value) onChange(next);
  };
  const leave = () => typed && take(typed.text, true);

  return (
    <TextField
      placeholder="DD/MM/YYYY"
      {...field}
      inputMode="numeric"
      value={typed?.text ?? dayFirst(value)}
      error={error || (typed?.isLeft && UNREADABLE)}
      onChange={(text) => take(text, false)}
      onBlur={leave}
      onKeyDown={(event) => event.key === "Enter" && leave()}
      end={
        !field.readOnly && (
          <span className="day-picker">
            <CalendarDays size={16} aria-hidden />
            <input
              type="date"
              tabIndex={-1}
              aria-label="Calendar"
              disabled={field.disabled}
              value={value}
              onChange={(event) => onChange(event.currentTarget.value)}
            />
          </span>
        )
      }
    />
  );
}
