/*
 * Lets the cashier type what is paid by each tender other than cash, and shows what remains. The
 * typed texts go into the draft's splitAmounts, the screen's figures come back with
 * splitRemainder, and the cash row and the last row are worked out from that.
 */
import { X } from "lucide-react";
import { paidNow } from "../../../shared/events/customerAccount";
import { SPLIT_TENDERS } from "../../../shared/sale/splitPayments";
import { TENDERS } from "../../../shared/sale/tenders";
import { formatMoney } from "../../core/text/rupees";
import { classes, IconButton, NumberField } from "../../kit";
import { useSaleScreen } from "../draft/SaleScreenContext";
import { useSaleDraft } from "../draft/saleDraft";

/**
 * The parts of the bill that are not paid in cash: cash takes what they leave, and on credit the customer's account
 * what isn't paid now. Enter leads on to the sale's button.
 */
export function SplitPayment({ onDone }: { onDone(): void }) {
  const { customer, figures } = useSaleScreen();
  const { splitRemainder } = figures;
  const [amounts, setAmounts] = useSaleDraft("splitAmounts");
  const [, setShown] = useSaleDraft("showSplit");
  // An overpaid split has a negative remainder: at -200 both money rows show 0, and only the red
  // colour of the last row tells that too much was typed.
  const left = Math.max(0, splitRemainder);
  // With 1,000 left and 300 of it paid now on credit, the cash row shows 300 and the last row 700.
  // Without credit both show 1,000.
  const cash = customer?.credit ? paidNow(customer, left) : left;
  // Closing only sets showSplit to false. The typed amounts stay in the draft and are there when
  // the block opens again.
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
      {SPLIT_TENDERS.map((tender, place) => (
        <div key={tender} className="sum-row">
          <span aria-hidden>{TENDERS[tender].name}</span>
          <div className="w-28">
            <NumberField
              label={TENDERS[tender].name}
              hideLabel
              placeholder="0"
              className="control-sm"
              autoFocus={place === 0}
              value={amounts[tender] ?? ""}
              onChange={(typed) => setAmounts((before) => ({ ...before, [tender]: typed }))}
              onKeyDown={(event) => {
                if (event.key !== "Enter") return;
                // The focus moves to the sale's button during this very key press. Left to the
                // browser, the same Enter could press that button and complete the sale at once.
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
