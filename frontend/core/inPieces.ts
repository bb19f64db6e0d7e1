/** A long piece of work that stops for breath at every `yield`. */
export type Piecewise<Result> = Generator<void, Result>;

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

/** Does the same work without a pause, where nothing may happen in between. */
export function atOnce<Result>(work: Piecewise<Result>): Result {
  for (;;) {
    const step = work.next();
    if (step.done) return step.value;
  }
}
