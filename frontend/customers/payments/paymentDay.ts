import { localDay } from "../../../shared/day/businessDay";
import { currentBusinessDay } from "../../core/providers/businessDayClient";

/** Today by this PC's clock, since that of the shop server may be behind, and the business day that is open. */
export const presentDays = (): readonly string[] => [localDay(new Date()), currentBusinessDay()];

/** A payment of a day to come would be missing on statements, and among the payments that can be corrected. */
export const paymentDayProblem = (date: string, present: readonly string[]): string | false =>
  present.every((day) => date > day) && "This day is still to come";
