import type { CustomerSalesConfig } from "../../../shared/records/settings";
import type { CustomerAccountDraft } from "../../../shared/sale/saleToBill";
import type { SaleDraft } from "./saleDraft";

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

/** Whether goods that come into the sale now have their credit rates. A saved bill goes on as it was made. */
export const addsAtCreditRate = (
  { billEditing, account }: Pick<SaleDraft, "billEditing" | "account">,
  settings: CustomerSalesConfig,
): boolean =>
  billEditing ? billEditing.order.paymentMethod === "Credit" : isAtCreditRate(saleCustomer(account, settings));
