/** What a press is for. A label's text is for its control. */
function meantBy(target: EventTarget | null): Element | null {
  if (!(target instanceof Element)) return null;
  return target.closest("label")?.control ?? target.closest("button, a, input, select, textarea, summary") ?? target;
}

/**
 * Whoever double-clicks everything means one thing by it. Where the first half has changed the screen, the second would land
 * on whatever lies there now, such as "Complete Sale" under a dialog that has closed. Answers what ends it.
 */
export function ignoreSecondHalves(): () => void {
  let meant: Element | null = null;
  let presses = 0;
  const press = (event: MouseEvent) => {
    const { detail: count, target } = event;
    // Keys and scripts click without a count.
    if (count === 0) return;
    // Nobody is told of a press on something disabled: then this one begins anew.
    const goesOn = count > 1 && count <= presses + 1;
    presses = count;
    if (!goesOn) {
      meant = meantBy(target);
    } else if (meantBy(target) !== meant) {
      event.preventDefault();
      event.stopPropagation();
    }
  };
  // Lists choose as soon as the button is down.
  const events = ["mousedown", "click"] as const;
  for (const name of events) window.addEventListener(name, press, { capture: true });
  return () => {
    for (const name of events) window.removeEventListener(name, press, { capture: true });
  };
}
