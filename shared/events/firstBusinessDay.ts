import { BUSINESS_DAY, businessDays } from "../day/businessDays";
import { shopEvent } from "./event";

/** Opens the business day of a shop that has none yet. */
export const openFirstBusinessDay = shopEvent({
  asks: (_request: undefined) => BUSINESS_DAY,

  plan(_request, stored, now) {
    if (stored.openDay) return { answer: undefined };
    return { sets: { pos_business_day: businessDays(stored, now.getTime()).open }, answer: undefined };
  },
});
