import { MIN_PASSWORD_LENGTH, SHORT_PASSWORD, toSessionUser } from "../../shared/people/accounts";
import { hashPassword, verifyPassword } from "../../shared/people/passwords";
import type { SessionUser } from "../../shared/records/account";
import { Refusal } from "../../shared/refusal";
import type { ServerRequests, ShopAccount } from "../../shared/shopServer/operations";
import { AUDIT_ACTOR_KEY } from "../access/rights";
import type { HostContext } from "../context";
import { isOutlived } from "../database/place";
import { NoAnswer } from "./serverConnection";
import type { ServerLink } from "./serverLink";

interface Typed {
  username: string;
  password: string;
}

const FIRST_TIME =
  "The shop server does not answer. Only cashiers who have signed in on this PC before can sign in without it.";

const BROUGHT_BACK = "The shop was brought back from a copy. Please sign in again.";
const SIGN_IN_AGAIN = "The shop server doesn't know your sign-in any more. Please sign in again.";
const NEW_PASSWORD = "Your password is another one since you signed in. Please sign in with the new one.";

/** Who is signed in on this counter, as the shop server says; without it, as it has said before. */
export class ShopSession {
  readonly #context: HostContext;
  readonly #link: ServerLink;
  /** Signed in without the server, or with a temporary password: the server is still to be asked. */
  #typed: Typed | undefined;
  #account: ShopAccount | undefined;
  #joining: Promise<void> | undefined;

  /** Somebody is there who may finish what was interrupted. */
  readonly #onSignedIn: () => void;

  constructor(context: HostContext, link: ServerLink, onSignedIn: () => void) {
    this.#context = context;
    this.#link = link;
    this.#onSignedIn = onSignedIn;
  }

  get account(): ShopAccount | undefined {
    return this.#account;
  }

