import { money } from "../../../shared/money/money";
import { cashBackEntry, isPartlyCash } from "../../../shared/returns/cashBack";
import { formatMoney } from "../../core/text/rupees";
import { Field, NumberBox, whyUnread } from "../../kit";

interface Props {
  refund: number;
  /** How the bill was paid. */
  paymentMethod: string | undefined;
  /** What was typed; nothing while the field is as it came. */
  value: string | undefined;
  onChange(text: string): void;
  onEnter(): void;
}

/** How much of a refund leaves the drawer, where the bill was not paid in cash alone. */
export function ReturnCashBack({ refund, paymentMethod, value, onChange, onEnter }: Props) {
  const { valid, amount = refund } = cashBackEntry(value, refund);
  const rest = money(refund - amount);
  const typed = value ?? String(refund);
  const paid = isPartlyCash(paymentMethod) ? "was not" : "may not have been";
  return (
    <Field
      label="Cash given back from the drawer"
      error={!valid && (whyUnread(typed) ?? `Enter an amount from 0 to ${formatMoney(refund)}.`)}
      hint={
        rest > 0
          ? `${formatMoney(rest)} goes back by card / bank.`
          : `This bill ${paid} paid fully in cash. Lower the amount if part goes back by card / bank.`
      }
    >
      {(wiring) => (
        <NumberBox
          {...wiring}
          aria-label="Cash given back"
          className="control text-right"
          min={0}
          max={refund}
          step="any"
          value={typed}
          onType={onChange}
          onKeyDown={(event) => {
            if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
            event.preventDefault();
            if (valid && !event.repeat) onEnter();
          }}
        />
      )}
    </Field>
  );
}
