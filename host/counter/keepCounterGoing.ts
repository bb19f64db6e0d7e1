import type { HostContext } from "../context";
import { counterOf } from "./counter";

/** On a counter the exchange with the shop server starts and ends with the shop. */
export function keepCounterGoing(context: HostContext): () => Promise<void> {
  const counter = counterOf(context);
  counter.open();
  return () => counter.close();
}
