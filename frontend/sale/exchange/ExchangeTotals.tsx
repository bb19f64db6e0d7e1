import { rupees } from "../../core/text/rupees";
import type { ExchangeCredit } from "../../returns";

/** The new bill against what the returned goods were worth. */
export function ExchangeTotals({ credit, total }: { credit: ExchangeCredit; total: number }) {
  const difference = Math.round(total - credit.amount);
  return (
    <>
      <div className="sum-row">
        <span>Bill total</span>
        <span>{rupees(Math.round(total))}</span>
      </div>
      <div className="sum-row">
        <span>{`Return credit (${credit.orderId})`}</span>
        <span>{`−${rupees(credit.amount)}`}</span>
      </div>
      <div className="sum-row sum-total">
        <span>{difference > 0 ? "Customer pays" : difference < 0 ? "Give back to customer" : "Even exchange"}</span>
        {difference === 0 ? (
          <span className="text-lg">Nothing to pay</span>
        ) : (
          <span className="sum-amount">{rupees(Math.abs(difference))}</span>
        )}
      </div>
    </>
  );
}
