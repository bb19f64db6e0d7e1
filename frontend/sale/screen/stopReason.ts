/*
 * Turns whatever kept a bill from being saved into the reason, details and ways of a stop. A
 * `Question` brings its own ways, a doubtful date gets "No" and "Yes", and any other error gets no
 * way on.
 */
import { answerDateQuestion, DateQuestion, wrongDateText } from "../../core/dateQuestion";
import { desktopMessage } from "../../core/desktopMessage";
import { READ_MS, showToast } from "../../core/showToast";
import { formatDate } from "../../core/text/format";
import { Question } from "../checkout/question";
import type { Stop } from "./stop";

/** What to ask about something that has kept a bill from being saved; `otherwise` says it of a fault. */
export function stopOf(error: unknown, otherwise: string): Pick<Stop, "reason" | "details" | "ways"> {
  if (error instanceof DateQuestion) return stopForDate(error);
  const { ways, details } = error instanceof Question ? error : { ways: [], details: [] };
  return { reason: desktopMessage(error, otherwise), details, ways };
}

function stopForDate(question: DateQuestion): Pick<Stop, "reason" | "details" | "ways"> {
  const { message: reason, otherwise } = question;
  const answer = async (isRight: boolean) => {
    await answerDateQuestion(question, isRight);
    if (!isRight) showToast.warning(wrongDateText(otherwise), READ_MS);
  };
  // Two ways, so the key of Complete Sale answers neither and somebody has to choose. After "No"
  // the answer is passed on first, and only then does the warning appear.
  return {
    reason,
    details: [`“Yes” dates the bill with today, “No” with ${formatDate(otherwise)}.`],
    ways: [
      { label: "No", take: () => answer(false) },
      { label: "Yes", take: () => answer(true) },
    ],
  };
}
