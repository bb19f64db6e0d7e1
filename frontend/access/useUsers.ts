import { deleteUserAccount } from "../../shared/events/userDeletion";
import {
  MIN_PASSWORD_LENGTH,
  type NamedAccount,
  namedAccounts,
  presentAccount,
  readSetupAdmin,
  readUserAccounts,
  SETUP_ADMIN_KEY,
  USERS_KEY,
  validateUsername,
} from "../../shared/people/accounts";
import { hashPassword } from "../../shared/people/passwords";
import type { SessionUser, UserAccount } from "../../shared/records/account";
import { changeStored } from "../core/store/changeStored";
import { performEvent } from "../core/store/performEvent";
import { readForDrawing, setItemAsync } from "../core/store/storeClient";
import { useStored } from "../core/store/useStored";

/** What the user form asks for. */
export interface UserInput extends Pick<UserAccount, "name" | "email" | "username" | "role" | "status"> {
  /** Empty: the account keeps the password it has. */
  password: string;
}

/** What is wrong with it, by field. */
export type UserErrors = Partial<Record<"name" | "password" | "username", string>>;

type SavedUser = { ok: true; user: UserAccount } | { ok: false; field: keyof UserErrors; error: string };

const TOO_SHORT = `Minimum ${MIN_PASSWORD_LENGTH} characters`;
const GONE = "This user no longer exists";

/** The staff accounts, as they are now. */
export function useUsers(): readonly UserAccount[] {
  return useStored(readUsers);
}

export function readUsers(): UserAccount[] {
  return readUserAccounts(readForDrawing(USERS_KEY)?.text ?? null);
}

export function writeUsers(users: readonly UserAccount[]): Promise<void> {
  return setItemAsync(USERS_KEY, users);
}

const storedAdmin = () => readSetupAdmin(readForDrawing(SETUP_ADMIN_KEY)?.text ?? null);

/** Every account that holds a username, as they are now. */
export function useAllUsers(): readonly NamedAccount[] {
  return useStored(loadAllUsers);
}

/** Every account that holds a username, the administrator's included. */
export function loadAllUsers(): NamedAccount[] {
  return namedAccounts(storedAdmin(), readUsers());
}

/** The username of who is signed in. An account of the shop server has no other name. */
export const usernameOf = (user: SessionUser | null, accounts: readonly NamedAccount[]): string =>
  user?.multiCounter ? user.name : (accounts.find(({ id }) => id === user?.id)?.username ?? "");

/** What is wrong with a username for the account with this id, or for a new one. */
export function usernameProblem(username: string, excludeId: string | null = null): string | null {
  return validateUsername(username, loadAllUsers(), excludeId);
}

/** Everything wrong with what was typed, so that it can be put right in one go. Without an id it is a new account. */
export function userErrors({ name, password, username }: UserInput, id: string | null): UserErrors {
  const errors: UserErrors = {};
  if (!name.trim()) errors.name = "Name is required";
  if (!password && id === null) errors.password = "Password is required";
  if (password && password.length < MIN_PASSWORD_LENGTH) errors.password = TOO_SHORT;
  const problem = usernameProblem(username, id);
  if (problem) errors.username = problem;
  return errors;
}

/** What has become of a signed-in account. */
export function currentAccount(id: string): SessionUser | "removed" | "disabled" {
  return presentAccount(id, storedAdmin(), readUsers());
}

/** A new account starts with a temporary password. */
export async function createUser(input: UserInput): Promise<SavedUser> {
  const refusal = refusalOf(input, null);
  if (refusal) return refusal;
  const user: UserAccount = {
    id: crypto.randomUUID(),
    ...accountFields(input),
    passwordHash: await hashPassword(input.password),
    mustResetPassword: true,
  };
  await changeUsers((users) => [...users, user]);
  return { ok: true, user };
}

export async function updateUser(id: string, input: UserInput): Promise<SavedUser> {
  const refusal = refusalOf(input, id);
  if (refusal) return refusal;
  const stored = readUsers().find((user) => user.id === id);
  // Accounts of early versions hold the password itself.
  const password = input.password || (stored?.passwordHash ? "" : stored?.password);
  const passwordHash = password ? await hashPassword(password) : undefined;
  const user = await changeUser(id, ({ password: _plain, ...kept }) => ({
    ...kept,
    ...accountFields(input),
    ...(passwordHash && { passwordHash }),
  }));
  return user ? { ok: true, user } : { ok: false, field: "username", error: GONE };
}

/** `mustChange`: the user has to choose another password at the next sign-in. */
export async function resetUserPassword(
  id: string,
  password: string,
  mustChange: boolean,
): Promise<{ ok: true } | { ok: false; error: string }> {
  if (password.length < MIN_PASSWORD_LENGTH) return { ok: false, error: TOO_SHORT };
  const passwordHash = await hashPassword(password);
  const user = await changeUser(id, ({ password: _plain, ...kept }) => ({
    ...kept,
    passwordHash,
    mustResetPassword: mustChange,
  }));
  return user ? { ok: true } : { ok: false, error: GONE };
}

export async function setUserStatus(id: string, status: UserAccount["status"]): Promise<void> {
  await changeUser(id, (user) => ({ ...user, status }));
}

export function deleteUser(id: string): Promise<void> {
  return performEvent(deleteUserAccount, id);
}

/** The first thing wrong, as the answer of a change that it stops. */
function refusalOf(input: UserInput, id: string | null): (SavedUser & { ok: false }) | null {
  const [first] = Object.entries(userErrors(input, id)) as [keyof UserErrors, string][];
  return first ? { ok: false, field: first[0], error: first[1] } : null;
}

function accountFields({ name, email, username, role, status }: UserInput) {
  return { name: name.trim(), email: email.trim(), username: username.trim(), role, status };
}

/** The list is read and written in one turn of the write queue: changes started close together both land. */
function changeUsers(change: (users: readonly UserAccount[]) => UserAccount[]): Promise<void> {
  return changeStored(USERS_KEY, [], change);
}

async function changeUser(id: string, change: (user: UserAccount) => UserAccount): Promise<UserAccount | null> {
  let changed: UserAccount | null = null;
  await changeUsers((users) =>
    users.map((user) => {
      if (user.id !== id) return user;
      changed = change(user);
      return changed;
    }),
  );
  return changed;
}
