import { NUMBER_BOX, watchWholeFields } from "../../kit";

/** A key that no number has in it, in the digits and signs of any keyboard. */
const OTHER = /^[^\d٠-٩۰-۹.,،٬٫۔–−-]$/;

/** Before it is written: a field that takes it out again would put the cursor behind its last digit. */
function refuseOthers(event: InputEvent): void {
  const isInNumber = event.target instanceof HTMLInputElement && event.target.matches(NUMBER_BOX);
  if (isInNumber && event.inputType === "insertText" && OTHER.test(event.data ?? "")) event.preventDefault();
}

/** How the number fields of all screens behave; answers what ends it. */
export function watchNumberFields(): () => void {
  const stopSelecting = watchWholeFields();
  document.addEventListener("beforeinput", refuseOthers);
  return () => {
    stopSelecting();
    document.removeEventListener("beforeinput", refuseOthers);
  };
}
