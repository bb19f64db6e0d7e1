import { onTestFinished } from "vitest";
import { LINE } from "./movingRequest";

/** Has a line count as broken after so many milliseconds without a move, until the test has finished. */
export function breakLineAfter(silence: number): void {
  const before = { ...LINE };
  Object.assign(LINE, { silence });
  onTestFinished(() => void Object.assign(LINE, before));
}
