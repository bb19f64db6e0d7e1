import { type KeyboardEvent, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { isLoose, LOOSE_STEP, roundQty } from "../../../shared/money/quantities";
import type { CartLine } from "../../../shared/records/sale";
import { classes } from "../../kit";
import { cartLineAround, hasModifier } from "./cartPlaces";

interface Props {
  item: CartLine;
  /** Answers the quantity that the line has afterwards. */
  setQty(quantity: number): number;
  /** One step more, from the next batch where this one has no more. */
  increase(): void;
  /** Hears what is typed and doesn't count yet; nothing when there is no more of it. */
  onTyping(quantity: number | undefined): void;
  disabled: boolean;
}

/** The quantity one step further, or the same where that would be too little. */
export function steppedQuantity(quantity: number, change: 1 | -1, loose: boolean): number {
  const next = roundQty(quantity + change * (loose ? LOOSE_STEP : 1));
  const least = loose ? Math.min(LOOSE_STEP, quantity) : 1;
  return next >= least ? next : quantity;
}

/** How much of a line is sold. What is typed counts when the field is left. */
export function CartQuantityInput({ item, setQty, increase, onTyping, disabled }: Props) {
  const { quantity } = item;
  const loose = isLoose(item);
  const field = useRef<HTMLInputElement>(null);
  const [typed, setTyped] = useState(String(quantity));
  // Before the next key: a later change would take the selection away from under it.
  useLayoutEffect(() => setTyped(String(quantity)), [quantity]);

  const waiting = typed === String(quantity) ? undefined : Number(typed);
  const tell = useEffectEvent(onTyping);
  // Together with the key, so that no total is shown that isn't charged.
  useLayoutEffect(() => {
    if (waiting === undefined) return;
    tell(waiting);
    return () => tell(undefined);
  }, [waiting]);

  const commit = () => {
    if (typed !== String(quantity)) setTyped(String(setQty(Number(typed))));
  };

  const pressKey = (event: KeyboardEvent<HTMLInputElement>) => {
    const change = { ArrowLeft: -1, ArrowRight: 1 }[event.key] as 1 | -1 | undefined;
    if (event.key !== "Enter" && (!change || hasModifier(event) || event.shiftKey)) return;
    event.preventDefault();
    event.stopPropagation();
    if (!change) {
      // Leaving the field commits it.
      const line = cartLineAround(event.currentTarget);
      if (line) line.focus();
      else event.currentTarget.blur();
      return;
    }
    const current = Number(typed) || 0;
    const next = steppedQuantity(current, change, loose);
    // At once: what is typed next takes its place.
    if (change === 1 && waiting === undefined) flushSync(increase);
    else if (next !== current) flushSync(() => setTyped(String(setQty(next))));
    field.current?.select();
  };

  return (
    <input
      ref={field}
      type="number"
      // Tab stays within a line, so that it must not lead into one on its way through the page.
      tabIndex={-1}
      min={loose ? 0.001 : 1}
      step={loose ? 0.001 : 1}
      aria-label={`Quantity of ${item.name}`}
      data-cart-quantity={item.cartId}
      disabled={disabled}
      value={typed}
      onChange={(event) => setTyped(event.currentTarget.value)}
      onFocus={(event) => event.currentTarget.select()}
      onBlur={commit}
      onKeyDown={pressKey}
      className={classes("quantity-input", loose && "quantity-loose")}
    />
  );
}
