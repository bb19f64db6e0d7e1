import { Database } from "lucide-react";
import type { ProgramQuestion as Question } from "../../../shared/import/importProtocol";
import { Button, ConfirmationCard } from "../../kit";

interface Props {
  question: Question;
  onAnswer(program: number): void;
  /** Nothing is imported. */
  onCancel(): void;
}

/**
 * Asks whose data it is: in two old programs, or in a file that was begun anew, the same number can be another customer's.
 */
export function ProgramQuestion({ question: { programs, another, names }, onAnswer, onCancel }: Props) {
  const [only, ...others] = programs;
  const isYesOrNo = only !== undefined && others.length === 0;
  return (
    <ConfirmationCard
      icon={Database}
      tone="info"
      title="Is this a newer copy of the earlier data?"
      description={
        <>
          {isYesOrNo && <Names of="Earlier data" names={only.names} />}
          <Names of="This data" names={names} />
          Other data is added beside what you have.
        </>
      }
      onCancel={onCancel}
      actions={
        isYesOrNo && (
          <>
            <Button onClick={() => onAnswer(another)}>No, other data</Button>
            <Button onClick={() => onAnswer(only.program)}>Yes, a newer copy</Button>
          </>
        )
      }
    >
      {!isYesOrNo && (
        <div className="grid gap-2">
          {programs.map(({ program, names: brought }) => (
            <Button key={program} onClick={() => onAnswer(program)}>
              {brought.length > 0 ? `Yes, of ${brought.join(", ")}` : `Yes, of the data from program ${program}`}
            </Button>
          ))}
          <Button onClick={() => onAnswer(another)}>No, other data</Button>
        </div>
      )}
    </ConfirmationCard>
  );
}

/** On a line of its own: it is compared with the other. */
const Names = ({ of, names }: { of: string; names: readonly string[] }) =>
  names.length > 0 && <span className="mb-1 block text-ink">{`${of}: ${names.join(", ")}`}</span>;
