import { rupees } from "../money/rupees";
import type { LedgerParty } from "../records/ledger";

/** What is still to be paid between the shop and somebody, in whole sentences; nothing where all is settled. */
export function openBalance(name: string, { toShop = 0, byShop = 0 }: { toShop?: number; byShop?: number }): string {
  return [
    toShop > 0 && `${name} still owes the shop ${rupees(toShop)}.`,
    byShop > 0 && `The shop still owes ${name} ${rupees(byShop)}.`,
  ]
    .filter(Boolean)
    .join(" ");
}

/** The same of a customer's or supplier's account. `due` is what `owed` tells. */
export const openAccount = (party: LedgerParty, name: string, due: number): string =>
  openBalance(name, party === "customer" ? { toShop: due, byShop: -due } : { toShop: -due, byShop: due });

/**
 * What everybody but the administrator reads who deletes a customer or supplier with an open account; nothing for one with
 * a settled account.
 */
export function deletionRefusal(party: LedgerParty, name: string, due: number): string | undefined {
  const open = openAccount(party, name, due);
  return open ? `${open} Only the administrator can delete this ${party}.` : undefined;
}
