import { useState } from "react";
import { localDay } from "../../shared/day/businessDay";
import { useEvery } from "./useEvery";

const CHECK_EVERY_MS = 60_000;
const today = () => localDay(new Date());

/** Today's date on the PC's calendar, kept up to date. What is due is due by that, not by the business day. */
export function useCalendarDay(): string {
  const [day, setDay] = useState(today);
  useEvery(CHECK_EVERY_MS, today, setDay);
  return day;
}
