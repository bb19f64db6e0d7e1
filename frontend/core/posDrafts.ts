import { createContext, useCallback, useContext, useState, useSyncExternalStore } from "react";
import { type NextValue, resolved } from "./store/nextValue";

/** What is half typed, by name. It outlives the screen that shows it. */
export class DraftStore {
  readonly #values = new Map<string, unknown>();
  readonly #listeners = new Set<() => void>();

  readonly subscribe = (changed: () => void): (() => void) => {
    this.#listeners.add(changed);
    return () => this.#listeners.delete(changed);
  };

  /** Missing values are stored, so that each is made once and not once for every screen. */
  read<Value>(name: string, initial: Value | (() => Value)): Value {
    if (!this.#values.has(name)) this.#values.set(name, resolved(initial, undefined));
    return this.#values.get(name) as Value;
  }

  update<Value>(name: string, next: NextValue<Value>): void {
    this.#values.set(name, resolved(next, this.#values.get(name) as Value));
    for (const listener of this.#listeners) listener();
  }

  clear(): void {
    this.#values.clear();
  }
}

/** The drafts of the work tab; supplied by the work tabs. */
export const TabDrafts = createContext<DraftStore | null>(null);
/** The drafts that all work tabs have in common, for as long as somebody is signed in. */
export const SharedDrafts = createContext<DraftStore | null>(null);
/** The drafts of the sale in progress, whichever page its tab shows; supplied by the work tabs. */
export const SaleDrafts = createContext<DraftStore | null>(null);

/**
 * Exchange credit is made on the orders screen and spent on the sale screen, which may be another tab. The goods that get
 * labels wait for whoever looks at the settings: another page in its place ends a tab's own drafts.
 */
const SHARED: ReadonlySet<string> = new Set(["exchangeCredit", "labels.chosen", "labels.asked"]);
/** What the orders screen says of the sale in progress. */
const OF_SALE = "usedExchange";

/** The drafts that keep a value of this name, for what must know them at the moment of an event. */
export function useDrafts(name: string): DraftStore {
  const [own] = useState(() => new DraftStore());
  const shared = useContext(SharedDrafts) ?? own;
  const ofTab = useContext(TabDrafts) ?? shared;
  const ofSale = useContext(SaleDrafts) ?? ofTab;
  if (SHARED.has(name)) return shared;
  return name === OF_SALE ? ofSale : ofTab;
}

/** Whether there are goods in the cart: the sale screen keeps its lines under this name. */
export const hasSaleLines = (sale: DraftStore): boolean => sale.read<readonly unknown[]>("cart", []).length > 0;

/** Whether something would be lost with the sale: goods, or money that was typed under "Receive" and stands in no book. */
export const isSaleUnfinished = (sale: DraftStore): boolean =>
  hasSaleLines(sale) || Number(sale.read<{ amount: string } | null>("receiving", null)?.amount ?? 0) !== 0;

/** Like React's `useState`, for work that survives a visit to another page in the same tab. */
export function usePosDraftState<Value>(
  name: string,
  initial: Value | (() => Value),
): [Value, (next: NextValue<Value>) => void] {
  const drafts = useDrafts(name);
  const value = useSyncExternalStore(drafts.subscribe, () => drafts.read(name, initial));
  const update = useCallback((next: NextValue<Value>) => drafts.update(name, next), [drafts, name]);
  return [value, update];
}
