import { type KeyboardEvent, type RefObject, useEffect, useRef } from "react";
import type { CatalogueItem } from "../../catalogue";
import { cardByLetters, type SizeCard } from "./sizeCards";

const NEXT_DIGIT_MS = 700;
const NEXT_LETTER_MS = 900;
const STEPS: Partial<Record<string, 1 | -1>> = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 };

/** Chooses among the cards by their number, their first letters, or the arrows and Enter. */
export function useSizePickerKeys(
  frame: RefObject<HTMLElement | null>,
  cards: readonly SizeCard[],
  onPick: (variant: CatalogueItem) => void,
): (event: KeyboardEvent) => void {
  const digits = useRef({ typed: "", timer: 0 });
  const letters = useRef({ typed: "", at: 0 });
  useEffect(() => () => clearTimeout(digits.current.timer), []);

  const buttons = () => [...(frame.current?.querySelectorAll<HTMLButtonElement>("[data-size-card]") ?? [])];
  const focused = (among: HTMLButtonElement[]) => among.indexOf(document.activeElement as HTMLButtonElement);
  const pickNumber = (number: number) => {
    digits.current.typed = "";
    const card = cards[number - 1];
    if (card && !card.isDisabled) onPick(card.variant);
  };

  const pressDigit = (digit: string) => {
    const waiting = digits.current;
    clearTimeout(waiting.timer);
    const number = Number(waiting.typed + digit);
    if (number === 0) return;
    waiting.typed = String(number);
    if (number * 10 > cards.length) pickNumber(number);
    else waiting.timer = window.setTimeout(() => pickNumber(number), NEXT_DIGIT_MS);
  };

  const pressLetter = (letter: string, at: number) => {
    const before = at - letters.current.at < NEXT_LETTER_MS ? letters.current.typed : "";
    letters.current = { typed: before + letter.toLowerCase(), at };
    buttons()[cardByLetters(cards, letters.current.typed)]?.focus();
  };

  const step = (change: 1 | -1) => {
    const open = buttons().filter((button) => !button.disabled);
    const place = focused(open);
    const next = place < 0 ? (change > 0 ? 0 : -1) : (place + change) % open.length;
    open.at(next)?.focus();
  };

  return (event) => {
    const { key, ctrlKey, altKey, metaKey, shiftKey } = event;
    // Escape closes whatever is on top, by itself.
    if (key === "Escape") return;
    event.stopPropagation();
    if (ctrlKey || altKey || metaKey) return;

    const change = key === "Tab" ? (shiftKey ? -1 : 1) : STEPS[key];
    if (change) step(change);
    else if (key === "Enter") {
      const card = cards[focused(buttons())] ?? cards.find(({ isDisabled }) => !isDisabled);
      if (card && !event.repeat) onPick(card.variant);
    } else if (/^\d$/.test(key)) pressDigit(key);
    else if (/^[\p{L}_.]$/u.test(key)) pressLetter(key, event.timeStamp);
    else return;
    event.preventDefault();
  };
}
