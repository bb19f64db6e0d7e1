import type { CustomerAccountDraft } from "../../../shared/sale/saleToBill";
import type { SaleNow } from "../draft/saleDraft";

/** A Kissan Card pays the whole bill: nothing of it goes on the customer's account. */
export function payByCard({ set }: SaleNow, customer: CustomerAccountDraft | null): void {
  set("showSplit", false);
  set("beforeCard", customer?.credit ? customer : null);
  if (customer?.credit) set("account", { ...customer, credit: false, paid: "", installment: undefined });
  set("kissanCard", { name: customer?.name ?? "", cnic: customer?.cnic ?? "", reference: "" });
}

/** The customer pays otherwise, as was said before: a wrong press must not turn a bill on account into one for cash. */
export function leaveCard({ get, set }: SaleNow): void {
  const [account, before] = [get("account"), get("beforeCard")];
  set("kissanCard", null);
  set("beforeCard", null);
  if (before && before.customerId === account?.customerId && !account.credit) set("account", before);
}
