import { sameId } from "../ids";
import type { SaleOrder } from "../records/sale";
import { PAID_BACK, type SaleReturn } from "../records/saleReturn";
import { isFullyReturned } from "../sale/saleStatus";

type ExchangeTrace = Pick<SaleReturn, "originalOrderId" | "type" | "exchangeCredit" | "exchangeSettled">;

/**
 * Whether a bill is still paid off by its instalments. One that came back whole is, as long as the customer has what was
 * taken for its goods. `returns` are all that the shop has, not the bill's alone: they tell of later swaps too.
 */
export const keepsPlan = (bill: Pick<SaleOrder, "id" | "status">, returns: readonly ExchangeTrace[]): boolean =>
  !isFullyReturned(bill) || isSwapped(bill.id, returns);

/** Whether goods of a bill were exchanged for others that haven't come back for good, or still wait to be. */
export function isSwapped(orderId: string, returns: readonly ExchangeTrace[]): boolean {
  return returns.some(({ originalOrderId, exchangeCredit, exchangeSettled }) => {
    if (!sameId(originalOrderId, orderId) || exchangeCredit == null || exchangeSettled === PAID_BACK) return false;
    return !exchangeSettled || !cameBack(exchangeSettled, returns) || isSwapped(exchangeSettled, returns);
  });
}

const cameBack = (orderId: string, returns: readonly ExchangeTrace[]): boolean =>
  returns.some(({ originalOrderId, type }) => type === "full" && sameId(originalOrderId, orderId));
