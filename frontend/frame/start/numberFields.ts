import { NUMBER_BOX, watchWholeFields } from "../../kit";

/** A key that no number has in it, in the digits and signs of any keyboard; a field says itself why it takes no `*` and no `/`. */
const OTHER = /^[^\d٠-٩۰-۹.,،٬٫۔–−%٪*/⁄-]$/;
const PERCENT = /^[%٪]$/;

/** Before it is written: a field that takes it out again would put the cursor behind its last digit. */
function refuseOthers(event: InputEvent): void {
  const isInNumber = event.target instanceof HTMLInputElement && event.target.matches(NUMBER_BOX);
  if (!isInNumber || event.inputType !== "insertText") return;
  const { selectionStart, dataset } = event.target as HTMLInputElement;
  // Behind an amount, its unit may stand.
  if ("amount" in dataset && selectionStart) return;
  const key = event.data ?? "";
  if (OTHER.test(key) || ("percent" in dataset && PERCENT.test(key))) event.preventDefault();
}

/** The wheel scrolls the page: whoever turns it has done with the number. */
function letPageScroll(): void {
  const field = document.activeElement;
  if (field instanceof HTMLInputElement && field.matches(NUMBER_BOX)) field.blur();
}

/** How the number fields of all screens behave; answers what ends it. */
export function watchNumberFields(): () => void {
  const stopSelecting = watchWholeFields();
  document.addEventListener("wheel", letPageScroll, { passive: true });
  document.addEventListener("beforeinput", refuseOthers);
  return () => {
    stopSelecting();
    document.removeEventListener("wheel", letPageScroll);
    document.removeEventListener("beforeinput", refuseOthers);
  };
}
