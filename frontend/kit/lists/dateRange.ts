import { useState } from "react";
import { type Instant, localDay, validBusinessDate } from "../../../shared/day/businessDay";
import { useBusinessDay } from "../../core/providers/businessDayClient";

export type DatePreset = "today" | "week" | "month" | "all";

/** Both days belong to the range; an empty one leaves that side open. */
interface Days {
  from: string;
  to: string;
}

export interface DateRange extends Days {
  /** "custom" once a day was typed. */
  preset: DatePreset | "custom";
  /** Grows with every chosen preset, which also takes the place of a half typed day. */
  chosen: number;
  setPreset(preset: DatePreset): void;
  setFrom(day: string): void;
  setTo(day: string): void;
}

/** The days that a preset means when `today` is the business day. */
export function presetDays(preset: DatePreset, today: string): Days {
  if (preset === "today") return { from: today, to: today };
  if (preset === "month") return { from: `${today.slice(0, 8)}01`, to: today };
  if (preset !== "week") return { from: "", to: "" };
  const sunday = new Date(`${today}T12:00:00`);
  sunday.setDate(sunday.getDate() - sunday.getDay());
  return { from: localDay(sunday), to: today };
}

/** A choice of days. All but typed days move on by themselves with the shop's business day. */
export function useDateRange(initial: DatePreset = "all"): DateRange {
  const today = useBusinessDay() || localDay(new Date());
  const [preset, setPreset] = useState<DateRange["preset"]>(initial);
  const [typed, setTyped] = useState(() => presetDays(initial, today));
  const [chosen, setChosen] = useState(0);

  const typeDay = (day: Partial<Days>) => {
    setPreset("custom");
    setTyped((days) => ({ ...days, ...day }));
  };

  return {
    ...(preset === "custom" ? typed : presetDays(preset, today)),
    preset,
    chosen,
    setPreset(next) {
      setPreset(next);
      setChosen(chosen + 1);
      setTyped(presetDays(next, today));
    },
    setFrom: (from) => typeDay({ from }),
    setTo: (to) => typeDay({ to }),
  };
}

/** Whether a moment or day lies within a range of days. */
export function dateInRange(value: Instant, from: string, to: string): boolean {
  if (!from && !to) return true;
  const day = validBusinessDate(value) ? value : localDay(value);
  return day !== "" && (!from || day >= from) && (!to || day <= to);
}
