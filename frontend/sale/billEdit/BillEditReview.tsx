/*
 * Lays out a finished bill edit preview for the cashier to confirm: old and new payable, what to
 * receive or refund, the lines that remain and the reason. It calculates no settlement itself; the
 * figures come from the preview's audit and are only put into words, with the signs turned into
 * "Receive", "Refund", "increases" or "decreases". Saving is left to the caller: the buttons
 * merely call onConfirm or onBack. Notes on the discount, refused goods and later scans appear
 * only when there is something to say.
 */
import { ReceiptText } from "lucide-react";
import { type ReactNode, useRef } from "react";
import { money } from "../../../shared/money/money";
import type { BillEditEntry, CartLine, SaleOrder } from "../../../shared/records/sale";
import { soldVariant } from "../../../shared/sale/soldVariant";
import { rupees } from "../../core/text/rupees";
import { Button, ConfirmationCard, Table } from "../../kit";
import { UnstockedNotes } from "../../returns";
import type { BillEditPreview } from "./previewBillEdit";

interface Props {
  /**
   * Holds the order, the audit with the amounts, and the lines that would remain on the bill.
   */
  review: BillEditPreview;
  /** What the till has refused meanwhile. */
  missing?: readonly string[];
  /** What was scanned since it has opened. */
  since?: ReactNode;
  /**
   * Called by the "Back to editing" button and also when the card itself is cancelled.
   */
  onBack(): void;
  onConfirm(): void;
}

/** Shows what a bill edit comes to, before it is saved. */
export function BillEditReview({ review, missing = [], since, onBack, onConfirm }: Props) {
  const { order, audit, remaining } = review;
  // Given to the card as its focus target and to the main button, so the two must stay attached to
  // the same ref.
  const confirm = useRef<HTMLButtonElement>(null);
  return (
    <ConfirmationCard
      title={`Update ${order.id}`}
      description="Confirm the changed items and settlement before saving."
      icon={ReceiptText}
      tone="info"
      wide
      scrollBody
      focusRef={confirm}
      onCancel={onBack}
      actions={
        <>
          <Button onClick={onBack}>Back to editing</Button>
          <Button ref={confirm} variant="main" onClick={onConfirm}>
            Confirm & save bill
          </Button>
        </>
      }
    >
      <dl className="grid grid-cols-2 gap-3">
        <Figure name="Previous payable" amount={audit.oldNet} />
        <Figure name="Updated payable" amount={audit.net} />
      </dl>
      <div>
        {settlementTexts(order, audit).map((text) => (
          <p key={text} className="text-lg font-strong">
            {text}
          </p>
        ))}
        {audit.difference < 0 && order.discount > 0 && (
          <p className="text-warn">
            {`The order discount of ${rupees(order.discount)} stays on the smaller bill. Process Return takes its share off instead.`}
          </p>
        )}
        <p className="text-muted">Confirm only after receiving added payment or handing back the shown cash refund.</p>
      </div>
      <div className="max-h-64 overflow-y-auto rounded-lg border border-border">
        <Table label="Updated items" columns={COLUMNS} rows={remaining} rowKey={({ cartId }) => cartId} />
      </div>
      {missing.length > 0 && (
        <p className="text-warn [overflow-wrap:anywhere]">{`Not on this bill: ${missing.join(". ")}.`}</p>
      )}
      {since}
      <UnstockedNotes goods={audit.unstocked} />
      <p className="text-muted [overflow-wrap:anywhere]">
        {`Reason: ${audit.reason}. The invoice number stays the same; its earlier version remains in edit history.`}
      </p>
    </ConfirmationCard>
  );
}

const COLUMNS = [
  {
    key: "name",
    title: "Updated items",
    // Names may be written from right to left. Each bdi keeps such a text to itself, so the
    // brackets around the variant stay in their place.
    cell: (line: CartLine) => (
      <>
        <bdi>{line.name}</bdi>
        {soldVariant(line) && (
          <>
            {" ("}
            <bdi>{soldVariant(line)}</bdi>)
          </>
        )}
      </>
    ),
  },
  { key: "quantity", title: "Qty", right: true, width: "5rem", cell: ({ quantity }: CartLine) => quantity },
  {
    key: "amount",
    title: "Amount",
    right: true,
    width: "8rem",
    // Price times quantity of the line alone. The order's discount isn't taken off here, so the
    // column need not add up to the updated payable.
    cell: ({ price, quantity }: CartLine) => rupees(money(price * quantity)),
  },
];

/**
 * Renders a dt and dd pair, so it belongs inside a dl.
 */
function Figure({ name, amount }: { name: string; amount: number }) {
  return (
    <div className="rounded-lg bg-soft px-3 py-2">
      <dt className="text-muted">{name}</dt>
      <dd className="text-lg font-strong">{rupees(amount)}</dd>
    </div>
  );
}

/**
 * The sentences also serve as React keys, so no two in one answer may be alike. The two credit
 * sentences differ in their opening words.
 */
function settlementTexts({ paymentMethod }: SaleOrder, audit: BillEditEntry): string[] {
  const { difference, accountDelta, cashRefund } = audit;
  if (paymentMethod !== "Credit") {
    // One figure settles it: −399 reads "Refund" with 399, the minus being turned round; zero
    // reads "Receive" with 0.
    return [difference >= 0 ? `Receive ${rupees(difference)}` : `Refund ${rupees(-difference)}`];
  }
  const account = `Customer account ${accountDelta >= 0 ? "increases" : "decreases"} by ${rupees(Math.abs(accountDelta))}`;
  // A credit bill may need both. If it shrinks by 700 while only 600 was owed, the account
  // decreases by 600 and 100 is refunded in cash. Without a cash refund the second sentence is
  // left out.
  return cashRefund > 0 ? [account, `Refund cash ${rupees(cashRefund)}`] : [account];
}
