import type { KeyboardEvent } from "react";
import { flushSync } from "react-dom";
import type { CatalogueItem } from "../../catalogue";
import { showToast } from "../../core/showToast";
import { isBarcode } from "../../kit";
import {
  cartIdOf,
  cartQuantityFields,
  FILTER_NAME,
  focusInView,
  quantityFieldOf,
  shownCartLines,
} from "../cartView/cartPlaces";
import { readRequest, waitingQuantity } from "../scan/resolveScan";
import { isBusy } from "../screen/saveAlone";
import { groupStock, type ProductGroup } from "./productGroups";
import { howToCount } from "./searchAdvice";
import { selectSearch } from "./selectSearch";
import { strangeNumber } from "./strangeNumber";

export interface SearchKeyOptions {
  /** The current line of the cart; empty for none. */
  selectedId: string;
  products: readonly CatalogueItem[];
  /** Answers false for a text that is no code. */
  takeCode(text: string): boolean;
  notFound(text: string): void;
  /** A scanner has typed it, and not a person. */
  wasScanned(text: string): boolean;
  /** The products that a text finds. */
  suggestions(text: string): readonly ProductGroup[];
  /** The place of the highlighted suggestion; -1 for none. */
  highlighted: number;
  highlight(place: number): void;
  showSuggestions(shown: boolean): void;
  setText(text: string): void;
  pick(group: ProductGroup, qty?: number): void;
}

type Key = KeyboardEvent<HTMLInputElement>;

/** The keys of the product search: a scan, a search, or a way into the cart. */
export function handlePosSearchKey(event: Key, options: SearchKeyOptions): void {
  if (event.nativeEvent.isComposing) return;
  const isPlain = !(event.shiftKey || event.ctrlKey || event.altKey || event.metaKey);
  switch (event.key) {
    case "Tab":
      if (isPlain && !takeTyped(event, options)) enterCart(event, options);
      break;
    case "ArrowDown":
    case "ArrowUp": {
      event.preventDefault();
      const change = event.key === "ArrowDown" ? 1 : -1;
      const isEmpty = event.currentTarget.value.trim() === "";
      if (!isEmpty) moveHighlight(event.currentTarget.value, change, options);
      else if (isPlain) moveToLine(change, options);
      break;
    }
    case "Enter":
      event.preventDefault();
      event.stopPropagation();
      takeText(event.currentTarget, options);
      break;
    case "Escape":
      event.preventDefault();
      options.setText("");
      options.showSuggestions(false);
      options.highlight(-1);
      break;
  }
}

/**
 * Sells what is being typed, as Enter does, and leads to its quantity, as in a purchase: one that is typed next is never
 * meant for the line before. What is marked has been looked for already.
 */
function takeTyped(event: Key, options: SearchKeyOptions): boolean {
  const box = event.currentTarget;
  const { value, selectionStart, selectionEnd } = box;
  const text = value.trim();
  if (selectionStart !== selectionEnd || waitingQuantity(text) === text) return false;
  event.preventDefault();
  flushSync(() => takeText(box, options));
  const line = shownCartLines().find((each) => each.ariaCurrent === "true");
  const quantity = line && quantityFieldOf(line);
  if (quantity && box.value === "" && document.activeElement === box) focusInView(quantity);
  return true;
}

/** To the quantity of the current line, or to the cart's filter. */
function enterCart(event: Key, { selectedId, showSuggestions }: SearchKeyOptions): void {
  const fields = cartQuantityFields();
  // Behind a bill on its way, a quantity is for what was scanned since, whichever line takes it.
  const line = selectedId || (isBusy() && fields.at(-1)?.dataset.cartQuantity);
  const target = line
    ? fields.find((field) => field.dataset.cartQuantity === line)
    : document.querySelector<HTMLInputElement>(`[aria-label="${FILTER_NAME}"]`);
  if (!target || target.disabled) return;
  event.preventDefault();
  showSuggestions(false);
  focusInView(target);
}

function moveToLine(change: 1 | -1, { selectedId, showSuggestions }: SearchKeyOptions): void {
  const lines = shownCartLines();
  if (lines.length < 2) return;
  const current = lines.findIndex((line) => cartIdOf(line) === selectedId);
  const next = current < 0 ? lines.at(change > 0 ? 0 : -1) : (lines[current + change] ?? lines[current]);
  showSuggestions(false);
  // The line becomes the current one as it takes the focus.
  if (next) focusInView(next);
}

/** Round through the products that there are. */
function moveHighlight(text: string, change: 1 | -1, options: SearchKeyOptions): void {
  const groups = options.suggestions(text);
  if (groups.length === 0) return;
  options.showSuggestions(true);
  const from = options.highlighted < 0 && change < 0 ? 0 : options.highlighted;
  const round = groups.map((_, step) => (from + change * (step + 1) + groups.length * 2) % groups.length);
  options.highlight(round.find((place) => groupStock(groups[place] as ProductGroup) > 0) ?? -1);
}

function takeText(box: HTMLInputElement, options: SearchKeyOptions): void {
  const text = box.value;
  if (text.trim() && !options.takeCode(text)) pickFound(text, options);
  options.highlight(-1);
  // The next scan takes the place of what is left.
  selectSearch(box);
}

/** How many are asked for before the name of goods; nothing where nobody has said so. */
export function askedQuantity(products: readonly CatalogueItem[], text: string): number | undefined {
  const { qty, term } = readRequest(products, text);
  return term === text.trim() ? undefined : qty;
}

/** As many as somebody buys of one thing. */
const FEW = /^\p{Nd}{1,2}$/u;

/**
 * The highlighted product, or the only one, unless a number in the text may be its quantity. No scanner chooses from several,
 * and a quantity that waits for its code none.
 */
function pickFound(text: string, options: SearchKeyOptions): void {
  const { selectedId, products, suggestions, highlighted, pick, notFound, wasScanned } = options;
  const groups = suggestions(text);
  const isWaiting = waitingQuantity(text) === text;
  const only = groups.length === 1 && !isWaiting ? groups[0] : undefined;
  const { term } = readRequest(products, text);
  // Goods that have a 6 somewhere in their codes are many.
  const meant = only ?? (FEW.test(term) && !isWaiting ? groups[0] : undefined);
  const number = meant && highlighted < 0 ? strangeNumber(term, meant) : undefined;
  const group = groups[highlighted] ?? (number === undefined ? only : undefined);
  const isCode = wasScanned(text) || (number !== undefined && isBarcode(term));
  if (group) pick(group, askedQuantity(products, text));
  else if ((groups.length === 0 || isCode) && !isWaiting) notFound(text);
  else if (meant && number !== undefined) showToast.warning(howToCount(number, term, meant, selectedId !== ""));
}
