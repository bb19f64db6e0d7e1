import { randomUUID } from "node:crypto";
import type { AddedProducts } from "../../shared/bridge/counterChannel";
import { NEEDS_RECOVERY, type ShopAnswer } from "../../shared/bridge/shopCommands";
import { clocksDiffer, type ShownClocks } from "../../shared/day/clocks";
import { withCounts } from "../../shared/events/stockAuditCounts";
import type { SaleOrder } from "../../shared/records/sale";
import type { AuditCount, StockAuditSession } from "../../shared/records/stock";
import type { Stored } from "../../shared/records/stored";
import { Refusal } from "../../shared/refusal";
import {
  type AskedCommand,
  commandSchema,
  type SentCommand,
  type SentProduct,
} from "../../shared/shopServer/commandSchema";
import { type ServerAnswers, type ServerRefusal, settledCredit } from "../../shared/shopServer/operations";
import type { HostContext } from "../context";
import type { CommandMethod, CommandOutcome, PendingCommand } from "../database/queries/counterWork";
import { NoAnswer } from "./serverConnection";
import { type ServerLink, wrongDate } from "./serverLink";

/** Codes after which the server would still take the same command: somebody else, or somebody again, has to sign in. */
const STILL_OPEN: readonly string[] = [
  "SIGNED_OUT",
  "COUNTER_BLOCKED",
  "COUNTER_REPLACED",
  "UNKNOWN_COUNTER",
  "SLOW_DOWN",
  "FAILED",
  "OTHER_HISTORY",
] satisfies ServerRefusal[];

const FAILED = "FAILED";
const WITHDRAWN = "WITHDRAWN";
const WITHDRAW_AFTER = 60_000;

const OUTCOME_UNKNOWN =
  "The shop server did not answer. Whether this was saved is not known yet: recover it before the next change.";

/** The counter's work that a command waits for. */
interface Work {
  /** Hands over what was sold here: else the return of a bill sold a minute ago finds no bill. */
  sendDone(): Promise<void>;
  /** Makes the cashier known to the server who has signed in without it. */
  signIn(): Promise<void>;
  /** Copies the shop up to what the server has just stored. */
  catchUp(revisions: { shop: number; history: number }): Promise<void>;
  /** Stores a bill as the server has answered it, before it comes with the rest of the shop. */
  keepBill(order: SaleOrder): void;
  /** What the clocks of both PCs show now. */
  clocks(): Promise<ShownClocks | undefined>;
}

/** What this counter asks the server to change. It is stored before it is sent, so that no answer can be lost for good. */
export class Commands {
  readonly #context: HostContext;
  readonly #link: ServerLink;
  readonly #work: Work;
  /** The server is there and can do nothing: its disk is full, or its database broken. */
  #isFailing = false;
  /** Under which id a change goes now whose own the server takes no more. */
  readonly #newIds = new Map<string, string>();
  /** Carried out, and told to a screen: only their notes could not be removed yet, as with a full disk. */
  readonly #told = new Set<string>();
  /** Changes of the accounts that a screen waits for. */
  readonly #underWay = new Set<Promise<unknown>>();
  /** Carried out, and not copied to this PC yet. */
  #uncopied: ShopAnswer[] = [];

  constructor(context: HostContext, link: ServerLink, work: Work) {
    this.#context = context;
    this.#link = link;
    this.#work = work;
  }

  pending(method: CommandMethod): PendingCommand | undefined {
    return this.#kept.pending().find((command) => command.method === method && !this.#told.has(command.requestId));
  }

