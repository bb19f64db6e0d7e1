import { deletionRefusal, openAccount } from "../../../shared/events/openAccount";
import type { LedgerParty } from "../../../shared/records/ledger";

/**
 * What a `ConfirmDeleteDialog` says of a customer's or supplier's open account: that nobody will be reminded of it, or that
 * only the administrator may do this. Nothing of a settled one. `due` is what `owed` tells.
 */
export function accountDeletion(party: LedgerParty, name: string, due: number, isAdmin: boolean) {
  const refusal = isAdmin ? undefined : deletionRefusal(party, name, due);
  if (refusal) return { variant: "warning" as const, customMessage: refusal };
  const open = openAccount(party, name, due);
  if (!open) return {};
  return {
    customMessage: `${open} Deleting takes the account out of all lists and totals, and nobody is reminded of it any more.`,
  };
}
