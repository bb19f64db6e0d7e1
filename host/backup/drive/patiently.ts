import { setTimeout as pause } from "node:timers/promises";
import { Refusal } from "../../../shared/refusal";

/** Google asks its callers to wait longer each time. */
const WAITS = [1_000, 2_000, 4_000, 8_000, 16_000];

/** What may work in a moment: the line is broken, or the other side has no time. */
export class TryAgain extends Refusal {}

/** Does something again for as long as it may still work. */
export async function patiently<Answer>(work: () => Promise<Answer>): Promise<Answer> {
  for (const wait of WAITS) {
    try {
      return await work();
    } catch (error) {
      if (!(error instanceof TryAgain)) throw error;
    }
    await pause(wait);
  }
  return work();
}

/** The answer of another server. Where none comes, the line is broken. */
export const reached = <Answer>(answer: Promise<Answer>): Promise<Answer> =>
  answer.catch(() => {
    throw new TryAgain("Google Drive can't be reached. Check the internet connection of this PC.");
  });
