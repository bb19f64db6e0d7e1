/*
 * Shows one bill in a popup: its lines at the quantities left after returns, then the sums as they
 * were sold, then what the returns took off. Lines and sums therefore need not add up once
 * something came back, which is why the subtotal is then labelled as the original one.
 * `InvoiceReturnSummary` closes the gap with the returns and the net total. Printing and the other
 * footer actions work on the whole `order`, not on the netted lines.
 */
import { Printer, ReceiptText } from "lucide-react";
import { netQuantity } from "../../../shared/returns/netSale";
import { givenBackOf } from "../../../shared/returns/returnsOfBills";
import { paymentLabel } from "../../../shared/sale/paymentLabel";
import { soldVariant } from "../../../shared/sale/soldVariant";
import type { TimedReturn, TimedSale } from "../../core/providers/orders";
import { formatDateTime } from "../../core/text/format";
import { formatMoney } from "../../core/text/rupees";
import { WhatsAppReceiptButton } from "../../customers";
import { Button, DottedTexts, FormPopup, PopupButtons, useFeatureGuard } from "../../kit";
import { billAdjustment, oldInvoiceNumber, orSayUnprinted, printOrderReceipt } from "../../printing";
import { GodownSlipButton } from "../../stock";
import { InvoiceReturnSummary } from "./InvoiceReturnSummary";
import { TotalRow } from "./TotalRow";

interface Props {
  order: TimedSale;
  /**
   * Must hold the returns of this bill alone: `InvoiceReturnSummary` adds up every refund in it
   * without looking at the bill's id, and a non-empty list switches the labels to their "Original"
   * wording.
   */
  orderReturns: readonly TimedReturn[];
  onClose(): void;
}

/** One sale of the history, to be looked at, printed and sent. */
export function OrderDetailModal({ order, orderReturns, onClose }: Props) {
  const { id, time, businessDate, items, subtotal, discount, tax, total, paymentMethod } = order;
  // Asked when Print is clicked, not while rendering, so the button stays visible and a refusal
  // merely stops the printing.
  const may = useFeatureGuard("Sales History");
  const givenBack = givenBackOf(orderReturns, id);
  const oldNumber = oldInvoiceNumber(order);
  // Can have either sign, and 0 hides the row. The row writes the sign itself and formats the
  // absolute value, so -3 becomes "-" followed by the amount for 3 and never carries two signs.
  const adjustment = billAdjustment(order);
  return (
    <FormPopup
      icon={ReceiptText}
      dismissOnOverlay
      title={id}
      note={formatDateTime(time, businessDate) + (oldNumber && ` · Old invoice no. ${oldNumber}`)}
      onClose={onClose}
      // With the godown's slip the buttons need more room.
      size={items.some(({ fromGodown }) => fromGodown) ? "lg" : "md"}
      footer={
        <PopupButtons>
          <Button icon={Printer} onClick={() => may("print") && orSayUnprinted(printOrderReceipt(order))}>
            Print
          </Button>
          <WhatsAppReceiptButton order={order} />
          <GodownSlipButton order={order} />
          <Button onClick={onClose}>Close</Button>
        </PopupButtons>
      }
    >
      <ul className="grid gap-2">
        {items.map((line) => {
          // Used for both the count and the amount, so the two agree: where 3 of 5 remain at a
          // price of 100, the line reads ×3 and comes to 300. A line that came back in full is not
          // dropped from the list.
          const quantity = netQuantity(line, givenBack);
          const about = [line.sku, soldVariant(line), `×${quantity}`];
          return (
            <li key={line.cartId} className="flex items-baseline justify-between gap-4">
              <div className="min-w-0">
                <div className="font-medium wrap-anywhere">{line.name}</div>
                <div className="text-sm text-muted">
                  <DottedTexts texts={about} />
                </div>
              </div>
              <span className="flex-none">{formatMoney(line.price * quantity)}</span>
            </li>
          );
        })}
      </ul>
      <div className="grid gap-1 border-t border-line pt-3">
        <TotalRow label={orderReturns.length > 0 ? "Original Subtotal" : "Subtotal"} value={formatMoney(subtotal)} />
        {discount > 0 && <TotalRow label="Discount" value={`-${formatMoney(discount)}`} />}
        <TotalRow label="Tax" value={formatMoney(tax)} />
        {adjustment !== 0 && (
          <TotalRow label="Adjustment" value={(adjustment > 0 ? "+" : "-") + formatMoney(Math.abs(adjustment))} />
        )}
        <InvoiceReturnSummary total={total} returns={orderReturns} label="Total" />
        <TotalRow label="Payment" value={paymentLabel(paymentMethod)} look="text-muted" />
      </div>
    </FormPopup>
  );
}
