import { useEffect, useRef } from "react";

/** So long a panel may still grow: the lists above the element come from the server. */
const SETTLES_MS = 600;
const CONTROL = ":is(input, select, button):enabled";

/** Brings an element into view, with some of what stands above it, and the keyboard to its first control. */
function leadTo(element: HTMLElement, above: string): void {
  const control = element.matches(CONTROL) ? element : element.querySelector<HTMLElement>(CONTROL);
  (control ?? element).focus({ preventScroll: true });
  element.style.scrollMarginBlock = `${above} 1rem`;
  const end = performance.now() + SETTLES_MS;
  const keepInView = () => {
    if (!element.contains(document.activeElement)) return;
    element.scrollIntoView({ block: "nearest" });
    if (performance.now() < end) requestAnimationFrame(keepInView);
  };
  keepInView();
}

/** Whoever has gone on to a menu or another part of the window keeps the keyboard there: the server may answer late. */
function isBusyElsewhere(element: HTMLElement): boolean {
  const { activeElement } = document;
  const page = element.closest("main");
  return page !== null && activeElement !== document.body && !page.contains(activeElement);
}

/** For what comes next in a set-up: whoever has done the step before is led to it, once, as soon as it can be done. */
export function useLead<Element extends HTMLElement>(isNext: boolean, above = "1rem") {
  const ref = useRef<Element>(null);
  const hasLed = useRef(false);
  useEffect(() => {
    if (!isNext || hasLed.current || !ref.current) return;
    hasLed.current = true;
    if (!isBusyElsewhere(ref.current)) leadTo(ref.current, above);
  }, [isNext, above]);
  return ref;
}

/** Brings a section into view, and the keyboard to what is filled in there. */
export function leadToSection(id: string): void {
  const section = document.getElementById(id);
  section?.scrollIntoView({ behavior: "smooth", block: "start" });
  const control =
    section?.querySelector<HTMLElement>(`form ${CONTROL}`) ?? section?.querySelector<HTMLElement>(CONTROL);
  control?.focus({ preventScroll: true });
}
