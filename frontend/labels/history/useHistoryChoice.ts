import { useState } from "react";
import { localDay } from "../../../shared/day/businessDay";
import { useCalendarDay } from "../../core/useCalendarDay";
import { toggled } from "../toggled";
import type { HistorySource } from "./historyLabels";

export type DayPreset = "today" | "yesterday" | "custom";

interface Choice {
  source: HistorySource;
  preset: DayPreset;
  /** The typed days; those of a preset move on with the calendar. */
  from: string;
  to: string;
  /** Empty for all purchases. */
  purchaseId: string;
  search: string;
  /** Goods that were unticked, by their ids. */
  excluded: ReadonlySet<number>;
}

const NOBODY: ReadonlySet<number> = new Set();

const dayBefore = (day: string) => {
  const date = new Date(`${day}T12:00:00`);
  date.setDate(date.getDate() - 1);
  return localDay(date);
};

/** Which goods of the shop's past are to get labels. It lasts while the screen is open, whichever of its tabs is shown. */
export function useHistoryChoice() {
  const today = useCalendarDay();
  const [choice, setChoice] = useState<Choice>({
    source: "stock",
    preset: "today",
    from: today,
    to: today,
    purchaseId: "",
    search: "",
    excluded: NOBODY,
  });
  const day = choice.preset === "yesterday" ? dayBefore(today) : today;
  const { from, to } = choice.preset === "custom" ? choice : { from: day, to: day };
  const change = (changes: Partial<Choice>) => setChoice({ ...choice, ...changes });
  /** Other goods are proposed, all of them ticked. */
  const propose = (changes: Partial<Choice>) => change({ purchaseId: "", excluded: NOBODY, ...changes });

  return {
    ...choice,
    from,
    to,
    setSource: (source: HistorySource) => propose({ source }),
    setPreset: (preset: DayPreset) => propose({ preset, from, to }),
    setFrom: (typed: string) => propose({ preset: "custom", from: typed, to }),
    setTo: (typed: string) => propose({ preset: "custom", from, to: typed }),
    setPurchase: (purchaseId: string) => propose({ purchaseId }),
    setSearch: (search: string) => change({ search }),
    setExcluded: (ids: Iterable<number>) => change({ excluded: new Set(ids) }),
    toggle: (id: number) => change({ excluded: toggled(choice.excluded, id) }),
  };
}

export type HistoryChoice = ReturnType<typeof useHistoryChoice>;
