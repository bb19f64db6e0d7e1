import { type KeyboardEvent, type RefObject, useState } from "react";
import { flushSync } from "react-dom";
import type { CatalogueItem } from "../../catalogue";
import { usePosShortcuts } from "../../core/settings/usePosShortcuts";
import { cardsByText, type SizeCards } from "./sizeCards";

const STEPS: Partial<Record<string, 1 | -1>> = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 };

interface Inputs extends Pick<SizeCards, "cards" | "isNumbered"> {
  onPick(variant: CatalogueItem): void;
  /** Complete Sale was pressed: it goes on once the question is closed. */
  onCheckout(): void;
}

/**
 * Chooses among the cards by what is written on them, or the arrows. The marked one has the focus, and Enter takes no other:
 * at first there is none.
 */
export function useSizePickerKeys(frame: RefObject<HTMLElement | null>, inputs: Inputs) {
  const { cards, onPick, onCheckout } = inputs;
  const [typed, setTyped] = useState("");
  const { fitting, meant } = cardsByText(inputs, typed);
  const { checkout } = usePosShortcuts();

  const buttons = () => [...(frame.current?.querySelectorAll<HTMLButtonElement>("[data-size-card]") ?? [])];
  const marked = (among: HTMLButtonElement[]) => among.indexOf(document.activeElement as HTMLButtonElement);

  const type = (text: string) => {
    flushSync(() => setTyped(text));
    const next = cardsByText(inputs, text);
    const card = cards[next.meant];
    if (card && next.isComplete) return onPick(card.variant);
    const dialog = frame.current?.closest<HTMLElement>("[role=dialog]");
    // What fits stands first.
    if (dialog) dialog.scrollTop = 0;
    (buttons()[next.meant] ?? dialog)?.focus();
  };

  const step = (change: 1 | -1) => {
    const open = buttons().filter((button, place) => !button.disabled && fitting[place]);
    const place = marked(open);
    const next = place < 0 ? (change > 0 ? 0 : -1) : (place + change) % open.length;
    open.at(next)?.focus();
  };

  const pressKey = (event: KeyboardEvent) => {
    const { key, ctrlKey, altKey, metaKey, shiftKey } = event;
    // Escape closes whatever is on top, by itself.
    if (key === "Escape") return;
    if (key === checkout && !event.repeat) return onCheckout();
    event.stopPropagation();
    if (ctrlKey || altKey || metaKey) return;

    const change = key === "Tab" ? (shiftKey ? -1 : 1) : STEPS[key];
    if (change) step(change);
    else if (key === "Enter") {
      const card = cards[marked(buttons())];
      if (card && !event.repeat) onPick(card.variant);
    } else if (key === "Backspace") type(typed.slice(0, -1));
    else if ([...key].length === 1) type((typed + key).trimStart());
    else return;
    event.preventDefault();
  };

  return { pressKey, typed, fitting, meant };
}
