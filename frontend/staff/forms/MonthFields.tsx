/*
 * Lets a month and its year be picked as one value, and tells which month it is now.
 */
import type { StaffMonth } from "../../../shared/staff/attendance";
import { MONTHS } from "../../../shared/staff/staffText";
import { ChoiceField } from "../../kit";
import { FigureField } from "./FigureField";

/**
 * Months count from 1 here, as in StaffMonth: the first name gets "1", the twelfth "12".
 */
const CHOICES = MONTHS.map((label, place) => ({ value: String(place + 1), label }));

/**
 * Goes by local time. getMonth counts from 0, so a day in March gives 2 + 1 = 3.
 */
export function currentMonth(now = new Date()): StaffMonth {
  return { month: now.getMonth() + 1, year: now.getFullYear() };
}

interface Props {
  value: StaffMonth;
  onChange(month: StaffMonth): void;
  /** For a row of filters, where the fields speak for themselves. */
  hideLabels?: boolean;
  monthLabel?: string;
}

/** A month and its year. */
export function MonthFields({ value: { month, year }, onChange, hideLabels, monthLabel = "Month" }: Props) {
  // Each field hands on both parts, with the untouched one taken from the current value.
  return (
    <>
      <ChoiceField
        label={monthLabel}
        hideLabel={hideLabels}
        choices={CHOICES}
        value={String(month)}
        onChange={(chosen) => onChange({ month: Number(chosen), year })}
      />
      <FigureField
        label="Year"
        hideLabel={hideLabels}
        step={1}
        emptyValue={currentMonth().year}
        value={year}
        onChange={(chosen) => onChange({ month, year: chosen })}
      />
    </>
  );
}
