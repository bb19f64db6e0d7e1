import { money } from "../../../shared/money/money";
import { cashBackEntry } from "../../../shared/returns/cashBack";
import { formatMoney } from "../../core/text/rupees";
import { TextField } from "../../kit";

interface Props {
  refund: number;
  /** What was typed; nothing while the field is as it came. */
  value: string | undefined;
  onChange(text: string): void;
  onEnter(): void;
}

/** How much of a refund leaves the drawer, where the bill was not paid in cash alone. */
export function ReturnCashBack({ refund, value, onChange, onEnter }: Props) {
  const { valid, amount = refund } = cashBackEntry(value, refund);
  const rest = money(refund - amount);
  return (
    <TextField
      type="number"
      label="Cash given back from the drawer"
      aria-label="Cash given back"
      className="text-right"
      min={0}
      max={refund}
      step="any"
      value={value ?? String(refund)}
      onChange={onChange}
      onFocus={(event) => event.currentTarget.select()}
      onKeyDown={(event) => {
        if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
        event.preventDefault();
        if (valid && !event.repeat) onEnter();
      }}
      error={!valid && `Enter an amount from 0 to ${formatMoney(refund)}.`}
      hint={
        rest > 0
          ? `${formatMoney(rest)} goes back by card / bank.`
          : "This bill was not paid fully in cash. Lower the amount if part goes back by card / bank."
      }
    />
  );
}
