import { POPUP_SURFACES } from "../../frame/kit";

/** Whether anything lies over the screen that takes the keys; the suggestions of the search don't. */
export function isPopupOpen(): boolean {
  return [...document.querySelectorAll(POPUP_SURFACES)].some(
    (surface) => surface.role !== "listbox" && surface.getClientRects().length > 0,
  );
}

const FIELDS = "input, textarea, select, [contenteditable]:not([contenteditable='false'])";

/** The field in which somebody types or chooses; a checkbox is none. */
export function fieldOf(target: EventTarget | null): HTMLElement | null {
  if (!(target instanceof HTMLElement) || !target.matches(FIELDS)) return null;
  return target instanceof HTMLInputElement && ["checkbox", "radio", "button"].includes(target.type) ? null : target;
}
