import { flushSync } from "react-dom";
import { cartLineAround } from "../cartView/cartPlaces";

/** A quantity counts when its field is left. Whatever works on the cart by key comes after that. */
export function commitTypedQuantity(): void {
  const focused = document.activeElement;
  if (focused instanceof HTMLInputElement && cartLineAround(focused)) flushSync(() => focused.blur());
}
