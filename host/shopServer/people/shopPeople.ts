import { randomUUID } from "node:crypto";
import type { ShopUser, UsersOperations } from "../../../shared/bridge/serverOperations";
import { MIN_PASSWORD_LENGTH, SHORT_PASSWORD, validateUsername } from "../../../shared/people/accounts";
import { hashPassword, verifyPassword } from "../../../shared/people/passwords";
import { Refusal } from "../../../shared/refusal";
import type { ShopAccount } from "../../../shared/shopServer/operations";
import { actorOf, SYSTEM } from "../../database/activity/activityRules";
import type { Actor } from "../../database/engine/core";
import type { ShopStore } from "../database/shopStore";
import { hashSecret, newSecret } from "./secrets";
import { SlowDown } from "./slowDown";

/** Of a cashier, who has it from the administrator on a slip of paper; the administrator may keep a longer one. */
const LONGEST_PASSWORD = 128;
const LONGEST_OF_OWNER = 1_024;
export const NO_OWNER = "NO_OWNER";
const WRONG = "The username or password is not correct.";

interface AccountRow {
  id: string;
  username: string;
  password_hash: string;
  is_admin: boolean;
  counter: string | null;
  enabled: boolean;
  must_change_password: boolean;
}

/** The account of a name: the one that can sign in, else the newest. */
interface NamedAccount extends Pick<ShopAccount, "id" | "username" | "isAdmin"> {
  isWelcome: boolean;
}

/** Whom the activity log names for an account; the program itself where there is none. */
export const actorNamed = (account?: Pick<ShopAccount, "id" | "username" | "isAdmin">): Actor =>
  account?.id
    ? actorOf({ id: account.id, name: account.username, role: account.isAdmin ? "admin" : "cashier" })
    : SYSTEM;

/** Where somebody signs in: a counter, and by which registration. */
export interface SignInPlace {
  counter: string;
  isServer: boolean;
  registrationId: string;
  /** The network address that asks. */
  from: string;
}

/** Where a new account signs in: the administrator on the server PC alone. */
interface AccountPlace {
  counter: string | null;
  /** The person has to choose another password first. */
  isTemporary: boolean;
}

export const ADD_ACCOUNT = `INSERT INTO accounts (id, username, password_hash, is_admin, counter, must_change_password)
  VALUES ($1, $2, $3, $4, $5, $6)`;

/** The accounts of the shared shop, and who is signed in where. */
export class ShopPeople {
  readonly #store: ShopStore;
  readonly #slowDown: SlowDown;
  /** Everybody by name, as bills name them, until an account changes. */
  #named: Promise<Map<string, NamedAccount>> | undefined;
  /** Hears when somebody's session was ended by the server. */
  readonly #onSignedOut: (registrationId: string, reason: string) => void;

  /** `stopwatch` is a clock that nobody sets: whoever has mistyped would wait until a PC's own has caught up. */
  constructor(
    store: ShopStore,
    stopwatch: () => number,
    onSignedOut: (registrationId: string, reason: string) => void,
  ) {
    this.#store = store;
    this.#slowDown = new SlowDown(stopwatch);
    this.#onSignedOut = onSignedOut;
  }

