import { Database } from "lucide-react";
import type { ProgramQuestion as Question } from "../../../shared/import/importProtocol";
import { Button, ConfirmationCard } from "../../kit";

interface Props {
  question: Question;
  onAnswer(program: number): void;
  /** Nothing is imported. */
  onCancel(): void;
}

/** Asks whose data it is: in two old programs, the same number can be another customer's. */
export function ProgramQuestion({ question: { programs, another, names }, onAnswer, onCancel }: Props) {
  const [only, ...others] = programs;
  const isYesOrNo = only !== undefined && others.length === 0;
  const found = names.length > 0 && `This data: ${names.join(", ")}. `;
  const before = isYesOrNo && only.names.length > 0 && `Earlier data: ${only.names.join(", ")}. `;
  return (
    <ConfirmationCard
      icon={Database}
      tone="info"
      title={isYesOrNo ? "Is this data from the same program as before?" : "Which program is this data from?"}
      description={
        <>
          {before}
          {found}
          Goods and people of another program are added beside those that you have.
        </>
      }
      onCancel={onCancel}
      actions={
        isYesOrNo && (
          <>
            <Button onClick={() => onAnswer(another)}>No, from another one</Button>
            <Button onClick={() => onAnswer(only.program)}>Yes, the same</Button>
          </>
        )
      }
    >
      {!isYesOrNo && (
        <div className="grid gap-2">
          {programs.map(({ program, names: brought }) => (
            <Button key={program} onClick={() => onAnswer(program)}>
              {brought.length > 0 ? `The one that brought ${brought.join(", ")}` : `Program ${program}`}
            </Button>
          ))}
          <Button onClick={() => onAnswer(another)}>Another one</Button>
        </div>
      )}
    </ConfirmationCard>
  );
}
