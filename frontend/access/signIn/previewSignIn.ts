/*
 * Checks a username, password and role against the accounts in the local store and answers with
 * the session user. The setup administrator is tried first; when that doesn't succeed, the search
 * goes on in the staff list, where a mismatch ends in null. A password stored as plain text or
 * under an outdated hash is replaced by a fresh hash once it has proved right.
 */
import {
  adminSessionUser,
  readSetupAdmin,
  roleOf,
  SETUP_ADMIN_KEY,
  sameUsername,
  toSessionUser,
} from "../../../shared/people/accounts";
import { hashPassword, passwordNeedsUpgrade, verifyPassword } from "../../../shared/people/passwords";
import type { SessionUser } from "../../../shared/records/account";
import { getItem, setItemAsync } from "../../core/store/storeClient";
import { readUsers, writeUsers } from "../useUsers";

/** Signs in where there is no host to ask. Nothing: refused. */
export async function previewSignIn(username: string, password: string, role: string): Promise<SessionUser | null> {
  const admin = readSetupAdmin(getItem(SETUP_ADMIN_KEY));
  if (admin && sameUsername(admin.username, username) && admin.role === role) {
    const { password: _plain, ...record } = admin;
    if (await verifyPassword(password, admin.passwordHash)) {
      if (passwordNeedsUpgrade(admin.passwordHash ?? "")) {
        const fresh = { ...record, passwordHash: await hashPassword(password) };
        await setItemAsync(SETUP_ADMIN_KEY, fresh);
      }
      return adminSessionUser(admin);
    }
  }

  const users = readUsers();
  const user = users.find(
    (row) => sameUsername(row.username, username) && roleOf(row) === role && row.status !== "Inactive",
  );
  if (!user) return null;
  const { password: plain, passwordHash, ...record } = user;
  // An account with neither a hash nor a stored password is refused, so an empty entry can't match
  // an empty field.
  const isRight = passwordHash ? await verifyPassword(password, passwordHash) : !!plain && plain === password;
  if (!isRight) return null;
  if (!passwordHash || passwordNeedsUpgrade(passwordHash)) {
    const fresh = { ...record, passwordHash: await hashPassword(password) };
    await writeUsers(users.map((row) => (row === user ? fresh : row)));
  }
  return toSessionUser(user, role);
}
