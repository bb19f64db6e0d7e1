import type { KeyboardEvent } from "react";
import { flushSync } from "react-dom";
import { OWN_ESCAPE } from "../../kit";
import {
  cartIdOf,
  cartLineAround,
  focusInView,
  hasModifier,
  quantityFieldOf,
  shownCartLines,
  tradeFieldOf,
} from "./cartPlaces";

interface CartActions {
  selectedId: string;
  select(cartId: string): void;
  removeItem?(cartId: string): void;
  focusSearch(): void;
}

type Key = KeyboardEvent<HTMLElement>;

/** The keys of a line, before the control inside it sees them. */
export function pressLineKey(event: Key, actions: CartActions): void {
  const line = cartLineAround(event.target);
  if (line && handledByLine(event, line, actions)) endHere(event);
}

function handledByLine(event: Key, line: HTMLElement, { select, focusSearch }: CartActions): boolean {
  const target = event.target as HTMLElement;
  const isOnLine = target === line;
  if (hasModifier(event)) return false;

  switch (event.key) {
    case "Tab":
      if (isOnLine && event.shiftKey) focusSearch();
      else tabWithin(line, target, event.shiftKey);
      return true;
    case "Escape":
      if (target.closest(`[${OWN_ESCAPE}]`)) return false;
      select(cartIdOf(line));
      focusInView(line);
      return true;
    case "ArrowUp":
    case "ArrowDown": {
      const field = fieldOf(line, target);
      if (event.shiftKey || !(isOnLine || field)) return false;
      goToNeighbour(line, event.key === "ArrowDown" ? 1 : -1, field, select);
      return true;
    }
    case "ArrowLeft":
    case "ArrowRight":
      return !event.shiftKey && goToButton(line, target, event.key === "ArrowRight" ? 1 : -1);
    case "Enter": {
      const quantity = quantityFieldOf(line);
      if (!isOnLine || event.shiftKey || !quantity) return false;
      focusInView(quantity);
      return true;
    }
    default:
      return false;
  }
}

/** Which of the line's two fields has the focus. */
function fieldOf(line: HTMLElement, target: HTMLElement): typeof quantityFieldOf | undefined {
  return [quantityFieldOf, tradeFieldOf].find((find) => find(line) === target);
}

/** Tab goes round the quantity and the trade offer, and never leaves the line. */
function tabWithin(line: HTMLElement, target: HTMLElement, backwards: boolean): void {
  const fields = [quantityFieldOf(line), tradeFieldOf(line)].filter((field) => field !== null);
  const place = fields.indexOf(target as HTMLInputElement);
  const next = backwards ? fields.at(place <= 0 ? -1 : place - 1) : fields[(place + 1) % fields.length];
  if (next) focusInView(next);
}

function goToNeighbour(
  line: HTMLElement,
  change: 1 | -1,
  field: typeof quantityFieldOf | undefined,
  select: CartActions["select"],
): void {
  const lines = shownCartLines();
  const next = lines[lines.indexOf(line) + change];
  if (!next) return;
  // The trade offer of a line may show only once the line is the current one. A digit may follow at once.
  flushSync(() => select(cartIdOf(next)));
  focusInView(field ? (field(next) ?? quantityFieldOf(next) ?? next) : next);
}

/** The buttons of a line are not in the Tab order: the arrows lead to them, from the line itself. */
function goToButton(line: HTMLElement, target: HTMLElement, change: 1 | -1): boolean {
  const buttons = [...line.querySelectorAll<HTMLButtonElement>("button:enabled")];
  const place = buttons.indexOf(target as HTMLButtonElement);
  if (target !== line && place < 0) return false;
  const next = place < 0 && change < 0 ? buttons.at(-1) : buttons[place + change];
  focusInView(next ?? line);
  return true;
}

/** The keys of the whole panel, after the control that has the focus. */
export function pressPanelKey(event: Key, { selectedId, select, removeItem }: CartActions): void {
  if (event.key === "Delete" && event.altKey) {
    const line = cartLineAround(event.target);
    const cartId = line ? cartIdOf(line) : selectedId;
    if (!removeItem || !cartId) return;
    endHere(event);
    removeItem(cartId);
  }
  if (event.ctrlKey && (event.key === "ArrowDown" || event.key === "ArrowUp")) {
    const lines = shownCartLines();
    const place = lines.findIndex((line) => cartIdOf(line) === selectedId);
    const next = event.key === "ArrowDown" ? lines[(place + 1) % lines.length] : lines.at(place <= 0 ? -1 : place - 1);
    if (!next) return;
    endHere(event);
    select(cartIdOf(next));
    focusInView(quantityFieldOf(next) ?? next);
  }
}

/** Neither the screen's keys nor the control see it any more. */
export function endHere(event: Key): void {
  event.preventDefault();
  event.stopPropagation();
}
