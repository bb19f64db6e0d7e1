import type { Customer } from "../../../shared/records/party";
import { changeRecord } from "../../core/providers/provider";
import type { useShopCustomers } from "../../core/shopServer/counterQueue";
import { type CustomerDetails, createCustomerWithOpening, type OpeningBalance } from "../rules/createCustomer";

type Submit = ReturnType<typeof useShopCustomers>["submit"];

/** Changes a customer, or adds one with the opening balance. A customer's balance changes only through the ledger. */
export async function saveCustomer(
  customer: Customer | undefined,
  details: CustomerDetails,
  opening: OpeningBalance,
): Promise<void> {
  if (customer) await changeRecord("pos_customers", String(customer.id), details, "Customer not found.");
  else await createCustomerWithOpening(details, opening);
}

/** The same on the shop server, which gives a new customer the id and code. */
export async function saveCustomerInShop(
  submit: Submit,
  customer: Customer | undefined,
  details: CustomerDetails,
  opening: OpeningBalance,
): Promise<void> {
  const { name, address = "", city = "" } = details;
  await submit({
    kind: "profile",
    localId: customer?.id ?? null,
    expectedRevision: customer?.customerRevision ?? null,
    profile: { ...details, name: name.trim(), address: address.trim(), city: city.trim() },
    opening: { ...opening, amount: customer ? 0 : opening.amount },
  });
}

/** Takes a customer out of the lists. The record stays: its number, its code and its account are never given away. */
export async function removeCustomer({ id }: Customer): Promise<void> {
  await changeRecord("pos_customers", String(id), { deletedAt: new Date().toISOString() }, "Customer not found.");
}

export async function removeCustomerInShop(submit: Submit, { id, customerRevision = 0 }: Customer): Promise<void> {
  await submit({ kind: "archive", localId: id, expectedRevision: customerRevision });
}
