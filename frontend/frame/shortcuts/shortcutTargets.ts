/** Finding what a shortcut presses on the page as it is. */
import { POPUP_SURFACES } from "../../kit";

const TYPING = 'input, textarea, select, [contenteditable]:not([contenteditable="false"]), [role="textbox"]';

function isVisible(element: Element): boolean {
  return element.getClientRects().length > 0 && getComputedStyle(element).visibility !== "hidden";
}

/** The popup that was opened last. */
export function openPopup(): Element | undefined {
  return [...document.querySelectorAll(POPUP_SURFACES)].findLast(isVisible);
}

export function isTyping(event: KeyboardEvent): boolean {
  const { target } = event;
  return target instanceof Element && target.closest(TYPING) !== null && !isResting(target, event);
}

/** In the search of the sale screen the cursor rests all day: while it is empty, a letter with Ctrl or Alt is no text. */
function isResting(field: Element, { ctrlKey, altKey }: KeyboardEvent): boolean {
  return field.matches("input[data-cursor-rests]") && (field as HTMLInputElement).value === "" && (ctrlKey || altKey);
}

/** The first control that can be used now. */
export function findControl<Control extends HTMLElement>(
  area: ParentNode,
  selector: string,
  fits: (control: Control) => boolean = () => true,
): Control | undefined {
  return [...area.querySelectorAll<Control>(selector)].find(
    (control) => !control.matches(':disabled, [aria-disabled="true"]') && fits(control) && isVisible(control),
  );
}

/** Puts the cursor into a field, with its text selected so that typing replaces it. */
export function focusField(field: HTMLElement | undefined): void {
  field?.focus();
  if (field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement) field.select();
}
