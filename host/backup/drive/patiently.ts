import { setTimeout as pause } from "node:timers/promises";
import { Refusal } from "../../../shared/refusal";

/** Google asks its callers to wait longer each time. */
const WAITS = [1_000, 2_000, 4_000, 8_000, 16_000];
/** After the first failure. On a line on which nothing moves each of them takes a minute. */
const LONGEST = 60_000;

/** The code of a failure that time alone can mend. */
export const LINE_BROKEN = "line_broken";

/** What may work in a moment: the line is broken, or the other side has no time. */
export class TryAgain extends Refusal {}

/** Does something again for as long as it may still work in a moment. Then the line counts as broken. */
export async function patiently<Answer>(
  work: () => Promise<Answer>,
  [wait, ...more]: readonly number[] = WAITS,
  end = Number.POSITIVE_INFINITY,
): Promise<Answer> {
  try {
    return await work();
  } catch (error) {
    if (!(error instanceof TryAgain)) throw error;
    const now = performance.now();
    if (wait === undefined || now > end) throw new Refusal(error.message, LINE_BROKEN);
    await pause(wait);
    return patiently(work, more, Math.min(end, now + LONGEST));
  }
}

/** The answer of another server. Where none comes, the line is broken. */
export const reached = <Answer>(answer: Promise<Answer>): Promise<Answer> =>
  answer.catch(() => {
    throw new TryAgain("Google Drive can't be reached. Check the internet connection of this PC.");
  });
