import { flushSync } from "react-dom";
import { type Answer, askAtStop, endStop, LEFT, type Stop, tellStopChanged } from "./stop";

interface Waiting {
  work(): void;
  /**
   * A press of Complete Sale, or of what takes its place. It is dropped if the sale before stays on the screen. An unsure one
   * can have been meant for that sale.
   */
  press?: "sure" | "unsure";
  /** It changes what has come before it. */
  isChange?: true;
  /** Somebody was chosen who pays. */
  isPayer?: true;
  /** It belongs to whoever leaves that sale, and not to the next customer. */
  isLeaving?: boolean;
}

/** One for the whole window: the screen may be left and opened again while a sale is being saved. */
const run = {
  /** Nothing of the sale may change: a bill is being saved, or a held order comes into the cart. */
  isSaving: false,
  isComing: false,
  waiting: [] as Waiting[],
};

/** A sale is being saved, or comes into the cart: nothing of it may change. */
export const isBusy = () => run.isSaving;

/** A bill is being saved. What comes into the cart has yet to be compared with the shop of today. */
export const isSaleSaving = () => run.isSaving && !run.isComing;

/** Lets something wait until the sale that is being saved is off the screen. */
export function waitForTurn(waiting: Waiting): void {
  if (waiting.press) forgetAnswer();
  run.waiting.push(waiting);
  if (waiting.isLeaving) endStop(LEFT);
  else tellStopChanged();
}

/**
 * Complete Sale was only the answer to a card where the same bill is completed now: since then, nothing was fetched for
 * another one. Sold at that press, it would lack its customer.
 */
function forgetAnswer(): void {
  const last = run.waiting.findLastIndex(({ press }) => press);
  const since = run.waiting.slice(last + 1);
  const isSameBill = since.length > 0 && since.every(({ isPayer, isChange }) => isPayer || isChange);
  if (isSameBill && run.waiting[last]?.press === "unsure") run.waiting.splice(last, 1);
}

/** Asks what becomes of the sale that is being saved, and waits for the answer, unless whoever sells was signed out. */
export const askMeanwhile = async (stop: Stop): Promise<Answer> =>
  run.waiting.some(({ isLeaving }) => isLeaving) ? LEFT : askAtStop(stop);

/** Does something on the bill that has stopped, before what has waited comes on it. */
export function doFirst(work: () => void): void {
  run.waiting.unshift({ work, isChange: true });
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
  run.isComing = true;
  await keepAlone(() => moving);
}

/** Saves what is in the cart. Its work answers whether that is off the screen. */
export async function saveAlone(work: () => Promise<boolean>): Promise<void> {
  if (!run.isSaving) await keepAlone(work);
}

async function keepAlone(work: () => Promise<boolean>): Promise<void> {
  run.isSaving = true;
  let isDone = false;
  try {
    isDone = await work();
  } finally {
    run.isSaving = false;
    run.isComing = false;
    if (!isDone) run.waiting = run.waiting.filter(({ press }) => !press);
    letIn();
  }
}

const isGoods = ({ press, isChange, isLeaving }: Waiting) => !press && !isChange && !isLeaving;

/** How much has been scanned, or begun otherwise, since Complete Sale was pressed. */
export const countNext = () => run.waiting.filter(isGoods).length;

/** Whether somebody has gone on since Complete Sale was pressed. */
export const hasNextCome = () => run.waiting.some(isGoods);

/** Whether the next customer's sale was completed, too: then nothing that waits can be meant for this one. */
export function isNextServed(): boolean {
  const first = run.waiting.findIndex(isGoods);
  return run.waiting.some(
    ({ press }, place) =>
      press && first >= 0 && place > first && (press === "sure" || run.waiting.slice(place).some(isGoods)),
  );
}

/** Does what has waited, in its order, until the next bill is being saved. */
function letIn(): void {
  while (!run.isSaving && run.waiting.length > 0) {
    // The screen is to know what the one before has done.
    flushSync(() => undefined);
    run.waiting.shift()?.work();
  }
}
