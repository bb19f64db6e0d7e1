import { watchWholeFields } from "../../kit";

const numberField = (target: EventTarget | null): HTMLInputElement | undefined =>
  target instanceof HTMLInputElement && target.type === "number" ? target : undefined;

/** The wheel scrolls the page and never changes a number. */
function letPageScroll(): void {
  numberField(document.activeElement)?.blur();
}

/** Browsers take the "e" of 1e5 in a number, and then answer an empty one. */
function refuseLetters(event: KeyboardEvent): void {
  const isShortcut = event.ctrlKey || event.altKey || event.metaKey;
  if (numberField(event.target) && !isShortcut && /^[a-z]$/i.test(event.key)) event.preventDefault();
}

/** How the number fields of all screens behave; answers what ends it. */
export function watchNumberFields(): () => void {
  const stopSelecting = watchWholeFields();
  document.addEventListener("wheel", letPageScroll, { passive: true });
  document.addEventListener("keydown", refuseLetters);
  return () => {
    stopSelecting();
    document.removeEventListener("wheel", letPageScroll);
    document.removeEventListener("keydown", refuseLetters);
  };
}
