import { waitingQuantity } from "../scan/resolveScan";

/** Selects what the next scan takes the place of in the search: all but a quantity that waits for its code. */
export function selectSearch(box: HTMLInputElement | null): void {
  box?.setSelectionRange(waitingQuantity(box.value).length, box.value.length);
}
