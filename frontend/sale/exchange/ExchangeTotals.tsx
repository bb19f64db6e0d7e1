/*
 * Sets a bill's total against a return credit and ends in one closing line: what the customer
 * pays, what goes back, or that nothing is due.
 */
import { type ExchangeCredit, exchangeLeft } from "../../../shared/events/exchange";
import { wholeRupees } from "../../../shared/money/money";
import { rupees } from "../../core/text/rupees";

/**
 * Labels a row of its own when cash is given back too, otherwise the closing line.
 */
const OFF_ACCOUNT = "Taken off account";

/** The new bill against what the returned goods were worth. */
export function ExchangeTotals({ credit, total }: { credit: ExchangeCredit; total: number }) {
  const difference = wholeRupees(total - credit.amount);
  const toAccount = wholeRupees(exchangeLeft(credit, total).khata);
  // Only meaningful when the credit exceeds the bill: with total 300, credit 1000 and 500 for the
  // account, difference is −700 and 200 is given back. At 700 for the account this is 0, so the
  // closing line falls back to `toAccount`.
  const paidBack = -difference - toAccount;
  return (
    <>
      <div className="sum-row">
        <span>Bill total</span>
        <span>{rupees(wholeRupees(total))}</span>
      </div>
      <div className="sum-row">
        <span>{credit.orderId ? `Return credit (${credit.orderId})` : "Return credit"}</span>
        <span>{`−${rupees(credit.amount)}`}</span>
      </div>
      {toAccount > 0 && paidBack > 0 && (
        <div className="sum-row">
          <span>{OFF_ACCOUNT}</span>
          <span>{rupees(toAccount)}</span>
        </div>
      )}
      <div className="sum-row sum-total">
        {difference === 0 ? (
          <>
            <span>Even exchange</span>
            <span className="text-lg">Nothing to pay</span>
          </>
        ) : (
          <>
            <span>{difference > 0 ? "Customer pays" : paidBack > 0 ? "Give back to customer" : OFF_ACCOUNT}</span>
            <span className="sum-amount">{rupees(difference > 0 ? difference : paidBack || toAccount)}</span>
          </>
        )}
      </div>
    </>
  );
}
