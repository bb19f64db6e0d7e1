import { creditOnAccount, exchangeLeft } from "../../../shared/events/exchange";
import { money, wholeRupees } from "../../../shared/money/money";
import { PAID_BACK, type SaleReturn } from "../../../shared/records/saleReturn";
import { markupBack } from "../../../shared/returns/markupBack";
import type { PrintableOrder, ReceiptAccount, ReceiptReturns } from "./receiptData";

/** Where the value of a bill's returns went, other than out of the drawer or back to a bank. */
export function whereItWent(
  order: PrintableOrder,
  returns: readonly SaleReturn[],
): Pick<ReceiptReturns, "offAccount" | "inExchange" | "notReceived"> {
  const offAccount = returns.reduce((sum, record) => sum + (record.khataRefund ?? 0) + markupBack(record, order), 0);
  const inExchange = returns
    .filter(({ exchangeCredit, exchangeSettled }) => exchangeCredit != null && exchangeSettled !== PAID_BACK)
    .reduce((sum, record) => {
      const credit = creditOnAccount(record, order)?.amount ?? 0;
      return sum + credit - (record.khataRefund ?? 0);
    }, 0);
  const notReceived = returns.reduce((sum, { cashCorrection = 0 }) => sum + cashCorrection, 0);
  return {
    offAccount: wholeRupees(offAccount),
    inExchange: wholeRupees(inExchange),
    notReceived: wholeRupees(notReceived),
  };
}

/**
 * The customer's account right after a sale on credit and what came back of it. It is counted from what was owed before,
 * so that it stays true on a copy when somebody has paid since.
 */
export function accountAfter(order: PrintableOrder, offAccount: number): ReceiptAccount | undefined {
  const { khata, exchange, installment, total } = order;
  if (!khata) return undefined;
  const left = exchange ? exchangeLeft(exchange, total).khata : 0;
  const due = Math.max(0, money(total - (exchange?.amount ?? 0)));
  const markup = installment?.markup ?? 0;
  const owed = money(due - khata.paid + markup);
  const before = khata.previous ?? money(khata.balance + left - owed);

  const paid = wholeRupees(khata.paid);
  const onAccount = wholeRupees(due) - paid;
  const balance = wholeRupees(money(before + owed - left)) - offAccount;
  return { previous: balance + offAccount + wholeRupees(left) - markup - onAccount, paid, onAccount, markup, balance };
}
