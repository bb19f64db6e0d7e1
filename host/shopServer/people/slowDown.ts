import { howMany } from "../../../shared/money/grouped";
import { Refusal } from "../../../shared/refusal";

/** So many tries cost nothing: people mistype. */
const FREE_TRIES = 4;
const LONGEST_WAIT = 60_000;
/** After so long without a try, everything is forgotten. */
const FORGET_AFTER = 15 * 60_000;
/** Names that nobody has are tried as well: the memory must not fill with them. */
const MOST_NAMES = 10_000;

interface Tries {
  failed: number;
  lastAt: number;
}

/** Makes guessing slow: after some failures each further try has to wait, twice as long every time. */
export class SlowDown {
  readonly #tries = new Map<string, Tries>();
  readonly #stopwatch: () => number;

  constructor(stopwatch: () => number) {
    this.#stopwatch = stopwatch;
  }

  /** Refuses a try that comes too soon. */
  check(...names: readonly string[]): void {
    const wait = Math.max(...names.map((name) => this.#waitFor(name)));
    if (wait <= 0) return;
    const seconds = Math.ceil(wait / 1000);
    throw new Refusal(`Too many wrong tries. Wait ${howMany(seconds, "second")}, then try again.`, "SLOW_DOWN");
  }

  failed(...names: readonly string[]): void {
    for (const name of names) {
      const failed = (this.#known(name)?.failed ?? 0) + 1;
      this.#tries.delete(name);
      this.#tries.set(name, { failed, lastAt: this.#stopwatch() });
    }
    for (const name of this.#tries.keys()) {
      if (this.#tries.size <= MOST_NAMES) break;
      this.#tries.delete(name);
    }
  }

  succeeded(...names: readonly string[]): void {
    for (const name of names) this.#tries.delete(name);
  }

  forgetAll(): void {
    this.#tries.clear();
  }

  #known(name: string): Tries | undefined {
    const tries = this.#tries.get(name);
    return tries && this.#stopwatch() - tries.lastAt < FORGET_AFTER ? tries : undefined;
  }

  #waitFor(name: string): number {
    const tries = this.#known(name);
    if (!tries || tries.failed <= FREE_TRIES) return 0;
    const wait = Math.min(LONGEST_WAIT, 1000 * 2 ** (tries.failed - FREE_TRIES));
    return tries.lastAt + wait - this.#stopwatch();
  }
}
