import { POPUP_SURFACES } from "../../kit";
import { RETURN_SAVED_NAME } from "../../returns";
import { INVOICE_NAME } from "../receipt/InvoiceDialog";

/** What lies over the screen and takes the keys, the topmost last; the suggestions of the search don't. */
function openPopups(): Element[] {
  return [...document.querySelectorAll(POPUP_SURFACES)].filter(
    (surface) => surface.role !== "listbox" && surface.getClientRects().length > 0,
  );
}

export const isPopupOpen = (): boolean => openPopups().length > 0;

/** Whether this popup has the keys: it is open, and no other lies over it. */
export const isPopupOnTop = (name: string): boolean => openPopups().at(-1)?.ariaLabel === name;

/** Whether it only tells of the customer before: what is meant for the next one puts it away. */
export const isTellingOnTop = (): boolean => isPopupOnTop(INVOICE_NAME) || isPopupOnTop(RETURN_SAVED_NAME);

const FIELDS = "input, textarea, select, [contenteditable]:not([contenteditable='false'])";

/** The field in which somebody types or chooses; a checkbox is none. */
export function fieldOf(target: EventTarget | null): HTMLElement | null {
  if (!(target instanceof HTMLElement) || !target.matches(FIELDS)) return null;
  return target instanceof HTMLInputElement && ["checkbox", "radio", "button"].includes(target.type) ? null : target;
}
