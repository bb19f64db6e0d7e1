import { rupees } from "./rupees";

/** What is still to be paid between the shop and somebody, in whole sentences; nothing where all is settled. */
export function openBalance(name: string, { toShop = 0, byShop = 0 }: { toShop?: number; byShop?: number }): string {
  return [
    toShop > 0 && `${name} still owes the shop ${rupees(toShop)}.`,
    byShop > 0 && `The shop still owes ${name} ${rupees(byShop)}.`,
  ]
    .filter(Boolean)
    .join(" ");
}

/** The question before a customer or supplier with an open account is deleted; nothing for one with a settled account. */
export function accountDeletionText(name: string, amounts: Parameters<typeof openBalance>[1]): string | undefined {
  const open = openBalance(name, amounts);
  return (
    open && `${open} Deleting takes the account out of all lists and totals, and nobody is reminded of it any more.`
  );
}
