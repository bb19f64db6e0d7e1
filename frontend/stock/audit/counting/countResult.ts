import { diffLabel } from "../../../../shared/events/stockAuditEntries";
import type { Tone } from "../../../kit";
import type { CountedRow } from "./countProgress";

/** The colour of a count: amber is still to be done. */
export function resultTone(difference: number | null): Tone {
  if (difference === null) return "amber";
  if (difference === 0) return "emerald";
  return difference < 0 ? "red" : "blue";
}

/** How a row stands. In a blind audit nobody is to see what the count should be. */
export function countStatus({ difference, isPartly }: CountedRow, isHidden: boolean): { text: string; tone: Tone } {
  if (isPartly) return { text: "Count both", tone: "amber" };
  if (isHidden && difference !== null) return { text: "Counted", tone: "amber" };
  return { text: diffLabel(difference), tone: resultTone(difference) };
}
