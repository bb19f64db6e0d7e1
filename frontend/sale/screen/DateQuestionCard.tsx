import { CalendarClock } from "lucide-react";
import { useRef } from "react";
import type { DateQuestion } from "../../core/dateQuestion";
import { formatDate } from "../../core/text/format";
import { Button, ConfirmationCard } from "../../kit";

interface Props {
  question: DateQuestion;
  onAnswer(isRight: boolean): void;
  onCancel(): void;
}

/** Asks whether the date of this PC is right. No button has the focus: a scanner types Enter, and so does habit. */
export function DateQuestionCard({ question, onAnswer, onCancel }: Props) {
  const start = useRef<HTMLParagraphElement>(null);
  return (
    <ConfirmationCard
      title={question.message}
      icon={CalendarClock}
      focusRef={start}
      onCancel={onCancel}
      actions={
        <>
          <Button onClick={() => onAnswer(false)}>No</Button>
          <Button onClick={() => onAnswer(true)}>Yes</Button>
        </>
      }
    >
      <p ref={start} tabIndex={-1} className="text-muted outline-none">
        {`“Yes” dates the bill with today, “No” with ${formatDate(question.otherwise)}.`}
      </p>
    </ConfirmationCard>
  );
}
