import type { CounterAnswer, CounterChannel } from "../../../shared/bridge/counterChannel";
import { Refusal } from "../../../shared/refusal";

/** This PC's way to the shop server. The panels are shown only where there is one. */
export function shopChannel(): CounterChannel {
  if (!window.posCounter) throw new Refusal("Shop connection is unavailable.");
  return window.posCounter;
}

/** What an accepted answer holds; fails with the sentence of whoever refused. */
export async function dataOf<Data>(answer: Promise<CounterAnswer<Data>>): Promise<Data> {
  const given = await answer;
  if (!given.ok) throw new Refusal(given.error, given.code);
  return given.data;
}
