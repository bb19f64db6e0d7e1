import type { Customer } from "../../../shared/records/party";
import type { CustomerAccountDraft } from "../../../shared/sale/saleToBill";

/** What a bill takes over of a customer. */
export type ChosenCustomer = Pick<Customer, "id" | "name" | "phone" | "creditLimit" | "cnic" | "village" | "dealer">;

/** A bill for this customer, on the account or paid at once. */
export function accountOf(customer: ChosenCustomer, credit: boolean): CustomerAccountDraft {
  const { id, name, phone, creditLimit, cnic, village, dealer } = customer;
  return {
    customerId: String(id),
    name,
    phone,
    credit,
    paid: "",
    creditLimit: Number(creditLimit) || 0,
    ...(cnic && { cnic }),
    ...(village && { village }),
    ...(dealer && { dealer: true as const }),
  };
}

/** The same bill, with what has been changed of its customer since, such as a CNIC that was missing. */
export function withDetails(account: CustomerAccountDraft, customer: ChosenCustomer): CustomerAccountDraft {
  const { credit, paid, installment } = account;
  return { ...accountOf(customer, credit), paid, ...(installment && { installment }) };
}