  /** A cashier signs in on the own counter, the administrator on the server PC; one at a time on each. */
  async signIn(username: string, password: string, place: SignInPlace) {
    const name = username.trim().toLowerCase();
    const [byName, byAddress] = [`name ${name}`, `from ${place.from}`];
    const [row] = await this.#rows("lower(username) = $1", name);
    this.#slowDown.check(byName, byAddress);
    // Already now: many guesses at once would all be through before the first has failed.
    this.#slowDown.failed(byName);
    // The same work for a name that nobody has, so that the time says nothing.
    const isRight = await verifyPassword(password, row?.password_hash ?? (await unknownHash));
    if (!row || !isRight) {
      this.#slowDown.failed(byAddress);
      throw new Refusal(WRONG, "WRONG_PASSWORD");
    }
    this.#slowDown.succeeded(byName, byAddress);
    if (!row.enabled) throw new Refusal("This account is blocked. Ask the shop administrator.");
    if (row.is_admin && !place.isServer) throw new Refusal("The shop administrator signs in on the server PC.");
    if (!row.is_admin && row.counter !== place.counter) {
      throw new Refusal(`This account works on “${row.counter}”. Ask the shop administrator to move it here.`);
    }
    const token = newSecret();
    await this.#store.query("DELETE FROM sessions WHERE registration = $1 OR account = $2", [
      place.registrationId,
      row.id,
    ]);
    await this.#store.query("INSERT INTO sessions (token_hash, account, registration) VALUES ($1, $2, $3)", [
      hashSecret(token),
      row.id,
      place.registrationId,
    ]);
    return { token, account: accountOf(row) };
  }

  async signOut(token: string): Promise<void> {
    await this.#store.query("DELETE FROM sessions WHERE token_hash = $1", [hashSecret(token)]);
  }

  /** Who is signed in with a token, as the account is now. */
  async signedIn(token: string | undefined, registrationId: string): Promise<ShopAccount | null> {
    if (!token) return null;
    const [row] = await this.#store.query<AccountRow>(
      `SELECT accounts.* FROM sessions JOIN accounts ON accounts.id = sessions.account
       WHERE token_hash = $1 AND registration = $2 AND enabled AND NOT removed`,
      [hashSecret(token), registrationId],
    );
    return row ? accountOf(row) : null;
  }

  /** The owner of an account chooses a password; a temporary one is none any more. */
  async setPassword(accountId: string, current: string, password: string): Promise<ShopAccount> {
    const [row] = await this.#rows("id = $1", accountId);
    checkPassword(password, row?.is_admin);
    // A choice whose answer was lost is made a second time, when the new password is the present one.
    const account = await this.#confirmed(row, current, password);
    if (current === password) throw new Refusal("Choose another password than the one you have.");
    await this.#store.query("UPDATE accounts SET password_hash = $2, must_change_password = false WHERE id = $1", [
      accountId,
      await hashPassword(password),
    ]);
    return accountOf({ ...account, must_change_password: false });
  }

  async setUsername(accountId: string, current: string, username: string): Promise<ShopAccount> {
    const [row] = await this.#rows("id = $1", accountId);
    const account = await this.#confirmed(row, current);
    const problem = validateUsername(username, await this.list(), accountId);
    if (problem) throw new Refusal(problem);
    const name = username.trim();
    await this.#store.query("UPDATE accounts SET username = $2 WHERE id = $1", [accountId, name]);
    this.forget();
    return accountOf({ ...account, username: name });
  }

  /** The account, after its owner has typed the present password once more. */
  async #confirmed(row: AccountRow | undefined, ...typed: string[]): Promise<AccountRow> {
    const id = row?.id ?? "";
    this.#slowDown.check(id);
    this.#slowDown.failed(id);
    const { password_hash: hash = await unknownHash } = row ?? {};
    const answers = await Promise.all(typed.map((password) => verifyPassword(password, hash)));
    if (!row || !answers.includes(true)) throw new Refusal("The current password is not correct.");
    this.#slowDown.succeeded(id);
    return row;
  }

  /** Ends the sessions at blocked counters. */
  async signOutBlocked(): Promise<void> {
    const ended = await this.#store.query<{ registration: string }>(
      `DELETE FROM sessions USING registrations JOIN counters ON counters.id = registrations.counter
       WHERE registration = registrations.id AND NOT enabled RETURNING registration`,
    );
    for (const { registration } of ended) {
      this.#onSignedOut(registration, "The shop administrator has blocked this counter.");
    }
  }

  /** Whether a cashier, as a bill names one, may not sell any more. Who was removed can still do so while the server is away. */
  async isBlocked(username: string): Promise<boolean> {
    return (await this.#accountNamed(username))?.isWelcome === false;
  }

  /** Whom the activity log names for a cashier, as a bill names one. */
  async actor(username: string): Promise<Actor> {
    const account = await this.#accountNamed(username);
    if (account || !username) return actorNamed(account);
    return { userId: username, userName: username, userRole: "unknown" };
  }

  async #accountNamed(username: string): Promise<NamedAccount | undefined> {
    this.#named ??= this.#store
      .query<NamedAccount>(
        `SELECT DISTINCT ON (lower(username))
           id, username, is_admin AS "isAdmin", enabled AND NOT removed AS "isWelcome"
         FROM accounts ORDER BY lower(username), enabled AND NOT removed DESC, created_at DESC`,
      )
      .then((accounts) => new Map(accounts.map((account) => [account.username.toLowerCase(), account])))
      .catch((error: unknown) => {
        // Else no bill would be taken any more after the database was away for a moment.
        this.forget();
        throw error;
      });
    return (await this.#named).get(username.trim().toLowerCase());
  }

  forget(): void {
    this.#named = undefined;
  }

  /** Answers the owner's username. */
  async resetOwner(passwordHash: string): Promise<string> {
    const [owner] = await this.#store.query<AccountRow>(
      `UPDATE accounts SET password_hash = $1, must_change_password = false
       WHERE id = (SELECT id FROM accounts WHERE is_admin AND NOT removed ORDER BY created_at LIMIT 1) RETURNING *`,
      [passwordHash],
    );
    if (!owner) throw new Refusal("The shop server has no owner yet.", NO_OWNER);
    // Whoever forgets a password tries many. The new one counts at once.
    this.#slowDown.forgetAll();
    return owner.username;
  }

  async removeOwner(): Promise<void> {
    await this.#store.query("DELETE FROM accounts WHERE is_admin");
    this.forget();
  }

  async hasAdmin(): Promise<boolean> {
    return (await this.#rows("is_admin AND $1 = ''", "")).length > 0;
  }

  async add(username: string, password: string, place: AccountPlace): Promise<void> {
    await this.#store.query(ADD_ACCOUNT, await this.checked(username, password, place));
    this.forget();
  }

  /** A new account, ready to be stored by `ADD_ACCOUNT`; refuses one that can't be. */
  async checked(username: string, password: string, { counter, isTemporary }: AccountPlace): Promise<unknown[]> {
    const name = username.trim();
    const isAdmin = counter === null;
    if (name.length < 3 || name.length > 60) throw new Refusal("A username has 3 to 60 characters.");
    checkPassword(password, isAdmin);
    const taken = await this.#rows("lower(username) = $1", name.toLowerCase());
    if (taken.length > 0) throw new Refusal("This username is already in use. Choose a different one.");
    const passwordHash = await hashPassword(password);
    return [randomUUID(), isAdmin ? name : name.toLowerCase(), passwordHash, isAdmin, counter, isTemporary];
  }

  async list(): Promise<ShopUser[]> {
    const rows = await this.#rows("$1 = ''", "");
    return rows.map(({ enabled, counter, ...row }) => ({ ...accountOf(row), enabled, counterId: counter ?? "" }));
  }

  /** Blocks, moves or gives a new temporary password; whoever is signed in with the account is signed out. */
  async update({ userId, enabled, password, counterId }: UsersOperations["userUpdate"]["request"]): Promise<void> {
    if (password !== null) checkPassword(password);
    await this.#change(
      userId,
      `enabled = coalesce($2, enabled), counter = coalesce($3, counter),
       password_hash = coalesce($4, password_hash), must_change_password = must_change_password OR $4 IS NOT NULL`,
      [enabled, counterId, password === null ? null : await hashPassword(password)],
    );
  }

  /** The record stays, for past sales name it; the name is free again. */
  archive(userId: string): Promise<void> {
    return this.#change(userId, "removed = true", []);
  }

  async #change(userId: string, change: string, values: unknown[]): Promise<void> {
    const changed = await this.#store.query(
      `UPDATE accounts SET ${change} WHERE id = $1 AND NOT removed AND NOT is_admin RETURNING id`,
      [userId, ...values],
    );
    this.forget();
    if (changed.length === 0) throw new Refusal("This cashier was removed. Refresh the list.");
    const ended = await this.#store.query<{ registration: string }>(
      "DELETE FROM sessions WHERE account = $1 RETURNING registration",
      [userId],
    );
    for (const { registration } of ended) {
      this.#onSignedOut(registration, "The shop administrator has changed this account. Sign in again.");
    }
  }

  #rows(condition: string, value: string): Promise<AccountRow[]> {
    return this.#store.query<AccountRow>(
      `SELECT * FROM accounts WHERE NOT removed AND ${condition} ORDER BY created_at`,
      [value],
    );
  }
}

const unknownHash = hashPassword(newSecret());

function checkPassword(password: string, isAdmin = false): void {
  const longest = isAdmin ? LONGEST_OF_OWNER : LONGEST_PASSWORD;
  if (password.length < MIN_PASSWORD_LENGTH) throw new Refusal(SHORT_PASSWORD);
  if (password.length > longest) throw new Refusal(`A password has at most ${longest} characters.`);
}

const accountOf = ({
  id,
  username,
  is_admin: isAdmin,
  must_change_password: mustChangePassword,
}: Pick<AccountRow, "id" | "username" | "is_admin" | "must_change_password">): ShopAccount => ({
  id,
  username,
  isAdmin,
  mustChangePassword,
});
