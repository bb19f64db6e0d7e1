import type { KeyboardEvent } from "react";
import { getPosShortcuts } from "../../core/settings";
import { POPUP_SURFACES } from "../../kit";

/** Marks a row that the arrow keys reach. */
export const ORDER_ROW = { "data-order-row": "" } as const;

/** The arrow keys go from the search to the rows and round through them; the search has a key of its own. */
export function handleOrdersKeyboard(event: KeyboardEvent<HTMLElement>, search: HTMLInputElement | null): void {
  const { key, target } = event;
  if (event.nativeEvent.isComposing || event.ctrlKey || event.altKey || event.metaKey) return;
  if (!(target instanceof HTMLElement) || target.closest(POPUP_SURFACES)) return;
  if (key === getPosShortcuts().ordersSearch) {
    event.preventDefault();
    search?.focus();
    search?.select();
    return;
  }
  const rows = [...event.currentTarget.querySelectorAll<HTMLElement>("[data-order-row]")];
  const isInSearch = target === search;
  const place = rows.indexOf(target);
  if (!isInSearch && place < 0) return;

  const last = rows.length - 1;
  const targets: Partial<Record<string, number>> = isInSearch
    ? { ArrowDown: 0, ArrowUp: last, ...(!event.shiftKey && { Tab: 0 }) }
    : { ArrowDown: (place + 1) % rows.length, ArrowUp: place === 0 ? last : place - 1, Home: 0, End: last };
  const row = rows[targets[key] ?? -1];
  if (!row) return;
  event.preventDefault();
  row.focus({ preventScroll: true });
  row.scrollIntoView({ block: "nearest" });
}
