/*
 * Turns the place where a sale has stopped into a cursor move: to a cart line or a box in it, the
 * prescription, a panel's field or the discount. Where no field is found, the product search gets
 * the cursor.
 */
import type { RefObject } from "react";
import { flushSync } from "react-dom";
import { focusCartLine, focusInView, focusLineBox } from "../cartView/cartPlaces";
import type { StopPlace } from "../checkout/question";
import { focusPrescription } from "../prescription/focusPrescription";

const PANELS = {
  receive: "[data-receive] input",
  paid: "[name=paid]",
  split: '[aria-label="Split payment"] input',
  customer: ':is([aria-label="Choose a customer"], [aria-label="New customer"]) input',
};

interface Screen {
  discountField: RefObject<HTMLInputElement | null>;
  focusSearch(): void;
  /** The line may be out of sight. */
  showLine(cartId: string): void;
}

/** Puts the cursor where a sale has stopped, or into the product search. */
export function leadTo(place: StopPlace | undefined, { discountField, focusSearch, showLine }: Screen): void {
  if (typeof place === "object") {
    // flushSync has React render the line before the next statement, so that the focus call finds
    // it.
    flushSync(() => showLine(place.cartId));
    if (place.box) focusLineBox(place.cartId, place.box);
    else focusCartLine(place.cartId);
  } else if (place === "patient") {
    focusPrescription();
  } else {
    const field =
      place === "discount" ? discountField.current : place && document.querySelector<HTMLInputElement>(PANELS[place]);
    if (field) focusInView(field);
    else focusSearch();
  }
}
