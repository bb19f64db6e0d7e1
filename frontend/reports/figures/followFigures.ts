/** An answer that took longer was one about years. */
const QUICK_MS = 1_000;
/** How many times as long the next one waits then, so that each sale doesn't keep the PC busy for seconds. */
const REST = 10;
/** Figures that a busy PC was slow with once are not to stay old for minutes. */
const LONGEST_REST_MS = 15_000;

/** Asks now, and again after every `renew`, one at a time. `take` gets each answer, but none that comes after the end. */
export function followFigures<Answer>(ask: () => Promise<Answer>, take: (answer: Answer) => void) {
  let isOver = false;
  let isUnderWay = false;
  let isStale = false;
  let restsUntil = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  async function run(): Promise<void> {
    isUnderWay = true;
    isStale = false;
    const start = performance.now();
    const answer = await ask();
    if (isOver) return;
    isUnderWay = false;
    const took = performance.now() - start;
    restsUntil = took > QUICK_MS ? performance.now() + Math.min(REST * took, LONGEST_REST_MS) : 0;
    take(answer);
    if (isStale) renew();
  }

  function renew(): void {
    if (isUnderWay) isStale = true;
    else timer ??= setTimeout(askAgain, Math.max(0, restsUntil - performance.now()));
  }

  function askAgain(): void {
    timer = undefined;
    void run();
  }

  void run();
  return {
    renew,
    end(): void {
      isOver = true;
      clearTimeout(timer);
    },
  };
}
