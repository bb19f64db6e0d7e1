import { saleAsText } from "../checkout/completeSale";
import type { SaleToComplete } from "../checkout/saleToComplete";

/**
 * What of a sale the cashier can change. On its way to the shop server it gets a place among the held orders besides, and
 * its customer can be changed in the shop.
 */
export function asChosen({ fromHold: _, account, ...sale }: SaleToComplete): string {
  const { customerId, credit, paid, installment } = account ?? {};
  return JSON.stringify([customerId, credit, paid, installment, saleAsText({ ...sale, account: null })]);
}

const goodsOf = ({ cart, discountInput }: SaleToComplete): string =>
  JSON.stringify([cart.map(({ cartId, quantity }) => [cartId, quantity]), discountInput]);

const hasCustomer = ({ account, searchedFor, addingCustomer, formerCustomer }: SaleToComplete): boolean =>
  Boolean(account || searchedFor || addingCustomer || formerCustomer);

/**
 * Whether somebody was chosen for goods that had no customer `before`, and nothing else has changed. That can be the next
 * customer, or the same one, for whom “Credit” was forgotten.
 */
export const isClaimed = (before: SaleToComplete, now: SaleToComplete): boolean =>
  !hasCustomer(before) && hasCustomer(now) && goodsOf(before) === goodsOf(now);
