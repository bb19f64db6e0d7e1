import { setTimeout as pause } from "node:timers/promises";

/** So long an answer may keep a connection. */
const SOON = 500;
/** How long an answer waits for a page that doesn't ask for it any more. */
const KEPT_FOR = 10 * 60_000;

/**
 * Answers that take long. A browser has no more than six connections to the host: a printer that is stuck would soon
 * have all of them, and no sale could be saved. The page asks for such an answer again and again instead.
 */
export class LateAnswers {
  readonly #late = new Map<string, { answer?: object }>();

  /** The answer when it comes soon; else it is kept under this name, and undefined stands for it. */
  async soon(name: string, coming: Promise<object>): Promise<object | undefined> {
    const early = await Promise.race([coming, pause(SOON, undefined, { ref: false })]);
    if (early) return early;
    const late: { answer?: object } = {};
    this.#late.set(name, late);
    const forget = () => void this.#late.delete(name);
    coming.then((answer) => {
      late.answer = answer;
      setTimeout(forget, KEPT_FOR).unref();
    }, forget);
    return undefined;
  }

  /** Undefined while the work goes on, null when nobody knows of it. */
  take(name: string): object | undefined | null {
    const late = this.#late.get(name);
    if (late?.answer) this.#late.delete(name);
    return late ? late.answer : null;
  }
}
