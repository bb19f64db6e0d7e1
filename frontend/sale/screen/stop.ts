import type { ReactNode } from "react";
import { READ_MS, showToast } from "../../core/showToast";
import type { WayOn } from "../checkout/question";

/** Nobody has read a card sooner: Complete Sale is pressed twice by habit, and Escape closes receipts unseen. */
const UNREAD_MS = 700;

/** What has stopped a sale, as a question to whoever sells. */
export interface Stop {
  reason: string;
  details?: readonly string[];
  /** Without any, the bill can't be sold as it is. */
  ways: readonly WayOn[];
  /** The bill can be put on hold. */
  mayHold: boolean;
  /** In place of the usual card. It says, too, what was scanned since. */
  card?(since: ReactNode): ReactNode;
}

export interface Answer {
  way: WayOn | "back" | "hold";
  /** What is to be done on the bill before anything else comes on it. */
  work?(): void;
}

/** Nobody is there any more who could answer. */
export const LEFT: Answer = { way: "back", work: () => undefined };

interface OpenStop extends Stop {
  openedAt: number;
  end(answer: Answer): void;
}

/** One for the whole window, as the sale that is being saved meanwhile. */
let open: OpenStop | undefined;
const listeners = new Set<() => void>();

export const stopNow = () => open;

/**
 * Hears of each stop, of its answer, and of what has come to wait behind it. Whoever leaves the screen, or is signed out, has
 * gone back to the bill: else the till would stay locked.
 */
export function subscribeStop(changed: () => void): () => void {
  listeners.add(changed);
  return () => {
    listeners.delete(changed);
    if (open && listeners.size === 0) endStop(LEFT);
  };
}

export function tellStopChanged(): void {
  for (const changed of listeners) changed();
}

/** Asks, and waits for the answer, however long it takes. */
export function askAtStop(stop: Stop): Promise<Answer> {
  if (listeners.size === 0) {
    // She works on another page, and believes that it is saved.
    showToast.warning(`The bill was not saved, and is still on the sale screen. ${stop.reason}`, READ_MS);
    return Promise.resolve(LEFT);
  }
  return new Promise((end) => {
    open = { ...stop, openedAt: performance.now(), end };
    tellStopChanged();
  });
}

const STOP_TEXT = ".stop-card";

/** Whether the cursor stands on the card's text, and on none of its buttons. */
export const isStopText = (target: EventTarget | null) => target instanceof Element && target.matches(STOP_TEXT);

/** Whoever types something over the card answers nothing with the Enter behind it. */
export const focusStopText = () => document.querySelector<HTMLElement>(STOP_TEXT)?.focus();

/** Ends it at once. */
export function endStop(answer: Answer): void {
  const stopped = open;
  open = undefined;
  tellStopChanged();
  stopped?.end(answer);
}

export const isStopRead = () => open !== undefined && performance.now() - open.openedAt >= UNREAD_MS;

/** An answer by key or mouse; one that comes too soon is none. */
export function answerStop(way: Answer["way"]): void {
  if (isStopRead()) endStop({ way });
}

/** What the key of Complete Sale answers: nothing where somebody has to choose. */
export function goOnByKey(): void {
  const [way, other] = open?.ways ?? [];
  if (way && !other) answerStop(way);
}
