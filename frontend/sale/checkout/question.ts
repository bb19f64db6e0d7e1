import { Refusal } from "../../../shared/refusal";
import type { UnreadNumber } from "../draft/saleDraft";

/** An answer with which a sale that has stopped goes on. */
export interface WayOn {
  label: string;
  /** What it changes before everything is looked at again. */
  take?(): unknown;
  /** What had to be waited for is on the screen by now. */
  looksAnew?: true;
}

export const TRY_AGAIN: WayOn = { label: "Try again", looksAnew: true };

/** What only the cashier can tell. With one way on, the key of Complete Sale takes it; of several, she has to choose. */
export class Question extends Refusal {
  constructor(
    message: string,
    readonly ways: readonly WayOn[] = [{ label: "Sell anyway" }],
    readonly details: readonly string[] = [],
  ) {
    super(message);
  }
}

/** What was answered since Complete Sale was pressed, by its questions. */
export type Answered = ReadonlySet<string>;

/** Asks, unless that was answered. */
export function ask(answered: Answered, ...question: ConstructorParameters<typeof Question>): void {
  if (!answered.has(question[0])) throw new Question(...question);
}

/** Where on the screen the cursor goes when somebody returns to a bill that has stopped; the product search when not given. */
export type StopPlace =
  | "discount"
  | "receive"
  | "paid"
  | "split"
  | "customer"
  | "patient"
  | (Pick<UnreadNumber, "cartId"> & Partial<Pick<UnreadNumber, "box">>);

const places = new WeakMap<object, StopPlace>();

export const placeOf = (error: unknown): StopPlace | undefined =>
  error instanceof Error ? places.get(error) : undefined;

export function refuseAt(place: StopPlace, message: string): never {
  const refusal = new Refusal(message);
  places.set(refusal, place);
  throw refusal;
}

/** Notes where the cursor is to go if the work refuses the sale and doesn't say so itself. */
export function at<Result>(place: StopPlace, work: () => Result): Result {
  try {
    return work();
  } catch (error) {
    if (error instanceof Error && !places.has(error)) places.set(error, place);
    throw error;
  }
}
