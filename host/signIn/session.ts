/*
 * Checks usernames and passwords against the accounts stored on this PC and keeps track of who is
 * signed in, or hands the work to the counter's own session when the PC is a counter or the user
 * has `multiCounter`. A local sign-in finds the account, checks the password, renews its stored
 * hash and then opens the session. If the password must be replaced first, only the account's id
 * is kept in `pendingAccountId`, and `completePasswordChange` has to follow before anyone is
 * signed in. The database entry under `AUDIT_ACTOR_KEY` goes along with `session.user`, so both
 * are changed together when a session starts or ends.
 */
import type { HostSide } from "../../shared/bridge/channel";
import type { SessionMethods } from "../../shared/bridge/sessionMethods";
import { SIGN_IN_AS_BEFORE } from "../../shared/bridge/upgradeOperations";
import {
  MIN_PASSWORD_LENGTH,
  namedAccounts,
  presentAccount,
  roleOf,
  SHORT_PASSWORD,
  sameUsername,
  validateUsername,
} from "../../shared/people/accounts";
import { hashPassword, passwordNeedsUpgrade, verifyPassword } from "../../shared/people/passwords";
import { isEditableRole } from "../../shared/people/roles";
import type { SessionUser } from "../../shared/records/account";
import { Refusal } from "../../shared/refusal";
import { type Account, changeAccount, storedAccounts } from "../access/accounts";
import { AUDIT_ACTOR_KEY, requireSignedIn, signedInUser } from "../access/rights";
import type { HostContext } from "../context";
import { counterOf } from "../counter/counter";
import { isCounter } from "../database/place";
import { comingOwner } from "../shopServer/upgradeState";

const OF_SINGLE_PC =
  "This account is from before the shop server. Sign in with the one that was made for the server. On the server PC, “Forgot Password?” shows the administrator's username.";

/** Signing in and out, and what people change about their own account. */
export const sessionMethods: HostSide<SessionMethods, HostContext> = {
  async login(context, { username, password, role }) {
    // Every new attempt, even one that fails, drops a password change that was left unfinished.
    context.session.pendingAccountId = null;
    const account = accountFor(context, username, role);
    if (isCounter(context)) {
      const user = await counterOf(context).session.signIn({ username, password }, role);
      // The local account is tried only after the counter's sign-in found nobody. The explanation
      // appears only if the old password was right; otherwise the caller gets the same empty
      // result as for any wrong entry.
      if (!user && account && (await isPassword(account, password))) throw new Refusal(OF_SINGLE_PC);
      return user;
    }
    if (!account || !(await isPassword(account, password))) {
      const isTooEarly = role === "admin" && sameUsername(comingOwner(context) ?? "", username);
      if (isTooEarly) throw new Refusal(`Invalid username or password for this role. ${SIGN_IN_AS_BEFORE}`);
      return null;
    }

    // Only now is the typed password known to be right, so only now may a new hash be made from
    // it.
    const current = await withFreshHash(context, account, password);
    if ("mustResetPassword" in current && current.mustResetPassword) {
      // `session.user` isn't set here: the temporary password alone opens no session.
      context.session.pendingAccountId = current.id;
      return { mustChangePassword: true };
    }
    return startSession(context, current.id);
  },

  async completePasswordChange(context, { password }) {
    if (isCounter(context)) return counterOf(context).session.choosePassword(password);
    const id = context.session.pendingAccountId;
    if (!id) throw new Refusal("Please sign in again.");
    const temporary = storedAccounts(context.database).staff.find((account) => account.id === id);
    // Comes before the comparison with the temporary password, so one that is too short is refused
    // for its length first.
    const passwordHash = await newHash(password);
    if (temporary && (await isPassword(temporary, password))) {
      throw new Refusal("This is the temporary password. Choose another one that only you know.");
    }
    // Signing in as somebody else meanwhile has ended this change.
    if (context.session.pendingAccountId !== id) throw new Refusal("Please sign in again.");
    // Nothing is awaited from the check above to the end, so no other sign-in can slip in between.
    changeAccount(context.database, id, chosenPassword(passwordHash));
    context.session.pendingAccountId = null;
    return startSession(context, id);
  },

  async changePassword(context, { current, password }) {
    if (context.session.user?.multiCounter) return counterOf(context).session.changePassword(current, password);
    // The present password is confirmed first: if it is wrong, the new one is neither checked nor
    // hashed.
    const account = await confirmedAccount(context, current);
    changeAccount(context.database, account.id, chosenPassword(await newHash(password)));
  },

  async changeUsername(context, { current, username }) {
    const { user } = context.session;
    if (user?.multiCounter) {
      if (user.role === "admin") return counterOf(context).session.changeUsername(current, username);
      throw new Refusal("Usernames of the shared shop are given on the server PC, under Shop users.");
    }
    const account = await confirmedAccount(context, current);
    const { admin, staff } = storedAccounts(context.database);
    const problem = validateUsername(String(username ?? ""), namedAccounts(admin, staff), account.id);
    if (problem) throw new Refusal(problem);
    changeAccount(context.database, account.id, { username: username.trim() });
  },

  currentSession(context) {
    const user = signedInUser(context);
    if (!user) endSession(context);
    return user;
  },

  setSession(context, user) {
    // A page can only sign out this way. Passing a user is refused, so nobody gets a session
    // without `login`.
    if (user) throw new Refusal("Please sign in with your password.");
    context.session.pendingAccountId = null;
    if (context.session.user?.multiCounter) counterOf(context).session.end();
    else endSession(context);
  },
};

