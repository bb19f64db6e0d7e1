import { calendarBusinessDay } from "../../shared/day/businessDay";
import { Refusal } from "../../shared/refusal";
import { currentBusinessDay } from "./providers/businessDayClient";
import { readJson } from "./settings/values";
import { lastBillDay } from "./store/lastBillDay";
import { setItemAsync } from "./store/storeClient";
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
    super(`Nothing was sold since ${formatDate(lastBillDay() ?? otherwise)}. Is today ${formatDate(day)}?`);
  }
}

const readAnswer = () => readJson("pos_date_answer", undefined);

/** What was said of the date that this PC shows now; nothing before anybody was asked. */
const isDateRight = (answer: ReturnType<typeof readAnswer>): boolean | undefined =>
  answer?.day === calendarBusinessDay(Date.now()) ? answer.isRight : undefined;

/** Whether somebody has said that this PC's date is wrong. */
export const useIsDateWrong = (): boolean => isDateRight(useStored(readAnswer)) === false;

/** It holds until the date of this PC changes. */
export const answerDateQuestion = ({ day }: DateQuestion, isRight: boolean): Promise<void> =>
  setItemAsync("pos_date_answer", { day, isRight });

/** The business date of a sale that is made now. Fails with the question where only a person can tell. */
export function dateOfSale(): string {
  const today = currentBusinessDay();
  const shown = calendarBusinessDay(Date.now());
  if (shown <= today) return today;
  const isRight = isDateRight(readAnswer());
  if (isRight === undefined) throw new DateQuestion(shown, today);
  return isRight ? shown : today;
}