  #checkFree(method: SentCommand["to"]): void {
    if (method === "catalogue" || !this.pending(method)) return;
    throw new Refusal("Another change of this counter has to be recovered first.");
  }

  /**
   * Until each change of the accounts has its answer, or is one to recover. The window that has asked for it can be gone,
   * and what it has sold isn't noted here before the server is reached.
   */
  async accountsSettled(): Promise<void> {
    await Promise.allSettled(this.#underWay);
  }

  async submit(command: AskedCommand): Promise<ShopAnswer> {
    const answer = this.#submit(command);
    if (command.to !== "customer") return answer;
    this.#underWay.add(answer);
    try {
      return await answer;
    } finally {
      this.#underWay.delete(answer);
    }
  }

  async #submit(command: AskedCommand): Promise<ShopAnswer> {
    const method = command.to;
    this.#checkFree(method);
    const pending: Omit<PendingCommand, "method"> = {
      requestId: this.#idOf(command),
      command: withClock(command, this.#context),
      sentAt: this.#context.clock(),
    };
    this.#checkReadable(pending.command);
    await this.#work.signIn().catch((error: unknown) => this.#sayWhy(notSent(error)));
    // Where that fails, it is tried again in the background, and holds nothing else up.
    await this.takeBack().catch(() => undefined);
    await this.#work.sendDone().catch((error: unknown) => this.#sayWhy(notSent(error)));
    this.#checkFree(method);
    this.#dropTold();
    if (method !== "catalogue") this.#kept.keepCommand({ ...pending, method });
    try {
      const answer = await this.#send(pending);
      this.#tell(pending.requestId);
      return answer;
    } catch (problem) {
      const isCredit = method === "customer" && command.request.action.kind === "credit";
      // Not even what became of it could be asked. A sale is given up, so that the customer can pay cash. Of the catalogue
      // nothing is kept here: its screens send the same change again.
      const isUnknown = problem instanceof Refusal && problem.code === FAILED && method !== "catalogue";
      const failure = isUnknown && !isCredit ? new NoAnswer(true, problem) : problem;
      const isOpen = failure instanceof NoAnswer && failure.wasSent;
      if (isUnknown && isCredit) this.#kept.withdraw(pending.requestId);
      else if (!isOpen) this.#kept.dropCommand(pending.requestId);
      // The server refuses a date that isn't its own, and can't know that the clocks differ.
      const clocks = failure instanceof Refusal && isCredit ? await this.#work.clocks() : undefined;
      if (clocks && clocksDiffer(clocks)) throw new Refusal(wrongDate(clocks));
      return this.#sayWhy(failure);
    }
  }

  /**
   * Sends what is done to the products of a list, up to the first that is refused. It is copied to this PC together, so that
   * the screens read it once.
   */
  async addProducts(products: readonly SentProduct[]): Promise<AddedProducts> {
    try {
      await this.#work.signIn().catch((error: unknown) => {
        throw notSent(error);
      });
      const isReadable = (request: SentProduct) => commandSchema.safeParse({ to: "catalogue", request }).success;
      const [first] = products;
      if (first) this.#checkReadable({ to: "catalogue", request: first });
      // An unreadable one begins the next lot, and is refused there.
      const end = products.findIndex((request) => !isReadable(request));
      const commands = products.slice(0, end < 0 ? undefined : end);
      const { revisions, ...added } = await this.#link.ask("products", { commands });
      // Without it they come a moment later, as other counters' do.
      await this.#work.catchUp(revisions).catch(() => undefined);
      return added;
    } catch (error) {
      const { message, code } = this.#reasonOf(error);
      return { saved: 0, refused: { error: message, code } };
    }
  }

  #checkReadable(command: SentCommand): void {
    const { success, error } = commandSchema.safeParse(command);
    if (success) return;
    this.#context.log.error("A screen has sent a change that no server can read.", error);
    throw new Refusal("This change can't be sent. Check the entries.", "UNREADABLE");
  }

  /** Finishes the interrupted change, and hands its result to the screen that asks: now it is known there. */
  async retry(method: CommandMethod): Promise<ShopAnswer> {
    const pending = this.pending(method);
    if (!pending) throw new Refusal("Nothing has to be recovered any more.");
    const outcome = pending.outcome ?? (await this.#finish(pending));
    if (!outcome) throw new Refusal(this.#link.whyAway, "NO_ANSWER");
    this.#tell(pending.requestId);
    if ("refusal" in outcome) throw new Refusal(outcome.refusal, outcome.code);
    return outcome.answer;
  }

  /** A sale whose answer doesn't come stops the counter: after a while the cashier can give it up. */
  canWithdraw({ sentAt, outcome }: PendingCommand): boolean {
    const isAway = !this.#link.isUp || this.#isFailing;
    const since = this.#context.clock() - sentAt;
    // Sent in time to come: the clock was set back since.
    return !outcome && isAway && (since < 0 || since > WITHDRAW_AFTER);
  }

  withdraw(method: CommandMethod): void {
    const pending = this.pending(method);
    if (!pending || !this.canWithdraw(pending)) throw new Refusal("This change can be recovered. Do that first.");
    this.#kept.withdraw(pending.requestId);
  }

  /** Sends again what has no answer yet. The results wait for a screen. */
  async finishPending(): Promise<void> {
    this.#dropTold();
    for (const pending of this.#kept.pending()) {
      if (pending.outcome || this.#told.has(pending.requestId)) continue;
      const outcome = await this.#finish(pending);
      if (outcome) this.#kept.keepOutcome(pending.requestId, outcome);
    }
  }

  /**
   * Tells the server what a cashier has given up. It goes before the sales that were made since: those may have sold the
   * same goods, or used the same exchange credit.
   */
  async takeBack(): Promise<void> {
    let fault: unknown;
    for (const { requestId } of this.#kept.withdrawn()) {
      try {
        const { answer, revisions } = await this.#link.ask("takeBack", { requestId });
        if (answer) await this.#take(answer, revisions);
        this.#kept.dropCommand(requestId);
      } catch (error) {
        if (error instanceof NoAnswer) throw error;
        fault = error;
      }
    }
    if (fault) throw fault;
    // Earlier versions kept here what they could not cancel.
    for (const { id, item, code } of this.#kept.refused()) {
      const requestId = code === WITHDRAWN && item.kind === "sale" ? item.order.serverCreditRequestId : undefined;
      if (!requestId) continue;
      await this.#link.ask("takeBack", { requestId });
      this.#kept.taken(id);
    }
  }

  #sayWhy(error: unknown): never {
    throw this.#reasonOf(error);
  }

  #reasonOf(error: unknown): Refusal {
    if (error instanceof Refusal) return error;
    if (!(error instanceof NoAnswer)) throw error;
    return error.wasSent ? new Refusal(OUTCOME_UNKNOWN, NEEDS_RECOVERY) : new Refusal(this.#link.whyAway, "NO_ANSWER");
  }

  get #kept() {
    return this.#context.database.queries.counterWork;
  }

  async #finish(pending: PendingCommand): Promise<CommandOutcome | undefined> {
    try {
      return { answer: await this.#send(pending) };
    } catch (error) {
      if (error instanceof NoAnswer) return undefined;
      if (!(error instanceof Refusal)) throw error;
      if (error.code && STILL_OPEN.includes(error.code)) throw error;
      return { refusal: error.message, code: error.code };
    }
  }

  #idOf(command: AskedCommand): string {
    const id = ownId(command);
    return id === undefined ? randomUUID() : (this.#newIds.get(id) ?? id);
  }

  /** What nobody can know but who sits here. */
  get #confirmedDay(): string | undefined {
    const answer = JSON.parse(
      this.#context.database.get("pos_date_answer") ?? "null",
    ) as Stored<"pos_date_answer"> | null;
    return answer?.isRight ? answer.day : undefined;
  }

  async #ask({ requestId, command }: Pick<PendingCommand, "requestId" | "command">) {
    try {
      const done = await this.#link
        .ask("command", { requestId, command, confirmedDay: this.#confirmedDay })
        .catch((error: unknown) => {
          if (error instanceof Refusal && error.code === FAILED) return this.#whatBecameOf(requestId, error);
          throw error;
        });
      this.#isFailing = false;
      return done;
    } catch (error) {
      const code = error instanceof Refusal ? error.code : undefined;
      this.#isFailing = code === FAILED;
      const id = ownId(command);
      if (id && code === WITHDRAWN) this.#newIds.set(id, randomUUID());
      throw error;
    }
  }

  async #send(pending: Pick<PendingCommand, "requestId" | "command">): Promise<ShopAnswer> {
    const { answer, revisions } = await this.#ask(pending);
    await this.#take(answer, revisions);
    return answer;
  }

  /**
   * Has this PC know what the server has stored for it. Whatever fails here doesn't undo that: a cashier who took it for a
   * refusal would do the same once more. The rest is copied in the background.
   */
  async #take(answer: ShopAnswer, revisions: ServerAnswers["command"]["revisions"]): Promise<void> {
    try {
      await this.#work.catchUp(revisions);
      this.#keepDocuments(answer);
    } catch {
      this.#uncopied.push(answer);
      this.#keepBill(answer);
    }
  }

  /** The window that has sold can be closed by now: the next one learns from this PC's own bills that it was saved. */
  #keepBill({ order }: ShopAnswer): void {
    try {
      if (order) this.#work.keepBill(order);
    } catch (error) {
      this.#context.log.error("A bill that the shop server has saved could not be stored here yet.", error);
    }
  }

  /** To be called once everything is copied. */
  keepLateDocuments(): void {
    for (const answer of this.#uncopied.splice(0)) this.#keepDocuments(answer);
  }

  #keepDocuments({ order, saleReturn }: ShopAnswer): void {
    const saleId = order?.serverBillEditRequestId ? undefined : order?.id;
    this.#context.database.fbr.keepShared({ saleId, returnId: saleReturn?.returnId });
  }

  #tell(requestId: string): void {
    this.#told.add(requestId);
    this.#dropTold();
  }

  #dropTold(): void {
    try {
      for (const requestId of this.#told) {
        this.#kept.dropCommand(requestId);
        this.#told.delete(requestId);
      }
    } catch (error) {
      this.#context.log.error("The note of a change that was carried out could not be removed yet.", error);
    }
  }

  /** After a fault of the server, it alone can tell whether the change was stored. */
  async #whatBecameOf(requestId: string, fault: Refusal) {
    const { answer, revisions } = await this.#link.ask("withdraw", { requestId });
    if (answer && revisions) return { answer, revisions };
    throw new Refusal(fault.message, WITHDRAWN);
  }
}

