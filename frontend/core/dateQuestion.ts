import { useMemo } from "react";
import { calendarBusinessDay } from "../../shared/day/businessDay";
import { Refusal } from "../../shared/refusal";
import { currentBusinessDay, useBusinessDays } from "./providers/businessDayClient";
import { readJson } from "./settings/values";
import { lastBillDay } from "./store/lastBillDay";
import { setItemAsync, sharedRows } from "./store/storeClient";
import { useStored } from "./store/useStored";
import { formatDate } from "./text/format";

/** Asked before the first sale after a holiday: nothing in the shop tells whether the date of this PC is right. */
export class DateQuestion extends Refusal {
  constructor(
    /** What this PC shows. */
    readonly day: string,
    /** The date that the bill gets if that is wrong. */
    readonly otherwise: string,
  ) {
    const since = lastBillDay() ?? otherwise;
    const place = isSoldElsewhere(since) ? " at this PC" : "";
    super(`Nothing was sold${place} since ${formatDate(since)}. Is today ${formatDate(day)}?`);
  }
}

/** The owner's PC often sells nothing: whoever reads there that nothing was sold would look for lost bills. */
const isSoldElsewhere = (since: string): boolean =>
  sharedRows("pos_completed_orders").some(({ mirrored, businessDate = "" }) => mirrored && businessDate > since);

const readAnswer = () => readJson("pos_date_answer", undefined);

/** What was said of the date that this PC shows now; nothing before anybody was asked. */
const isDateRight = (answer: ReturnType<typeof readAnswer>): boolean | undefined =>
  answer?.day === calendarBusinessDay(Date.now()) ? answer.isRight : undefined;

/** Whether somebody has said that this PC's date is wrong. */
export const useIsDateWrong = (): boolean => isDateRight(useStored(readAnswer)) === false;

/** What to do about it, and the date that bills have meanwhile. */
export const wrongDateText = (newBills: string): string =>
  `Correct this PC's date. Until then, new bills are dated ${formatDate(newBills)}.`;

/** It holds until the date of this PC changes. */
export const answerDateQuestion = ({ day }: DateQuestion, isRight: boolean): Promise<void> =>
  setItemAsync("pos_date_answer", { day, isRight });

/** What only a person can tell, as long as nobody has; after a yes the shop's date is today's. */
export function useDateQuestion(): DateQuestion | null {
  const { today, calendarDay } = useBusinessDays();
  const isAnswered = isDateRight(useStored(readAnswer)) !== undefined;
  return useMemo(
    () => (calendarDay > today && !isAnswered ? new DateQuestion(calendarDay, today) : null),
    [calendarDay, today, isAnswered],
  );
}

/** The business date of a sale that is made now. Fails with the question where nobody has answered it. */
export function dateOfSale(): string {
  const today = currentBusinessDay();
  const shown = calendarBusinessDay(Date.now());
  if (shown > today && isDateRight(readAnswer()) === undefined) throw new DateQuestion(shown, today);
  return today;
}
