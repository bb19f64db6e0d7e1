import type { ChosenBefore } from "../../../shared/records/heldOrder";
import { EMPTY_SALE, type SaleDraft, type SaleNow } from "./saleDraft";

/** Agreed or typed for the goods that were on the bill, and not to be seen while there are none. */
const OF_GOODS = ["discountInput", "cartTaxEnabled", "showSplit", "splitAmounts", "prescription", "heldId"] as const;

/**
 * The last line was taken off: for the right article, or because the customer has left. What was agreed for the goods goes
 * with them. Who buys and how stays, so that nobody has to choose it again, but is noted: before the next goods are sold,
 * somebody says whose they are. Answers what the sale had before.
 */
export function endGoods({ get, set }: SaleNow): Partial<SaleDraft> {
  const before: Partial<SaleDraft> = { chosenBefore: get("chosenBefore") };
  // Chosen with a dealer, wholesale rates are the customer's.
  for (const key of get("account") ? OF_GOODS : ([...OF_GOODS, "wholesale"] as const)) {
    if (get(key) === EMPTY_SALE[key]) continue;
    Object.assign(before, { [key]: get(key) });
    set(key, EMPTY_SALE[key]);
  }
  set("chosenBefore", {
    customerId: get("account")?.customerId,
    cnic: get("kissanCard")?.cnic,
    returnId: get("usedExchange")?.returnId,
  });
  return before;
}

/** What of the sale was chosen before its cart was emptied, and by nobody since. */
export function stillChosen({ get }: SaleNow): Partial<Pick<SaleDraft, "account" | "kissanCard" | "usedExchange">> {
  const { customerId, cnic, returnId }: ChosenBefore = get("chosenBefore") ?? {};
  const [account, kissanCard, usedExchange] = [get("account"), get("kissanCard"), get("usedExchange")];
  return {
    ...(customerId && account?.customerId === customerId && { account }),
    ...(cnic && kissanCard?.cnic === cnic && { kissanCard }),
    ...(returnId && usedExchange?.returnId === returnId && { usedExchange }),
  };
}

/** The goods are the next customer's: nothing of the one before stays on the bill. */
export function serveNext(sale: SaleNow): void {
  const { account, kissanCard, usedExchange } = stillChosen(sale);
  if (account) for (const key of ["account", "receiving", "wholesale"] as const) sale.set(key, EMPTY_SALE[key]);
  if (kissanCard) sale.set("kissanCard", null);
  if (usedExchange) sale.set("usedExchange", null);
  sale.set("chosenBefore", null);
}
