import { flushSync } from "react-dom";
import { READ_MS, showToast } from "../../core/showToast";

/** A second press of the same button is no second sale. */
const PRESS_AGAIN_MS = 550;

export const NOT_SAVED = "The last bill isn't saved. What was scanned since is on it, too.";

interface Waiting {
  work(): void;
  /** It is dropped if the sale before isn't saved after all. */
  isPress?: true;
  /** It belongs to whoever leaves that sale, and not to the next customer. */
  isLeaving?: boolean;
}

/** One for the whole window: the screen may be left and opened again while a sale is being saved. */
const run = {
  /** Nothing of the sale may change: a bill is being saved, or a held order comes into the cart. */
  isSaving: false,
  isComing: false,
  /** By a clock that nobody sets: with the PC's own, one that was set back would stop all sales until it has caught up. */
  mayStartAt: 0,
  waiting: [] as Waiting[],
};

/** A sale is being saved, or comes into the cart: nothing of it may change. */
export const isBusy = () => run.isSaving;

/** A bill is being saved. What comes into the cart has yet to be compared with the shop of today. */
export const isSaleSaving = () => run.isSaving && !run.isComing;

export const isLocked = () => run.isSaving || performance.now() < run.mayStartAt;

/** However quick, what comes now is no second press of Complete Sale. */
export function startAtOnce(): void {
  run.mayStartAt = 0;
}

/** Lets something wait until the sale that is being saved is off the screen. */
export function waitForTurn(waiting: Waiting): void {
  run.waiting.push(waiting);
}

/**
 * Runs the work at once, or after the sale that is being saved: then it is the next customer's, unless it belongs to whoever
 * leaves that sale.
 */
export function whenFree(work: () => void, isLeaving = false): void {
  if (run.isSaving) waitForTurn({ work, isLeaving });
  else work();
}

/** Brings a sale into the cart once it is free. */
export function bringIn(work: () => Promise<boolean>): void {
  whenFree(() => void move(work));
}

/**
 * Brings a sale into the cart or takes one out of it. What is scanned and pressed meanwhile waits for its end; where it fails,
 * a press of Complete Sale would sell something else.
 */
export async function move(work: () => Promise<boolean>): Promise<void> {
  const moving = work();
  run.isSaving = true;
  run.isComing = true;
  let isDone = false;
  try {
    isDone = await moving;
  } finally {
    run.isSaving = false;
    run.isComing = false;
    if (!isDone) dropPresses();
    letIn();
  }
}

/** Saves what is in the cart. Its work answers whether that was saved. */
export async function saveAlone(work: () => Promise<boolean>): Promise<void> {
  if (isLocked()) return;
  run.isSaving = true;
  showToast.answered();
  let isSaved = false;
  try {
    isSaved = await work();
  } finally {
    run.isSaving = false;
    // After a saved bill the cart is empty: what a press finds there by now is the next customer's.
    run.mayStartAt = isSaved ? 0 : performance.now() + PRESS_AGAIN_MS;
    // A press would sell the goods of two customers as one, or answer a question unread.
    if (!isSaved) dropPresses();
    if (!isSaved && hasNextCome()) showToast.warning(NOT_SAVED, READ_MS);
    letIn();
  }
}

/** Whether somebody has gone on since Complete Sale was pressed. */
export const hasNextCome = () => run.waiting.some(({ isPress, isLeaving }) => !isPress && !isLeaving);

function dropPresses(): void {
  run.waiting = run.waiting.filter(({ isPress }) => !isPress);
}

/** Does what has waited, in its order, until the next bill is being saved. */
function letIn(): void {
  while (!run.isSaving && run.waiting.length > 0) {
    // The screen is to know what the one before has done.
    flushSync(() => undefined);
    run.waiting.shift()?.work();
  }
}
