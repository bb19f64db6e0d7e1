import type { UnreadNumber } from "../draft/saleDraft";

/**
 * Where things are in the cart that is on show, for the keys: lines by their `cartId`, their fields, and the filter.
 * The attributes are set by `CartLineRow`, `CartQuantityInput` and `TradeDiscount`.
 */
const LINE = "[data-cart-row]";
const QUANTITY = "[data-cart-quantity]";
const TRADE = "[data-cart-trade]";

export const FILTER_NAME = "Find an item in the cart";

/** The line that an element stands in, or is. */
export function cartLineAround(element: EventTarget | null): HTMLElement | null {
  return element instanceof Element ? element.closest<HTMLElement>(LINE) : null;
}

export function shownCartLines(): HTMLElement[] {
  return [...document.querySelectorAll<HTMLElement>(LINE)];
}

export const cartIdOf = (line: HTMLElement): string => line.dataset.cartRow ?? "";

/** Puts the focus on a line, if it is shown. */
export function focusCartLine(cartId: string): boolean {
  const line = shownCartLines().find((each) => cartIdOf(each) === cartId);
  if (line) focusInView(line);
  return line !== undefined;
}

/** The quantity fields of the shown lines, in their order. Each names its line as `data-cart-quantity`. */
export function cartQuantityFields(): HTMLInputElement[] {
  return [...document.querySelectorAll<HTMLInputElement>(`${LINE} ${QUANTITY}`)];
}

/** Puts the cursor into the cart's filter, if the cart is shown. */
export function focusCartFilter(): void {
  const filter = document.querySelector<HTMLInputElement>(`[aria-label="${FILTER_NAME}"]`);
  if (filter) focusInView(filter);
}

const usable = (line: HTMLElement, field: string) => line.querySelector<HTMLInputElement>(`${field}:enabled`);

export const quantityFieldOf = (line: HTMLElement) => usable(line, QUANTITY);
export const tradeFieldOf = (line: HTMLElement) => usable(line, TRADE);

/** Puts the cursor into a box of a line, which may have been out of sight until now and need some frames to be drawn. */
export function focusLineBox(cartId: string, box: UnreadNumber["box"], frames = 30): void {
  const line = shownCartLines().find((each) => cartIdOf(each) === cartId);
  const field = { quantity: QUANTITY, trade: TRADE, acres: "[aria-label^=Acres]" }[box];
  if (line) focusInView(usable(line, field) ?? line);
  else if (frames > 0) requestAnimationFrame(() => focusLineBox(cartId, box, frames - 1));
}

/** Fields get their text selected, so that typing replaces it. */
export function focusInView(element: HTMLElement): void {
  element.focus({ preventScroll: true });
  if (element instanceof HTMLInputElement) element.select();
  (cartLineAround(element) ?? element).scrollIntoView({ block: "nearest" });
}

/**
 * What a field gets back once a scan has been typed into it. A quantity that was only looked at must not count as typed:
 * without a number it stays as it is.
 */
export const textToGiveBack = (field: HTMLInputElement): string =>
  field.dataset.cartTyped === "false" ? "" : field.value;

type Modifiers = Pick<KeyboardEvent, "ctrlKey" | "altKey" | "metaKey">;

/** Shift aside, which only turns the direction of Tab. */
export const hasModifier = (event: Modifiers): boolean => event.ctrlKey || event.altKey || event.metaKey;
