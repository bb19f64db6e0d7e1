import type { CustomerSalesConfig } from "../../../shared/records/settings";
import type { CustomerAccountDraft } from "../../../shared/sale/saleToBill";

/** The chosen customer as the shop's settings allow it: the same object where they ask for no change. */
export function saleCustomer(
  account: CustomerAccountDraft | null,
  { customerSelection, creditSales }: CustomerSalesConfig,
): CustomerAccountDraft | null {
  if (!account || !customerSelection) return null;
  if (creditSales || !(account.credit || account.paid || account.installment)) return account;
  return { ...account, credit: false, paid: "", installment: undefined };
}

/** Whether the lines have their credit rates: goods on account, but not those paid in instalments. */
export const isAtCreditRate = (customer: CustomerAccountDraft | null): boolean =>
  customer?.credit === true && !customer.installment;
