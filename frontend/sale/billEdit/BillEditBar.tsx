/*
 * Renders the strip that accompanies a bill edit: the bill's number and payment type, what the
 * edited lines come to, the reason field and a way out. It keeps no state of its own; the lines,
 * the reason and the busy flag come in as props, and changes go back through the callbacks. Each
 * new set of lines is run through previewBillEdit, of which only the audit is used, and its
 * figures become the settlement text. Lines that can't be priced just leave that part out. Where
 * credit sales are on, a hint tells how to replace a bill whose payer or way of payment was wrong.
 */
import { Pencil } from "lucide-react";
import { useMemo } from "react";
import type { BillEditEntry, CartLine, SaleOrder } from "../../../shared/records/sale";
import { useAuth } from "../../core/auth";
import { useCustomerSalesSettings } from "../../core/settings";
import { rupees } from "../../core/text/rupees";
import { Button, TextField } from "../../kit";
import { mayCancelBills } from "../../returns";
import type { BillEditing } from "../draft/saleDraft";
import { heldEditContext } from "./editContext";
import { previewBillEdit } from "./previewBillEdit";

interface Props {
  editing: BillEditing;
  /** The lines as they are shown, with a quantity that is being typed. */
  shown: readonly CartLine[];
  reason: string;
  setReason(reason: string): void;
  /**
   * Disables "Cancel edit" only; the reason can still be typed.
   */
  busy: boolean;
  onCancel(): void;
}

/**
 * Counted in characters and enforced by the field alone.
 */
const LONGEST_REASON = 500;

/** What the bill comes to with these lines; nothing while they can't be saved so. */
function quoteOf(editing: BillEditing, items: readonly CartLine[]): BillEditEntry | undefined {
  try {
    // A preview without a reason is refused, so a fixed one stands in. The amount thus shows
    // before the cashier has typed the real reason, and this one goes no further than the quote.
    const asked = { items, reason: "Preview", user: "Cashier" };
    return previewBillEdit(editing, asked, heldEditContext(editing.order)).audit;
  } catch {
    // A refusal is expected while someone is typing, so it hides the amount instead of breaking
    // the screen. The error's sentence is dropped here.
    return undefined;
  }
}

/** Says above the sale that a saved bill is being changed, and what that comes to. */
export function BillEditBar({ editing, shown, reason, setReason, busy, onCancel }: Props) {
  const { order } = editing;
  const { creditSales } = useCustomerSalesSettings();
  // Typing a reason renders the bar again but doesn't price the bill again. That holds as long as
  // the parent passes the same lines array until a line changes.
  const quote = useMemo(() => quoteOf(editing, shown), [editing, shown]);
  // Both texts are the middle of a sentence: the question goes before them and ", then sell it
  // again" follows, so they have no full stop.
  const cancelIt = mayCancelBills(useAuth())
    ? "In Orders, press “Cancel bills” and choose “Payment not received”"
    : "Ask the administrator to cancel the bill as not paid";
  // False without credit sales and undefined where there is no advice; either way the hint is left
  // out.
  const otherWay = creditSales && wayToSellAgain(order);
  return (
    <section aria-label="Bill edit" className="card flex flex-wrap items-center gap-x-4 gap-y-2 px-3 py-2">
      <p title="Original base rates and payment type retained" className="flex items-center gap-1.5">
        <Pencil size={15} className="text-accent" aria-hidden />
        <span>
          Editing <strong className="font-strong">{order.id}</strong>
        </span>
        <span className="text-sm text-muted">{order.paymentMethod}</span>
      </p>
      {quote && (
        <p role="status">
          Updated payable: <strong className="font-strong">{rupees(quote.net)}</strong>
          <span className="ml-3 text-muted">{settlementText(order, quote)}</span>
        </p>
      )}
      <div className="flex min-w-64 flex-1 items-center gap-2">
        <span aria-hidden className="text-muted">
          Reason
        </span>
        <div className="flex-1">
          <TextField
            label="Bill edit reason"
            hideLabel
            maxLength={LONGEST_REASON}
            className="control-sm"
            value={reason}
            onChange={setReason}
          />
        </div>
      </div>
      <Button size="sm" disabled={busy} onClick={onCancel}>
        Cancel edit
      </Button>
      {otherWay && (
        <p className="w-full text-sm text-muted">
          {`${otherWay.question} ${cancelIt}, then sell it again ${otherWay.as}.`}
        </p>
      )}
    </section>
  );
}

/** Who pays, and how, can't be edited. */
function wayToSellAgain({ paymentMethod, customerName }: SaleOrder) {
  if (paymentMethod === "Cash") return { question: "Bought on credit, not for cash?", as: "on credit" };
  // Other ways of payment get no advice, nor does a credit bill without a name, as the question
  // has to name the customer.
  if (paymentMethod !== "Credit" || !customerName) return undefined;
  return { question: `On ${customerName}'s account by mistake?`, as: "to the right customer" };
}

/**
 * The difference is the new payable less the old one. From 100 to 300 gives "Receive: Rs. 200";
 * from 1,100 to 701 gives −399 and reads "Refund: Rs. 399".
 */
function settlementText({ paymentMethod }: SaleOrder, { accountDelta, difference }: BillEditEntry): string {
  // On credit the account moves, which need not equal the difference: part of it may be handed
  // back in cash. Only the size is given here, without a direction.
  if (paymentMethod === "Credit") return `Account change: ${rupees(Math.abs(accountDelta))}`;
  return `${difference >= 0 ? "Receive" : "Refund"}: ${rupees(Math.abs(difference))}`;
}
