import { flushSync } from "react-dom";
import type { Scan } from "../../kit";
import { isPopupOpen, isTellingOnTop } from "./openPopups";
import { stopNow } from "./stop";

type Key = Pick<KeyboardEvent, "key"> & Partial<KeyboardEvent>;

/** Keys for a popup, where a single digit may choose something. They wait until it is sure that no code follows. */
export class WaitingKeys {
  #events: KeyboardEvent[] = [];
  readonly #again = new WeakSet<Event>();

  get isEmpty(): boolean {
    return this.#events.length === 0;
  }

  add(event: KeyboardEvent): void {
    endHere(event);
    this.#events.push(event);
  }

  /** Backspace takes the last one back. */
  takeBack(event: KeyboardEvent): void {
    endHere(event);
    this.#events.pop();
  }

  /**
   * Lets all go but those of a scan. What is meant for no popup, for example over the last receipt, is text for the
   * search: answers whether that was so.
   */
  letGo(scan: Scan | undefined, typeInSearch: (text: string) => void): boolean {
    const typed = this.#events.slice(0, Math.max(0, this.#events.length - (scan?.code.length ?? 0)));
    this.#events = [];
    if (typed.length === 0) return false;
    const isForSearch = isTellingOnTop() || stopNow() !== undefined || !isPopupOpen();
    if (isForSearch) typeInSearch(typed.map(({ key }) => key).join(""));
    else for (const event of typed) this.press(event, event.target);
    return isForSearch;
  }

  /** Presses a key in a script's place, for a target that it has not reached. */
  press({ key, code, shiftKey }: Key, target: EventTarget | null): void {
    const again = new KeyboardEvent("keydown", { key, code, shiftKey, bubbles: true, cancelable: true });
    this.#again.add(again);
    flushSync(() => target?.dispatchEvent(again));
  }

  hasPressed(event: Event): boolean {
    return this.#again.has(event);
  }
}

/** Nobody else hears of the key. */
export function endHere(event: KeyboardEvent): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}
