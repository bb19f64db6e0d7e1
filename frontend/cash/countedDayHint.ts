import { meansToday } from "../../shared/day/cashDate";
import { openBusinessDay } from "../core/providers/businessDayClient";

/** What is to be known of a date before the open day: the drawer of today is right only without its cash. */
export const countedDayHint = (date: string, method: string): string | undefined =>
  method === "cash" && date && date < openBusinessDay() && !meansToday(date, Date.now())
    ? "This day isn't counted any more. For cash of today, choose today's date."
    : undefined;
