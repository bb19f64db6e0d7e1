import { type KeyboardEvent, useEffect, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { money } from "../../../shared/money/money";
import { saleUnit } from "../../../shared/money/quantities";
import type { CartLine } from "../../../shared/records/sale";
import { tightRupees } from "../../core/text/rupees";
import { NO_FRACTION, NumberBox, whyUnread } from "../../kit";
import { cartLineAround, hasModifier } from "./cartPlaces";
import { useUnread } from "./useUnread";

export type TradeMode = "pkr" | "percent";

interface Props {
  item: CartLine;
  mode: TradeMode;
  /** Whether the role may give trade offers. */
  allowed: boolean;
  /** Gets whole numbers only. */
  onChange(value: number): void;
}

/** What the line has before its trade offer, and the offer as the field shows it. */
function offerOf({ price, tradeDiscount = 0, tradeDiscountPercent }: CartLine, mode: TradeMode) {
  const rate = money(price + tradeDiscount);
  const percent = tradeDiscountPercent ?? (rate && (tradeDiscount * 100) / rate);
  return {
    shown: Math.round(mode === "percent" ? percent : tradeDiscount),
    most: mode === "percent" ? 100 : Math.floor(rate),
  };
}

/** The trade offer on one unit of a line, in rupees or in percent. */
export function TradeDiscount({ item, mode, allowed, onChange }: Props) {
  const { tradeDiscount = 0, quantity } = item;
  const { shown, most } = offerOf(item, mode);
  const [typed, setTyped] = useState(String(shown));
  const [unread, keepUnread] = useUnread(item.cartId, "trade");
  const field = useRef<HTMLInputElement>(null);
  // An emptied field stays empty while it is typed in, although it means 0.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another mode shows the same offer differently
  useEffect(() => setTyped((text) => (text === "" && shown === 0 ? text : String(shown))), [shown, mode]);

  const commit = (text: string) => {
    if (!allowed) return;
    const value = Math.min(Math.round(Number(text)), most);
    if (!(value >= 0)) return setTyped(String(shown));
    setTyped(String(value));
    // An offer with paisa in it stays as it is while nobody types another.
    if (value !== shown) onChange(value);
  };

  const type = (text: string) => {
    const isRead = /^\d*$/.test(text);
    keepUnread(isRead ? undefined : text);
    if (!isRead) return;
    if (text === "") {
      setTyped("");
      if (allowed) onChange(0);
    } else commit(text);
  };

  const pressKey = (event: KeyboardEvent<HTMLInputElement>) => {
    const change = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
    if (event.key !== "Enter" && (!change || hasModifier(event) || event.shiftKey)) return;
    event.preventDefault();
    event.stopPropagation();
    if (change) {
      if (unread !== undefined) return;
      // At once: what is typed next takes its place.
      flushSync(() => commit(String(Math.max(0, Number(typed) + change))));
      field.current?.select();
      return;
    }
    // Leaving the field commits it.
    const line = cartLineAround(event.currentTarget);
    if (line) line.focus();
    else event.currentTarget.blur();
  };

  return (
    <span className="trade-offer">
      <span className="trade-caption">{mode === "percent" ? "Trade %" : `Trade PKR/${saleUnit(item) || "item"}`}</span>
      <NumberBox
        ref={field}
        tabIndex={-1}
        min={0}
        max={mode === "percent" ? 100 : undefined}
        isPercent={mode === "percent"}
        step={1}
        aria-label={`Trade discount per unit of ${item.name}`}
        data-cart-trade={item.cartId}
        disabled={!allowed}
        aria-invalid={unread !== undefined || undefined}
        value={unread ?? typed}
        onType={type}
        onFocus={(event) => event.currentTarget.select()}
        onBlur={() => unread === undefined && commit(typed)}
        onKeyDown={pressKey}
        className="control control-sm trade-input"
      />
      {unread && (
        <span role="alert" className="number-note">
          {whyUnread(unread) ?? NO_FRACTION}
        </span>
      )}
      {tradeDiscount !== 0 && <span className="trade-saving">{`−${tightRupees(tradeDiscount * quantity)}`}</span>}
    </span>
  );
}
