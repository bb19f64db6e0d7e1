import { ArrowLeftRight, X } from "lucide-react";
import { type ExchangeCredit, exchangeLeft } from "../../../shared/events/exchange";
import { rupees } from "../../core/text/rupees";
import { Checkbox, IconButton } from "../../kit";

interface Props {
  credit: ExchangeCredit;
  /** It pays for the sale in progress. */
  isUsed: boolean;
  /** Absent while no sale is in progress that it could pay for. */
  onUse?(isUsed: boolean): void;
  /** The bill's total; 0 while the cart is empty. */
  total: number;
  onCancel(): void;
}

/** The worth of returned goods, until other goods are taken for it. */
export function ExchangeBanner({ credit, isUsed, onUse, total, onCancel }: Props) {
  return (
    <div className="flex items-start gap-2 rounded-lg bg-soft py-1.5 pr-1 pl-2.5">
      <ArrowLeftRight size={15} className="mt-0.5 flex-none text-accent" aria-hidden />
      <div className="min-w-0 flex-1">
        <p className="[overflow-wrap:anywhere]">
          <strong className="font-strong uppercase">Exchange</strong>
          {` · order ${credit.orderId} · credit `}
          <strong className="font-strong">{rupees(credit.amount)}</strong>
        </p>
        {onUse && <Checkbox label="Use for this sale" checked={isUsed} onChange={onUse} />}
        {onUse && isUsed && total === 0 && (
          <p className="text-sm text-muted">Add the replacement product to the cart</p>
        )}
      </div>
      <IconButton icon={X} label="Cancel exchange" title={refundText(credit)} className="size-6" onClick={onCancel} />
    </div>
  );
}

/**
 * What the cashier has to do now that the goods have come back and nothing is taken for them. `markup` is that of their
 * instalments.
 */
export function refundedText(credit: ExchangeCredit, markup: number): string {
  const { khata, cash } = exchangeLeft(credit, 0);
  const withMarkup = markup > 0 ? `, and the installment markup of ${rupees(markup)}` : "";
  const markupAlone = markup > 0 && `The installment markup of ${rupees(markup)} was taken off the customer's account.`;
  const toAccount = khata > 0 ? `${rupees(khata)} was taken off the customer's account${withMarkup}.` : markupAlone;
  const toCustomer = cash > 0 && `Give back ${rupees(cash)}.`;
  return ["The goods stay returned.", toAccount, toCustomer].filter(Boolean).join(" ");
}

/** What becomes of the credit when no other goods are taken for it. */
function refundText(credit: ExchangeCredit): string {
  const { khata, cash } = exchangeLeft(credit, 0);
  if (khata === 0) return "Refund the credit in cash instead";
  const toAccount = `Take ${rupees(khata)} off the customer's account`;
  return cash > 0 ? `${toAccount} and refund ${rupees(cash)} in cash instead` : `${toAccount} instead`;
}
