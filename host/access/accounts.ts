/*
 * Reads the administrator and the staff from the shop's database and changes one of them by id.
 * The administrator has a record of its own, while the staff are one list that is written back
 * whole. Nothing is remembered between calls.
 */
import { readSetupAdmin, readUserAccounts, SETUP_ADMIN_KEY, USERS_KEY } from "../../shared/people/accounts";
import type { SetupAdmin, UserAccount } from "../../shared/records/account";
import { Refusal } from "../../shared/refusal";
import type { ShopDatabase } from "../database/engine/types";

export type Account = SetupAdmin | UserAccount;

/** The accounts as they are stored now. */
export function storedAccounts(database: ShopDatabase): { admin: SetupAdmin | null; staff: UserAccount[] } {
  return {
    admin: readSetupAdmin(database.get(SETUP_ADMIN_KEY)),
    staff: readUserAccounts(database.get(USERS_KEY)),
  };
}

/** Reads, changes and writes one account without a pause, so that no other change gets lost. */
export function changeAccount(database: ShopDatabase, id: string, change: Partial<UserAccount>): Account {
  const { admin, staff } = storedAccounts(database);
  if (admin?.id === id) {
    const changed = { ...admin, ...change } as SetupAdmin;
    database.set(SETUP_ADMIN_KEY, JSON.stringify(changed));
    return changed;
  }
  // Without a match the refusal comes before anything is written.
  const account = staff.find((row) => row.id === id);
  if (!account) throw new Refusal("Your account was removed. Please sign in again.");
  const changed = { ...account, ...change };
  // Compares the row itself, not its id, so exactly the one that was found is replaced.
  database.set(USERS_KEY, JSON.stringify(staff.map((row) => (row === account ? changed : row))));
  return changed;
}
