/** Where a number is typed. */
export const NUMBER_BOX = "input[data-number]";

/** What typing replaces as a whole: numbers, and texts that were copied to be changed (`data-selects-whole`). */
const WHOLE = `${NUMBER_BOX}, input[data-selects-whole]`;

const wholeField = ({ target }: Event): HTMLInputElement | undefined =>
  target instanceof HTMLInputElement && target.matches(WHOLE) ? target : undefined;

/** What somebody has marked with the mouse stays marked. */
const isUnmarked = (field: HTMLInputElement) => field.selectionStart === field.selectionEnd;

/** Once more after the event: a press of the mouse and an arrow key set the cursor only then. */
function selectSoon(field: HTMLInputElement, isWanted = () => true): void {
  const again = setTimeout(() => document.activeElement === field && isWanted() && field.select());
  // Unless a key comes first: its digit would be lost to the next one.
  field.addEventListener("keydown", () => clearTimeout(again), { once: true });
}

function selectFocused(event: Event): void {
  const field = wholeField(event);
  if (!field) return;
  field.select();
  selectSoon(field);
}

/** Also where the cursor is in it already. A press on a marked number takes the mark away, after the event too. */
function selectPressed(event: Event): void {
  const field = wholeField(event);
  if (!field) return;
  if (isUnmarked(field)) field.select();
  selectSoon(field, () => isUnmarked(field));
}

/** Left and Right move the cursor, unless the field has taken them to step its number. */
function selectAfterArrow(event: KeyboardEvent): void {
  const field = wholeField(event);
  const isStep =
    ["ArrowUp", "ArrowDown"].includes(event.key) ||
    (["ArrowLeft", "ArrowRight"].includes(event.key) && event.defaultPrevented);
  if (field && isStep) setTimeout(selectSoon, 0, field);
}

/** Sees to it in all screens that typing replaces such a field's content; answers what ends it. */
export function watchWholeFields(): () => void {
  document.addEventListener("focusin", selectFocused);
  document.addEventListener("click", selectPressed);
  document.addEventListener("keydown", selectAfterArrow);
  return () => {
    document.removeEventListener("focusin", selectFocused);
    document.removeEventListener("click", selectPressed);
    document.removeEventListener("keydown", selectAfterArrow);
  };
}
