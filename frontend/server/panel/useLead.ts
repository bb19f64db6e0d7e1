import { useEffect, useRef } from "react";

/** So long a panel may still grow: the lists above the element come from the server. */
const SETTLES_MS = 600;
const CONTROL = ":is(input, select, button):enabled";

/** Brings an element into view, and the keyboard to its first control. */
function leadTo(element: HTMLElement): void {
  const control = element.matches(CONTROL) ? element : element.querySelector<HTMLElement>(CONTROL);
  (control ?? element).focus({ preventScroll: true });
  element.style.scrollMarginBlock = "1rem";
  const end = performance.now() + SETTLES_MS;
  const keepInView = () => {
    if (!element.contains(document.activeElement)) return;
    element.scrollIntoView({ block: "nearest" });
    if (performance.now() < end) requestAnimationFrame(keepInView);
  };
  keepInView();
}

/** For what comes next in a set-up: whoever has done the step before is led to it, once, as soon as it can be done. */
export function useLead<Element extends HTMLElement>(isNext: boolean) {
  const ref = useRef<Element>(null);
  const hasLed = useRef(false);
  useEffect(() => {
    if (!isNext || hasLed.current || !ref.current) return;
    hasLed.current = true;
    leadTo(ref.current);
  }, [isNext]);
  return ref;
}