  /** Answers null for a wrong username or password: the sign-in page has its own words for it. */
  async signIn(typed: Typed, role: string): Promise<SessionUser | { mustChangePassword: true } | null> {
    this.end();
    await this.#link.settled();
    try {
      const { token, account } = await this.#link.ask("signIn", typed);
      if (account.isAdmin !== (role === "admin")) {
        throw new Refusal(
          `This is ${account.isAdmin ? "the administrator's" : "a cashier's"} account. Choose its role.`,
        );
      }
      this.#link.session = token;
      if (!account.mustChangePassword) return await this.#start(account, typed);
      this.#typed = typed;
      this.#account = account;
      return { mustChangePassword: true };
    } catch (error) {
      if (isDown(error)) return this.#signInAlone(typed, role);
      if (isTooSoon(error)) throw error;
      // Whoever the server turns away doesn't come in without it either. A wrong password says nothing of its owner.
      if (await this.#isKnown(typed)) this.#known.forgetAccount(typed.username.trim());
      if (hasCode(error, "WRONG_PASSWORD")) return null;
      throw error;
    }
  }

  async choosePassword(password: string): Promise<SessionUser> {
    const typed = this.#typed;
    if (!typed || !this.#account?.mustChangePassword) throw new Refusal("Please sign in again.");
    checkLength(password);
    const { account } = await this.#ask("setPassword", { current: typed.password, password });
    return this.#start(account, { ...typed, password });
  }

  async changePassword(current: string, password: string): Promise<void> {
    checkLength(password);
    const { account } = await this.#ask("setPassword", { current, password });
    this.#known.keepAccount({ account, passwordHash: await hashPassword(password) });
  }

  async changeUsername(current: string, username: string): Promise<void> {
    const before = this.#account?.username ?? "";
    const { account } = await this.#ask("setUsername", { current, username });
    this.#known.forgetAccount(before);
    await this.#start(account, { username, password: current });
  }

  /** The server is there again: whoever works here without its leave signs in anew. */
  async confirm(): Promise<void> {
    await this.join();
    if (!this.#account || this.#account.mustChangePassword) return;
    const { account } = await this.#link.ask("account", {});
    if (!account) this.endByServer();
  }

  /** The server doesn't always say why. */
  endByServer(reason = ""): void {
    this.end(reason || (isOutlived(this.#context, this.#link) ? BROUGHT_BACK : SIGN_IN_AGAIN));
  }

  /** Who has signed in without the server is signed in there, before anything is asked in that name. */
  join(): Promise<void> {
    this.#joining ??= this.#join().finally(() => {
      this.#joining = undefined;
    });
    return this.#joining;
  }

  async #join(): Promise<void> {
    const typed = this.#typed;
    const known = this.#account;
    if (!typed || !known || known.mustChangePassword) return;
    try {
      const { token, account } = await this.#link.ask("signIn", typed);
      if (this.#typed !== typed) return;
      this.#link.session = token;
      this.#typed = undefined;
      this.#account = account;
      if (account.mustChangePassword) this.end(NEW_PASSWORD);
    } catch (error) {
      if (!(error instanceof Refusal) || isDown(error) || isTooSoon(error)) throw error;
      this.#known.forgetAccount(known.username);
      this.end(hasCode(error, "WRONG_PASSWORD") ? NEW_PASSWORD : error.message);
    }
  }

  /** Nobody is signed in any more. Whoever was hears why, if it was the server's wish. */
  end(reason = ""): void {
    const { session, database, push } = this.#context;
    const hadUser = session.user?.multiCounter === true;
    this.#typed = undefined;
    this.#account = undefined;
    const token = this.#link.session;
    if (token) void this.#link.ask("signOut", {}).catch(() => undefined);
    this.#link.session = undefined;
    if (!hadUser) return;
    session.user = null;
    session.wasSignedOut = reason !== "";
    if (database.get(AUDIT_ACTOR_KEY) !== "null") database.set(AUDIT_ACTOR_KEY, "null");
    push("posCounter.onSessionChanged", reason);
  }

  get #known() {
    return this.#context.database.queries.counterWork;
  }

  async #isKnown({ username, password }: Typed): Promise<boolean> {
    const known = this.#known.account(username.trim());
    return known !== undefined && verifyPassword(password, known.passwordHash);
  }

  async #signInAlone(typed: Typed, role: string): Promise<SessionUser | null> {
    const known = this.#known.account(typed.username.trim());
    if (!known || known.account.isAdmin !== (role === "admin")) throw new Refusal(FIRST_TIME);
    if (!(await this.#isKnown(typed))) return null;
    this.#typed = typed;
    return this.#open(known.account);
  }

  async #start(account: ShopAccount, { password }: Typed): Promise<SessionUser> {
    this.#known.keepAccount({ account, passwordHash: await hashPassword(password) });
    this.#typed = undefined;
    return this.#open(account);
  }

  #open(account: ShopAccount): SessionUser {
    const { database, session, push } = this.#context;
    const role = account.isAdmin ? "admin" : "cashier";
    const user: SessionUser = {
      ...toSessionUser({ id: account.id, name: account.username }, role),
      ...{ multiCounter: true, counterId: this.#known.note("state")?.counterId },
    };
    this.#account = account;
    session.user = null;
    database.set(AUDIT_ACTOR_KEY, JSON.stringify({ id: user.id, name: user.name, role }));
    session.user = user;
    session.wasSignedOut = false;
    push("posCounter.onSessionChanged", "");
    this.#onSignedIn();
    return user;
  }

  async #ask<Name extends "setPassword" | "setUsername">(name: Name, body: ServerRequests[Name]) {
    return this.#link.ask(name, body).catch((error: unknown) => {
      if (error instanceof NoAnswer)
        throw new Refusal("The shop server does not answer. Only it can change an account.");
      throw error;
    });
  }
}

/** The server says nothing of who may come in. One that doesn't know this PC knows nothing of its cashiers. */
const isDown = (error: unknown) =>
  error instanceof NoAnswer || hasCode(error, "FAILED") || hasCode(error, "UNKNOWN_COUNTER");
const isTooSoon = (error: unknown) => hasCode(error, "SLOW_DOWN");
const hasCode = (error: unknown, code: string) => error instanceof Refusal && error.code === code;

function checkLength(password: string): void {
  if (typeof password !== "string" || password.length < MIN_PASSWORD_LENGTH) throw new Refusal(SHORT_PASSWORD);
}
