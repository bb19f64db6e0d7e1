import { type KeyboardEvent, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { amountOf, isAmount } from "../../../shared/catalogue/typedQuantity";
import { isLoose, LOOSE_STEP, roundQty, saleUnit } from "../../../shared/money/quantities";
import type { CartLine } from "../../../shared/records/sale";
import { isUnread, NumberBox } from "../../kit";
import { cartLineAround, hasModifier } from "./cartPlaces";
import { useUnread } from "./useUnread";

interface Props {
  item: CartLine;
  /** Answers the quantity that the line has afterwards. */
  setQty(quantity: number): number;
  /** One step more or less, of the next batches too. */
  step(change: 1 | -1): void;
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

/** How much of a line is sold. What is typed counts when the field is left, also the same number again. */
export function CartQuantityInput({ item, setQty, step, onTyping, disabled }: Props) {
  const { quantity } = item;
  const loose = isLoose(item);
  const field = useRef<HTMLInputElement>(null);
  const [typed, setTyped] = useState<string>();
  const [unread, keepUnread] = useUnread(item.cartId, "quantity");
  const shown = unread ?? typed;
  // Before the next key: a later change would take the selection away from under it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another quantity takes the place of what is typed
  useLayoutEffect(() => setTyped(undefined), [quantity]);

  const goods = { ...item, unit: saleUnit(item) };
  const isRead = (text: string) => isAmount(text, goods);
  const waiting = typed === undefined ? undefined : amountOf(typed, goods);
  const tell = useEffectEvent(onTyping);
  // Together with the key, so that no total is shown that isn't charged.
  useLayoutEffect(() => {
    if (waiting === undefined) return;
    tell(waiting);
    return () => tell(undefined);
  }, [waiting]);

  const commit = (value = waiting) => {
    if (value !== undefined) setQty(value);
    setTyped(undefined);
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
    if (unread !== undefined) return;
    // At once: what is typed next takes its place.
    flushSync(() => (waiting === undefined ? step(change) : commit(steppedQuantity(waiting || 0, change, loose))));
    field.current?.select();
  };

  return (
    <NumberBox
      ref={field}
      // Tab stays within a line, so that it must not lead into one on its way through the page.
      tabIndex={-1}
      min={loose ? 0.001 : 1}
      step={loose ? 0.001 : 1}
      aria-label={`Quantity of ${item.name}`}
      data-cart-quantity={item.cartId}
      data-cart-typed={shown !== undefined}
      disabled={disabled}
      value={shown ?? String(quantity)}
      isRead={isRead}
      onType={(text) => {
        const isNone = isUnread(text) && !isRead(text);
        keepUnread(isNone ? text : undefined);
        setTyped(isNone ? undefined : text);
      }}
      onFocus={(event) => event.currentTarget.select()}
      onBlur={() => commit()}
      onKeyDown={pressKey}
      className="quantity-input"
    />
  );
}
