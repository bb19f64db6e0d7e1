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
