import { money } from "../../../shared/money/money";
import type { TimedReturn } from "../../core/providers/orders";
import { formatMoney } from "../../core/text/rupees";
import { TotalRow } from "./TotalRow";

interface Props {
  /** What the bill was made out for. */
  total: number;
  returns: readonly Pick<TimedReturn, "refundTotal">[];
  /** What the total is called while nothing came back. */
  label?: string;
}

/** The last rows of a bill's totals: as sold, what came back, and what remains. */
export function InvoiceReturnSummary({ total, returns, label = "Grand Total" }: Props) {
  const refunded = money(returns.reduce((sum, { refundTotal }) => sum + refundTotal, 0));
  const hasReturns = returns.length > 0;
  return (
    <>
      {hasReturns && <TotalRow label="Original Total" value={formatMoney(total)} />}
      {hasReturns && <TotalRow label="Returns" value={`-${formatMoney(refunded)}`} look="text-bad" />}
      <TotalRow
        label={hasReturns ? "Net Total" : label}
        value={formatMoney(money(Math.max(0, total - refunded)))}
        look="mt-1 border-t border-line pt-1.5 text-lg font-heavy"
      />
    </>
  );
}