/** What fails before the change itself goes out leaves nothing to recover. */
const notSent = (error: unknown): unknown => (error instanceof NoAnswer ? new NoAnswer(false, error) : error);

/** Screens that send the same change again bring its id. */
function ownId(command: AskedCommand): string | undefined {
  switch (command.to) {
    case "stock":
      return command.request.command.requestId;
    case "catalogue":
      return command.request.requestId;
    case "customer": {
      const { action } = command.request;
      if (action.kind === "billEdit") return action.request.id;
      return action.kind === "receive" ? action.requestId : undefined;
    }
    default:
      return undefined;
  }
}

/** A day is closed by the clock that has dated its sales. What the server has refused has moved the cash all the same. */
function withClock(command: AskedCommand, { database, clock }: HostContext): SentCommand {
  if (command.to !== "customer") return command;
  const { action: asked } = command.request;
  if (asked.kind !== "dayClose") return { to: "customer", request: { op: "submit", action: asked } };
  const refused = database.queries.counterWork.refused().filter(({ code }) => code !== WITHDRAWN);
  const sales = refused.flatMap(({ item }) => (item.kind === "sale" ? [item.order] : []));
  const settled = refused.flatMap(({ item }) => settledCredit(item) ?? []);
  const returns = settled.length > 0 ? database.rows("pos_returns", settled) : [];
  const action = {
    ...asked,
    closedAt: new Date(clock()).toISOString(),
    ...(sales.length > 0 && { refusedSales: sales }),
    ...(returns.length > 0 && { refusedReturns: returns }),
  };
  return { to: "customer", request: { op: "submit", action } };
}

/** The counted audit goes along, with its counts: the counter alone knows it until it is completed. */
export function storedAudit({ database }: HostContext, id: string): StockAuditSession {
  const audits = JSON.parse(database.get("pos_stock_audits") ?? "[]") as StockAuditSession[];
  const audit = audits.find((stored) => stored.id === id);
  if (!audit) throw new Refusal("This stock audit was removed. Open the list again.");
  return withCounts(audit, JSON.parse(database.get("pos_unsaved_counts") ?? "[]") as AuditCount[]);
}
