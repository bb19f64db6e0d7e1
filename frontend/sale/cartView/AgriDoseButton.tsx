/*
 * Turns acres typed on a cart line into a quantity for that item. Closed, it is one button; open,
 * the text goes through whyUnread and then doseQuantity on each render, and the answer or its
 * error shows before anything is set. Applying hands the quantity to onSetQty, tells by toast what
 * came of it, then closes and gives the focus back to the line. Text that can't be read is also
 * handed to useUnread under the line's cartId.
 */
import { useState } from "react";
import type { CartLine } from "../../../shared/records/sale";
import { doseQuantity } from "../../agri";
import { showToast } from "../../core/showToast";
import { Button, classes, isUnread, NumberBox, OWN_ESCAPE, whyUnread } from "../../kit";
import { cartLineAround } from "./cartPlaces";
import { useUnread } from "./useUnread";

interface Props {
  item: CartLine;
  /** Sets the item's quantity in all its batches, and answers the one that it has then. */
  onSetQty(quantity: number): number;
}

/** Works out from a field's acres how much of an item it needs. */
export function AgriDoseButton({ item, onSetQty }: Props) {
  const [unread, keepUnread] = useUnread(item.cartId, "acres");
  // Starts open when unread text was kept for this line, so that a new mount shows it again
  // instead of hiding it behind the button.
  const [isOpen, setOpen] = useState(unread !== undefined);
  const [acres, setAcres] = useState(unread ?? "");

  if (!isOpen) {
    return (
      <Button size="sm" tabIndex={-1} className="dose-button" onClick={() => setOpen(true)}>
        Acres
      </Button>
    );
  }

  // Worked out during render, so that the figure on screen is the one that apply sets.
  const answer = () =>
    doseQuantity({
      acres: Number(acres),
      dose: item.agri?.dose ?? "",
      packSize: item.agri?.packSize ?? "",
      unit: item.unit?.trim() ?? "",
      loose: item.loose === true,
    });
  const error = whyUnread(acres);
  // An empty field gives null, which shows nothing and makes Set qty do nothing. Unreadable text
  // becomes an error without reaching Number, and doseQuantity may answer with an error of its
  // own.
  const result = acres ? (error ? { error } : answer()) : null;

  const type = (text: string) => {
    keepUnread(isUnread(text) ? text : undefined);
    setAcres(text);
  };
  const close = (control: Element) => {
    // Drops the kept text first, or the next mount would open the form again.
    keepUnread(undefined);
    setOpen(false);
    cartLineAround(control)?.focus();
  };
  const apply = (control: Element) => {
    if (!result) return;
    if ("error" in result) return showToast.error(result.error);
    // Less may be granted than was asked: for 6 wanted and 4 granted the toast warns "Only 4 in
    // stock", and the form closes all the same. An error above leaves it open with the text in
    // place.
    const set = onSetQty(result.quantity);
    if (set < result.quantity) showToast.warning(`Only ${set} in stock — ${result.explanation}`);
    else showToast.success(result.explanation);
    setAcres("");
    close(control);
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: presses inside don't make the line take the focus
    <span
      className="inline-flex max-w-full flex-wrap items-center gap-1.5 align-middle"
      {...{ [OWN_ESCAPE]: true }}
      onClick={(event) => event.stopPropagation()}
      onKeyDown={(event) => {
        const isEscape = event.key === "Escape";
        // Enter applies from the field alone; on a button it has to pass, so that it presses that
        // button. A key handled here is stopped, so that the cart panel's bubbling handler doesn't
        // act on it too.
        if (!isEscape && (event.key !== "Enter" || !(event.target instanceof HTMLInputElement))) return;
        event.preventDefault();
        event.stopPropagation();
        if (isEscape) close(event.currentTarget);
        else apply(event.currentTarget);
      }}
    >
      <span className="inline-flex items-center gap-1.5">
        Acres
        <NumberBox
          autoFocus
          min={0}
          step={0.5}
          aria-label={`Acres for ${item.name}`}
          value={acres}
          onType={type}
          className="control control-sm w-16"
        />
      </span>
      {result && (
        <span className={classes("error" in result && "text-bad")}>
          {"error" in result ? result.error : result.explanation}
        </span>
      )}
      <Button size="sm" tabIndex={-1} className="dose-button" onClick={(event) => apply(event.currentTarget)}>
        Set qty
      </Button>
      <Button
        size="sm"
        tabIndex={-1}
        aria-label="Close dose calculator"
        className="dose-button"
        onClick={(event) => close(event.currentTarget)}
      >
        Cancel
      </Button>
    </span>
  );
}
