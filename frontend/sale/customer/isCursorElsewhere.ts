/** Whoever has gone on while something was stored must not lose the cursor, and what is half typed with it. */
export function isCursorElsewhere(panel: HTMLElement | null): boolean {
  const focused = document.activeElement;
  return focused !== document.body && !panel?.contains(focused);
}
