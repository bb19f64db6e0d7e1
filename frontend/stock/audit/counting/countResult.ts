import { diffLabel } from "../../../../shared/events/stockAuditEntries";
import type { Tone } from "../../../kit";
import type { CountedRow } from "./countProgress";

/** The colour of a count: amber is still to be done. */
export function resultTone(difference: number | null): Tone {
  if (difference === null) return "amber";
  if (difference === 0) return "emerald";
  return difference < 0 ? "red" : "blue";
}

/** What a count comes to; nothing that moved since is called a match. */
export const resultText = ({ difference, isChanged }: Pick<CountedRow, "difference" | "isChanged">): string =>
  isChanged ? "Check again" : diffLabel(difference);

/** How a row stands. In a blind audit nobody is to see what the count should be. */
export function countStatus(row: CountedRow, isHidden: boolean): { text: string; tone: Tone } {
  const { difference, isPartly, isChanged } = row;
  if (isPartly) return { text: "Count both", tone: "amber" };
  if (isChanged) return { text: resultText(row), tone: "amber" };
  if (isHidden && difference !== null) return { text: "Counted", tone: "amber" };
  return { text: resultText(row), tone: resultTone(difference) };
}
