import { Unplug } from "lucide-react";
import type { ReactNode } from "react";
import { Button, classes, EmptyState, Spinner } from "../kit";
import "./reports.css";

/** Said wherever figures wait for sales that the screens don't hold. */
export const LOADING_SALES = "Loading older sales…";

interface Props<Value> {
  /** From `useAnswer`. */
  figures: { value?: Value; isCurrent: boolean; problem: string; retry(): void };
  /** What is said meanwhile. */
  waiting?: string;
  /** What stands there until the first answer, and says itself that it is waited for. */
  first?: ReactNode;
  children(value: Value): ReactNode;
}

/**
 * Figures once they are there. Those of the question before keep their room until then, so that nothing moves, but can't
 * be taken for the new ones.
 */
export function Answered<Value>({
  figures: { value, isCurrent, problem, retry },
  waiting = LOADING_SALES,
  first,
  children,
}: Props<Value>) {
  if (problem) {
    return (
      <div className="card">
        <EmptyState icon={Unplug} title={problem} action={<Button onClick={retry}>Refresh and retry</Button>} />
      </div>
    );
  }
  const isFirst = value === undefined;
  const content = isFirst ? first : children(value);
  return (
    <div aria-busy={!isCurrent} className="answered list-room flex-1">
      {content && <div className={classes("list-room flex-1", !isCurrent && !isFirst && "outdated")}>{content}</div>}
      {!isCurrent && !(isFirst && first) && (
        <div className="answer-wait late">
          <Spinner label={waiting} />
        </div>
      )}
    </div>
  );
}
