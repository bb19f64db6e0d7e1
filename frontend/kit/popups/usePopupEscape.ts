import { useEffect } from "react";

const CLOSE_BUTTONS = "button[data-popup-close]";
/**
 * Everything that opens over the page. It handles Escape by itself while it is on top. A list box that always stands in
 * its page says so.
 */
export const POPUP_SURFACES =
  '[role="dialog"], [role="alertdialog"], [role="menu"], [role="listbox"]:not([data-in-page]), [data-escape-surface]';

/** Marks a control that takes Escape itself while the focus is in it. */
export const OWN_ESCAPE = "data-own-escape";

/** Escape closes the topmost popup, by a press of its close button, and nothing else. For the start of the frame. */
export function usePopupEscape(): void {
  useEffect(() => {
    window.addEventListener("keydown", closeTopmostPopup, { capture: true });
    return () => window.removeEventListener("keydown", closeTopmostPopup, { capture: true });
  }, []);
}

function closeTopmostPopup(event: KeyboardEvent): void {
  if (event.key !== "Escape" || event.defaultPrevented || event.repeat || event.isComposing) return;
  if (event.target instanceof Element && event.target.closest(`[${OWN_ESCAPE}]`)) return;
  const button = topmostCloseButton();
  if (!button) return;
  const fromCart = event.target instanceof Element && event.target.closest("[data-cart-row]");
  if (fromCart && !button.closest(POPUP_SURFACES)) return;
  if (isCovered(button)) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  button.click();
}

function topmostCloseButton(): HTMLButtonElement | undefined {
  let topmost: HTMLButtonElement | undefined;
  for (const button of document.querySelectorAll<HTMLButtonElement>(CLOSE_BUTTONS)) {
    if (button.disabled || !isRendered(button)) continue;
    if (!topmost || layerOf(button) >= layerOf(topmost)) topmost = button;
  }
  return topmost;
}

/** Whether another surface lies over the popup of this button. At the same level, what comes later in the page does. */
function isCovered(button: Element): boolean {
  const popup = button.closest(POPUP_SURFACES);
  const layer = layerOf(button);
  return [...document.querySelectorAll(POPUP_SURFACES)].some((surface) => {
    if (surface.contains(button) || !isRendered(surface) || isHidden(surface)) return false;
    const isBeneath = popup && popup.compareDocumentPosition(surface) === Node.DOCUMENT_POSITION_PRECEDING;
    return isBeneath ? layerOf(surface) > layer : layerOf(surface) >= layer;
  });
}

const isRendered = (element: Element) => element.getClientRects().length > 0;

const isHidden = (element: Element) =>
  getComputedStyle(element).visibility === "hidden" || element.closest('[aria-hidden="true"]') !== null;

/** The highest stacking level of the element and all that contains it. */
function layerOf(element: Element): number {
  let layer = 0;
  for (let each: Element | null = element; each; each = each.parentElement) {
    const level = Number.parseInt(getComputedStyle(each).zIndex, 10);
    if (level > layer) layer = level;
  }
  return layer;
}
