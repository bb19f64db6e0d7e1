const STOPS = "a[href], button, input, select, textarea, [tabindex]";

/** The controls at which Tab stops within an element. */
function tabStops(area: Element): HTMLElement[] {
  return [...area.querySelectorAll<HTMLElement>(STOPS)].filter(
    (control) => control.tabIndex >= 0 && !control.matches(":disabled") && control.getClientRects().length > 0,
  );
}

/**
 * Lets Tab go round within a few elements that lie over the page, wherever they stand in it: from the last control of
 * each to the first one of the next, and with Shift the other way. An element without controls is no part of the round.
 */
export function tabRound(event: KeyboardEvent, ...areas: readonly Element[]): void {
  if (event.key !== "Tab" || event.ctrlKey || event.defaultPrevented) return;
  const [leaving, step, entering] = event.shiftKey ? [0, -1, -1] : [-1, 1, 0];
  const stops = areas.map(tabStops);
  const from = stops.findIndex((controls) => controls.at(leaving) === document.activeElement);
  const next = from >= 0 && stops.at((from + step) % stops.length)?.at(entering);
  if (!next) return;
  event.preventDefault();
  next.focus();
}
