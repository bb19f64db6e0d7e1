import { paidNow } from "../../../shared/events/customerAccount";
import { wholeRupees } from "../../../shared/money/money";
import { SPLIT_TENDERS } from "../../../shared/sale/splitPayments";
import { TENDERS } from "../../../shared/sale/tenders";
import { saleFigures } from "./completeSale";
import type { SaleToComplete } from "./saleToComplete";

/** What was typed of other ways to pay while their block is closed: it would be sold as cash. */
export function typedUnderSplit({ showSplit, splitAmounts, kissanCard }: SaleToComplete): string[] {
  // A Kissan Card pays the whole bill.
  if (showSplit || kissanCard) return [];
  return SPLIT_TENDERS.filter((tender) => Number(splitAmounts[tender] ?? "") !== 0).map(
    (tender) => `${TENDERS[tender].name} ${splitAmounts[tender]}`,
  );
}

/**
 * What discount and trade offers take off a bill, where that is more than half of it: the agreed price is at times typed as
 * the discount. A gift is meant.
 */
export function mostLetOff(sale: SaleToComplete): { off: number; left: number } | undefined {
  const { subtotal, orderDiscount, total } = saleFigures(sale);
  const offered = sale.cart.reduce((sum, { tradeDiscount = 0, quantity }) => sum + tradeDiscount * quantity, 0);
  const off = wholeRupees(orderDiscount + offered);
  return total > 0 && off * 2 > subtotal + offered ? { off, left: total } : undefined;
}

/** What was typed as paid now and is booked nowhere: the change of a note, or money for what is owed from before. */
export function paidBeyondBill(sale: SaleToComplete): number {
  const { account, showSplit } = sale;
  // An advance as high as the bill is refused, and so is what is no number.
  if (!account?.credit || account.installment || !Number(account.paid)) return 0;
  const { due, splitRemainder } = saleFigures(sale);
  return wholeRupees(Number(account.paid)) - paidNow(account, Math.max(0, showSplit ? splitRemainder : due));
}
