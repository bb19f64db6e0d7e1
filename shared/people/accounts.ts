import type { Role, SessionUser, SetupAdmin, UserAccount } from "../records/account";

/** The shortest password that any password field accepts. */
export const MIN_PASSWORD_LENGTH = 6;
export const SHORT_PASSWORD = `Choose a password of at least ${MIN_PASSWORD_LENGTH} characters.`;

/** Storage keys of the accounts. */
export const SETUP_ADMIN_KEY = "pos_setup_admin";
export const USERS_KEY = "users_list";

const MIN_LENGTH = 3;

export const USERNAME_ERRORS = {
  required: "Username is required.",
  short: `Username must be at least ${MIN_LENGTH} characters.`,
  spaces: "Username cannot contain spaces.",
  characters: "Only letters, numbers, underscores (_) and periods (.) are allowed.",
  taken: "This username is already in use. Please choose a different username.",
};

export const ROLE_TITLES: Record<Role, string> = {
  admin: "System Administrator",
  manager: "Store Manager",
  cashier: "Cashier",
  custom: "Custom User",
};

const ROLE_GRADIENTS: Partial<Record<Role, string>> = {
  manager: "from-violet-600 to-purple-700",
  cashier: "from-emerald-500 to-teal-700",
  custom: "from-orange-500 to-amber-600",
};

/** What the username rules need to know of an account. */
export interface NamedAccount {
  id: string;
  username: string;
}

/** The first thing wrong with a username as typed, or nothing. */
export function validateUsernameFormat(text: string): string | null {
  const username = text.trim();
  if (!username) return USERNAME_ERRORS.required;
  if (username.length < MIN_LENGTH) return USERNAME_ERRORS.short;
  if (/\s/.test(text)) return USERNAME_ERRORS.spaces;
  if (!/^[A-Za-z0-9_.]+$/.test(username)) return USERNAME_ERRORS.characters;
  return null;
}

/** Refuses a username that another account has, in any letter case. */
function checkUsernameTaken(text: string, accounts: readonly NamedAccount[], currentId: string | null): string | null {
  const taken = accounts.some((account) => account.id !== currentId && sameUsername(account.username, text));
  return taken ? USERNAME_ERRORS.taken : null;
}

export function validateUsername(
  text: string,
  accounts: readonly NamedAccount[],
  currentId: string | null,
): string | null {
  return validateUsernameFormat(text) ?? checkUsernameTaken(text, accounts, currentId);
}

/** Usernames are compared without regard to letter case. */
export function sameUsername(a: unknown, b: unknown): boolean {
  return typeof a === "string" && typeof b === "string" && a.trim().toLowerCase() === b.trim().toLowerCase();
}

/** The setup administrator of a stored text, or nothing when it holds none. */
export function readSetupAdmin(text: string | null): SetupAdmin | null {
  const value = parsed(text);
  return isRecord(value) ? (value as unknown as SetupAdmin) : null;
}

/** The staff accounts of a stored text; anything that is no list counts as none. */
export function readUserAccounts(text: string | null): UserAccount[] {
  const value = parsed(text);
  return Array.isArray(value) ? value.filter(isRecord).map((row) => row as unknown as UserAccount) : [];
}

/** Every account that holds a username, the setup administrator first. */
export function namedAccounts(admin: SetupAdmin | null, staff: readonly UserAccount[]): NamedAccount[] {
  return [admin, ...staff].flatMap((account) =>
    account?.id && account.username ? [{ id: account.id, username: account.username }] : [],
  );
}

/** The signed-in form of a staff account. */
export function toSessionUser(account: Pick<UserAccount, "id" | "name">, role: string): SessionUser {
  return {
    id: account.id,
    name: account.name,
    role: role as Role,
    title: ROLE_TITLES[role as Role] ?? role,
    initials: initials(account.name),
    gradient: ROLE_GRADIENTS[role as Role] ?? "from-slate-500 to-slate-700",
  };
}

/** The signed-in form of the setup administrator: the record without what only signing in needs. */
export function adminSessionUser(admin: SetupAdmin): SessionUser {
  const { passwordHash: _hash, password: _password, username: _username, ...user } = admin;
  return user;
}

/** The owner's account under another name, which stands on its bills. */
export const renamed = (admin: SetupAdmin, name: string | undefined): SetupAdmin =>
  name ? { ...admin, name, initials: initials(name) } : admin;

/** What has become of a signed-in account: its present session user, or why it may not stay. */
export function presentAccount(
  id: string,
  admin: SetupAdmin | null,
  staff: readonly UserAccount[],
): SessionUser | "removed" | "disabled" {
  if (admin?.id === id) return adminSessionUser(admin);
  const account = staff.find((row) => row.id === id);
  if (!account) return "removed";
  if (account.status === "Inactive") return "disabled";
  return toSessionUser(account, roleOf(account));
}

/** The role of a staff account as everything but its record writes it. */
export function roleOf(account: Pick<UserAccount, "role">): string {
  return String(account.role ?? "").toLowerCase();
}

/** As they stand for somebody in a small circle. */
export function initials(name: string): string {
  const letters = String(name ?? "")
    .trim()
    .split(" ")
    .map((word) => Array.from(word)[0] ?? "")
    .join("")
    .toUpperCase();
  return Array.from(letters).slice(0, 2).join("") || "US";
}

function parsed(text: string | null): unknown {
  if (!text) return null;
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}
