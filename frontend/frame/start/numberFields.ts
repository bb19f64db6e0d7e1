import { NUMBER_BOX, watchWholeFields } from "../../kit";

/** A key that no number begins with, in the digits and signs of any keyboard. */
const OTHER = /^[^\d٠-٩۰-۹.,،٬٫۔–−%٪*/⁄-]$/;
const DIGIT = /[\d٠-٩۰-۹]/;

/**
 * Before it is written: it would take the place of the marked number. Behind a digit every key is, and the field says why
 * it is no number then. The point of "Rs." is no point of the amount: Rs.50 would become 0.50.
 */
function otherKeys(): (event: InputEvent) => void {
  let refused = "";
  return (event) => {
    const field = event.target;
    const key = event.data ?? "";
    const before = refused;
    refused = "";
    if (!(field instanceof HTMLInputElement && field.matches(NUMBER_BOX)) || event.inputType !== "insertText") return;
    if (DIGIT.test(field.value.slice(0, field.selectionStart ?? 0))) return;
    if (!OTHER.test(key) && !(key === "." && /^s$/i.test(before))) return;
    refused = key;
    event.preventDefault();
  };
}

/** The wheel scrolls the page: whoever turns it has done with the number. */
function letPageScroll(): void {
  const field = document.activeElement;
  if (field instanceof HTMLInputElement && field.matches(NUMBER_BOX)) field.blur();
}

/** How the number fields of all screens behave; answers what ends it. */
export function watchNumberFields(): () => void {
  const stopSelecting = watchWholeFields();
  const refuseOthers = otherKeys();
  document.addEventListener("wheel", letPageScroll, { passive: true });
  document.addEventListener("beforeinput", refuseOthers);
  return () => {
    stopSelecting();
    document.removeEventListener("wheel", letPageScroll);
    document.removeEventListener("beforeinput", refuseOthers);
  };
}