/** The administrator for that role; for the others an active member of staff who has it. */
function accountFor({ database }: HostContext, username: string, role: string): Account | undefined {
  const { admin, staff } = storedAccounts(database);
  if (role === "admin") return admin && sameUsername(admin.username, username) ? admin : undefined;
  if (!isEditableRole(role)) return undefined;
  // Only the exact status "Inactive" shuts someone out; a row without a status counts as active.
  // The right username with another role finds nothing, and `login` then answers as it does for a
  // wrong password.
  return staff.find((row) => sameUsername(row.username, username) && roleOf(row) === role && row.status !== "Inactive");
}

/** Accounts of early versions hold the password itself, until the first sign-in replaces it. */
async function isPassword(account: Account, typed: string): Promise<boolean> {
  if (account.passwordHash) return verifyPassword(typed, account.passwordHash);
  // An account with neither hash nor password matches nothing, not even an empty entry.
  return !!account.password && account.password === typed;
}

async function withFreshHash(context: HostContext, account: Account, password: string): Promise<Account> {
  // Three cases: a good hash with no plain password leaves the account untouched; a good hash
  // beside a leftover plain password is kept while the password is removed; a missing or outdated
  // hash is made anew from what was typed.
  const isFresh = account.passwordHash && !passwordNeedsUpgrade(account.passwordHash);
  if (isFresh && account.password === undefined) return account;
  const passwordHash = isFresh ? account.passwordHash : await hashPassword(password);
  return changeAccount(context.database, account.id, { passwordHash, password: undefined });
}

/** The signed-in account, after its owner has typed the present password once more. */
async function confirmedAccount(context: HostContext, current: string): Promise<Account> {
  const user = requireSignedIn(context);
  const { admin, staff } = storedAccounts(context.database);
  // There may be no administrator yet, hence `row?.id`.
  const account = [admin, ...staff].find((row) => row?.id === user.id);
  if (!account || !(await isPassword(account, current))) throw new Refusal("The current password is not correct.");
  return account;
}

async function newHash(password: string): Promise<string> {
  // The type is checked at run time too, because the declared one doesn't bind what a caller
  // really sends.
  if (typeof password !== "string" || password.length < MIN_PASSWORD_LENGTH) {
    throw new Refusal(SHORT_PASSWORD);
  }
  return hashPassword(password);
}

/** A password that its owner chose is no temporary one any more. */
function chosenPassword(passwordHash: string) {
  return { passwordHash, password: undefined, mustResetPassword: undefined };
}

function startSession(context: HostContext, id: string): SessionUser {
  const { admin, staff } = storedAccounts(context.database);
  const user = presentAccount(id, admin, staff);
  // `presentAccount` gives a string instead of a user when this account can't be signed in. This
  // is thrown before the session is touched.
  if (typeof user === "string") throw new Refusal("Your account has been deactivated.");
  // Whoever was signed in is not at this PC any more, even if the disk is too full to note who is.
  context.session.user = null;
  // From now on the activity log names this person.
  context.database.set(AUDIT_ACTOR_KEY, JSON.stringify({ id: user.id, name: user.name, role: user.role }));
  context.session.user = user;
  tidyUp(context);
  return user;
}

/** Nobody has to wait outside because of it. */
function tidyUp(context: HostContext): void {
  // Tidying comes after the session has started, and its failure is only logged, so the sign-in
  // stands.
  try {
    context.database.queries.activityLog.removeOld();
  } catch (error) {
    context.log.error("Old activity could not be removed.", error);
  }
}

function endSession({ session, database }: HostContext): void {
  // Calling it again is harmless: with nobody signed in, the database isn't touched.
  if (!session.user) return;
  session.user = null;
  // A screen that noticed first that the account is gone has already written the sign-out.
  if (database.get(AUDIT_ACTOR_KEY) !== "null") database.set(AUDIT_ACTOR_KEY, "null");
}
