import type { Piecewise } from "../../shared/piecewise";

/** As long as a screen may stand still without anybody noticing. */
const PIECE_MS = 12;

/** Does long work a little at a time, so that the screen goes on answering. */
export async function inPieces<Result>(work: Piecewise<Result>): Promise<Result> {
  let pause = performance.now() + PIECE_MS;
  for (;;) {
    const step = work.next();
    if (step.done) return step.value;
    if (performance.now() < pause) continue;
    await new Promise((resolve) => setTimeout(resolve));
    pause = performance.now() + PIECE_MS;
  }
}
