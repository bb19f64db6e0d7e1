/** A long piece of work that stops for breath at every `yield`. */
export type Piecewise<Result> = Generator<void, Result>;

/** Does the work without a pause, where nothing may happen in between. */
export function atOnce<Result>(work: Piecewise<Result>): Result {
  for (;;) {
    const step = work.next();
    if (step.done) return step.value;
  }
}
