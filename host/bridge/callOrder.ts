/** How long the calls wait for one that was numbered before them and has not come. */
const PATIENCE = 1_000;

interface Call {
  /** Missing while the call's content is still on its way. */
  start?: () => void;
}

/** Starts the calls of one page in the order in which the page made them, whichever way they came. */
export class CallOrder {
  #next = 1;
  #calls = new Map<number, Call>();
  #missing: { number: number; patience: NodeJS.Timeout } | undefined;

  /**
   * Notes that a call has come; its content may take a while longer, and later calls wait for that.
   * The answer's `start` runs it in its turn, `drop` gives the turn away.
   */
  announce(number: number) {
    const call: Call = {};
    this.#calls.set(number, call);
    const ready = (start: () => void) => {
      call.start = start;
      this.#startCalls();
    };
    this.#startCalls();
    return {
      start: <Answer>(work: () => Promise<Answer>) => new Promise<Answer>((resolve) => ready(() => resolve(work()))),
      drop: () => ready(() => {}),
    };
  }

  #startCalls() {
    for (;;) {
      const number = this.#firstToStart();
      const start = number === undefined ? undefined : this.#calls.get(number)?.start;
      if (number === undefined || !start) break;
      this.#calls.delete(number);
      this.#next = Math.max(this.#next, number + 1);
      start();
    }
    this.#waitForMissing();
  }

  /** The next number, or one that was given up and has come after all. */
  #firstToStart(): number | undefined {
    for (const [number, call] of this.#calls) if (number < this.#next && call.start) return number;
    return this.#calls.has(this.#next) ? this.#next : undefined;
  }

  /** Further calls don't lengthen the wait. */
  #waitForMissing() {
    const later = [...this.#calls.keys()].filter((number) => number > this.#next);
    const missing = later.length > 0 && !this.#calls.has(this.#next) ? this.#next : undefined;
    if (missing === this.#missing?.number) return;
    clearTimeout(this.#missing?.patience);
    this.#missing = undefined;
    if (missing === undefined) return;
    const patience = setTimeout(() => {
      this.#missing = undefined;
      this.#next = Math.min(...later);
      this.#startCalls();
    }, PATIENCE);
    this.#missing = { number: missing, patience };
  }
}
