import { X } from "lucide-react";
import { paidNow } from "../../../shared/events/customerAccount";
import { formatMoney } from "../../core/text/rupees";
import { classes, IconButton, NumberField } from "../../kit";
import { useSaleScreen } from "../draft/SaleScreenContext";
import { useSaleDraft } from "../draft/saleDraft";

const METHODS = [
  ["card", "Card"],
  ["bank", "Bank"],
  ["easypaisa", "EasyPaisa"],
] as const;

/**
 * The parts of the bill that are not paid in cash: cash takes what they leave, and on credit the customer's account
 * what isn't paid now. Enter leads on to the sale's button.
 */
export function SplitPayment({ onDone }: { onDone(): void }) {
  const { customer, figures } = useSaleScreen();
  const { splitRemainder } = figures;
  const [amounts, setAmounts] = useSaleDraft("splitAmounts");
  const [, setShown] = useSaleDraft("showSplit");
  const left = Math.max(0, splitRemainder);
  const cash = customer?.credit ? paidNow(customer, left) : left;
  return (
    <section aria-label="Split payment" className="mt-1 mb-2 rounded-lg border border-border px-2.5 pt-1.5 pb-1">
      <header className="flex items-center justify-between">
        <h3 className="font-strong">Split Payment</h3>
        <IconButton
          icon={X}
          label="Close split payment"
          data-popup-close
          className="size-6"
          onClick={() => setShown(false)}
        />
      </header>
      <div className="sum-row">
        <span>{customer?.credit ? "Cash (paid now)" : "Cash (default)"}</span>
        <span>{formatMoney(cash)}</span>
      </div>
      {METHODS.map(([method, label], place) => (
        <div key={method} className="sum-row">
          <span aria-hidden>{label}</span>
          <div className="w-28">
            <NumberField
              label={label}
              hideLabel
              placeholder="0"
              className="control-sm"
              autoFocus={place === 0}
              value={amounts[method]}
              onChange={(typed) => setAmounts((before) => ({ ...before, [method]: typed }))}
              onKeyDown={(event) => {
                if (event.key !== "Enter") return;
                event.preventDefault();
                event.stopPropagation();
                onDone();
              }}
            />
          </div>
        </div>
      ))}
      <div
        className={classes(
          "sum-row font-strong",
          splitRemainder > 0 ? "text-warn" : splitRemainder < 0 ? "text-bad" : "text-good",
        )}
      >
        <span className="text-inherit">{customer?.credit ? "Not paid yet" : "Cash remaining"}</span>
        <span>{formatMoney(customer?.credit ? left - cash : left)}</span>
      </div>
    </section>
  );
}
