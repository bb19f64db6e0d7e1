import type { Customer } from "../../../shared/records/party";
import type { useShopCustomers } from "../../core/shopServer/counterQueue";
import type { CustomerAccountDraft } from "../screen/saleDraft";

/** The shop server's customers, and whether this PC's changes go there. */
export type ShopCustomers = ReturnType<typeof useShopCustomers> & { isShared: boolean };

/** What a bill takes over of a customer. */
export type ChosenCustomer = Pick<Customer, "id" | "name" | "phone" | "creditLimit" | "cnic" | "village" | "dealer">;

/** A bill for this customer, paid at once until something else is chosen. */
export function accountOf(customer: ChosenCustomer): CustomerAccountDraft {
  const { id, name, phone, creditLimit, cnic, village, dealer } = customer;
  return {
    customerId: String(id),
    name,
    phone,
    credit: false,
    paid: "",
    creditLimit: Number(creditLimit) || 0,
    ...(cnic && { cnic }),
    ...(village && { village }),
    ...(dealer && { dealer: true as const }),
  };
}
