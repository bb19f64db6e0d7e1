import type { Piecewise } from "../../shared/piecewise";

/** As long as a screen may stand still without anybody noticing. */
const PIECE_MS = 12;

/** Waits until the keys, the screen and whatever else is due have had their turn. */
export async function othersFirst(): Promise<void> {
  if ("scheduler" in globalThis) await scheduler.postTask(() => undefined, { priority: "background" });
  else await new Promise((resolve) => setTimeout(resolve));
}

/** Does long work a little at a time, so that the screen goes on answering. */
export async function inPieces<Result>(work: Piecewise<Result>): Promise<Result> {
  let pause = performance.now() + PIECE_MS;
  for (;;) {
    const step = work.next();
    if (step.done) return step.value;
    if (performance.now() < pause) continue;
    await othersFirst();
    pause = performance.now() + PIECE_MS;
  }
}
