import { clocksAgree, type ShownClocks } from "../../shared/day/clocks";
import { Refusal } from "../../shared/refusal";
import { runningNumber } from "../../shared/sale/invoiceNumber";
import { FAR_BEHIND, type FeedPart } from "../../shared/shopServer/feed";
import type {
  CounterState,
  ServerAnswers,
  ServerOperation,
  ServerRefusal,
  ServerRequests,
} from "../../shared/shopServer/operations";
import { isLeftBehind } from "../../shared/shopServer/restoredShop";
import type { HostContext } from "../context";
import { compareWith, goElsewhere, isAllOwn, isCounter, isOutlived, standing } from "../database/place";
import { keepPcRole } from "../desktop/pcRole";
import { newSecret } from "../shopServer/people/secrets";
import { askPanel, serverFolder, stopProgram } from "../shopServer/program/askProgram";
import { removeService } from "../shopServer/service/serviceWork";
import { isService } from "../shopServer/service/windowsService";
import { Commands } from "./commands";
import { copyActivity } from "./copyActivity";
import { type KeptPairing, PairingFile } from "./keptPairing";
import { Mirror } from "./mirror";
import { News } from "./news";
import { areGoodsHere } from "./openWork";
import { forgetRestoredOpenings, ownBackupOfShop } from "./ownBackup";
import { tellLeftBehind } from "./provenAuthority";
import { redateRefused } from "./redateRefused";
import { sendDone } from "./sentSales";
import { NoAnswer, type TrustedServer } from "./serverConnection";
import { ServerLink } from "./serverLink";
import { ShopSession } from "./shopSession";
import { takeOver, whyNotTakenOver } from "./takeOver";

const PARTS: readonly FeedPart[] = ["shop", "history"];
/** Without any news, whatever was missed is fetched. */
const USUAL_PAUSE = 30_000;
const NEXT_TRY = 2_000;

/** Nobody can work here then; what was sold is handed over all the same. */
const TURNED_AWAY: readonly string[] = [
  "COUNTER_BLOCKED",
  "COUNTER_REPLACED",
  "UNKNOWN_COUNTER",
] satisfies ServerRefusal[];
const NO_COUNTER_ANY_MORE: readonly string[] = ["COUNTER_REPLACED", "UNKNOWN_COUNTER"] satisfies ServerRefusal[];

const FORGOTTEN =
  "The shop server doesn't know this PC any more. Nothing here is lost: press “Connect again” on the sign-in page. Until then you can sign in and sell for cash.";
const BEING_COPIED = "This PC is copying the shop anew. Try again in a moment; cash sales go on.";

const HOUR = 60 * 60_000;
const NIGHT = 4 * HOUR;

type Revisions = Record<FeedPart, number>;

/** This PC as a counter of a shared shop: what it sends, what it copies, and who works on it. */
export class Counter {
  readonly pairing: PairingFile;
  readonly link: ServerLink;
  readonly session: ShopSession;
  readonly commands: Commands;
  readonly mirror: Mirror;
  readonly #context: HostContext;
  #lastTurn: Promise<unknown> = Promise.resolve();
  #wanted: Revisions = { shop: 0, history: 0 };
  #isWorking = false;
  #hasNews = false;
  /** The server was away: anything may have changed. */
  #wasAway = true;
  /** What the server's clock has shown, and when that was by a clock that nobody sets. */
  #serverClock: { shown: number; at: number } | undefined;
  /** What others have changed, once it is copied. */
  readonly news: News;
  #timer: NodeJS.Timeout | undefined;
  #takingOver: Promise<void> | undefined;
  #isClosed = false;

  constructor(context: HostContext) {
    this.#context = context;
    this.news = new News(context.push);
    this.pairing = new PairingFile(context);
    this.link = new ServerLink(context, this.pairing, {
      news: (revisions) => {
        if (revisions) this.hear(revisions);
        this.work();
      },
      signedOut: (reason) => {
        this.session.endByServer(reason);
        // Another PC may have taken this one's place: it is free from its next start on.
        this.#wasAway = true;
        this.work();
      },
      lost: () => {
        this.#wasAway = true;
      },
      tried: (isThere) => this.#noteAway(!isThere),
    });
    this.session = new ShopSession(context, this.link, () => this.work());
    this.mirror = new Mirror(context, this.link);
    this.commands = new Commands(context, this.link, {
      sendDone: async () => {
        this.#checkTakenOver();
        await this.sendDone();
      },
      signIn: () => this.session.join(),
      catchUp: async (revisions) => {
        this.hear(revisions);
        await this.catchUp(revisions).catch((error: unknown) => {
          this.work();
          throw error;
        });
      },
      keepBill: (order) => {
        this.news.add(this.mirror.keepBill(order));
        this.news.tell();
      },
      clocks: () => this.clocks(),
    });
  }

  get isPaired(): boolean {
    return isCounter(this.#context);
  }

  /** Its server doesn't answer, or has come back from a copy without it: a person can connect it to another one. */
  get isCutOff(): boolean {
    if (!this.isPaired || this.link.isOwnServer) return false;
    return this.link.isAway || this.#context.database.queries.counterWork.note("lost") === "UNKNOWN_COUNTER";
  }

  #noteAway(isAway: boolean): void {
    const { clock, database, log } = this.#context;
    const { note, keepNote, dropNote } = database.queries.counterWork;
    try {
      const away = note("away");
      if (!isAway) dropNote("away");
      // A time still to come is from before somebody has set the clock right.
      else if (!away || away.since > clock()) keepNote("away", { since: clock() });
      else if (this.#isClosed) keepNote("away", { ...away, closedAt: clock() });
    } catch (error) {
      // A full disk must not keep the counter from its server.
      log.error("When the shop server was last there could not be noted.", error);
    }
  }

  /** In the evening the server PC is often switched off before the last counter: by the morning it isn't lost. */
  #forgetNight(): void {
    const { clock, database } = this.#context;
    const { since = 0, closedAt } = database.queries.counterWork.note("away") ?? {};
    if (closedAt !== undefined && closedAt - since < HOUR && clock() - closedAt > NIGHT) this.#noteAway(false);
  }

  /** Since when its server hasn't answered, also across the starts of this PC. */
  get awaySince(): number | undefined {
    return this.isCutOff ? this.#context.database.queries.counterWork.note("away")?.since : undefined;
  }

  get state(): CounterState | undefined {
    return this.#context.database.queries.counterWork.note("state");
  }

  open(): void {
    const work = this.#context.database.queries.counterWork;
    const isHandedOver =
      work.counts().waiting === 0 && work.withdrawn().length === 0 && standing(work, this.link) === "same";
    if (work.note("lost") === "COUNTER_REPLACED" && isHandedOver) this.#leaveShop();
    this.#followPairing();
    if (this.isPaired) this.#context.database.fbr.setPaired(this.state?.isServer === false);
    this.#forgetNight();
    this.link.open();
  }

  /**
   * From now on this PC is a counter of another server, which has taken it. It takes the shop over from there as after any
   * restored copy. Until the pairing is stored, it goes on with its own server as if nothing had happened. The PC that has kept
   * the shop until now puts that server away.
   */
  async moveTo(
    server: TrustedServer,
    registration: KeptPairing["registration"],
    there: Pick<CounterState, "fromBackup">,
  ): Promise<void> {
    const { state } = this;
    const wasServer = this.link.isOwnServer;
    // Let in by its shop before, but cut off with all that it has: the shop can have begun anew with a newer backup.
    const isStillOwn = isAllOwn(this.#context) && ownBackupOfShop(this.#context, there) !== undefined;
    this.#context.database.transaction(() => {
      if (!isStillOwn) goElsewhere(this.#context, this.link);
      // Whatever mark the shop has there, a person has said that it goes on with it.
      if (state) this.#context.database.queries.counterWork.keepNote("state", { ...state, restored: undefined });
    });
    this.pairing.follow(server, { registration, again: undefined, ...(wasServer && { wasServer }) });
    // Its administrator signs in on the server PC alone.
    if (wasServer) this.session.end();
    this.#followPairing();
    this.#wasAway = true;
    this.link.reopen();
    await this.retireServer();
    await this.link.settled();
    this.work();
  }

  /** Whether this PC still keeps the shop, its pairing says: a kill can come between the two notes. */
  #followPairing(): void {
    const { state } = this;
    if (!this.pairing.kept.wasServer || !state?.isServer) return;
    this.#context.database.queries.counterWork.keepNote("state", { ...state, isServer: false });
  }

  /** Once this PC is a counter elsewhere, nothing starts its own server any more. What keeps it from that is tried again. */
  async retireServer(): Promise<void> {
    if (!this.pairing.kept.wasServer) return;
    const { owner, forgetAccount } = this.#context.database.queries.counterWork;
    const known = owner();
    if (known) forgetAccount(known.account.username);
    keepPcRole(this.#context, "counter");
    try {
      await askPanel(this.#context, "server", { op: "retire" });
      await stopProgram(this.#context);
      this.pairing.change({ wasServer: undefined });
      const folder = serverFolder(this.#context);
      if (isService(folder)) await removeService(folder);
    } catch (error) {
      this.#context.log.error("The server of this PC could not be put away.", error);
    }
  }

  /**
   * Another PC has taken this one's place, and everything was handed over: it can be paired anew. The notes by which it is known
   * go last, so that a kill before leaves that to the next start.
   */
  #leaveShop(): void {
    const { database } = this.#context;
    this.pairing.change({ registration: undefined, begun: undefined, asked: undefined });
    // The next server may be another one.
    this.mirror.forget();
    database.transaction(() => {
      database.set("pos_setup_complete", "false");
      for (const name of ["lost", "paired", "state"] as const) database.queries.counterWork.dropNote(name);
    });
  }

  async close(): Promise<void> {
    this.#isClosed = true;
    if (this.#context.database.queries.counterWork.note("away")) this.#noteAway(true);
    clearTimeout(this.#timer);
    this.link.close();
    await this.#lastTurn;
  }

  /**
   * The server has something up to these revisions. Its news and its answers travel apart, so that the older can come last: by
   * that, this PC would take itself for up to date, and count a drawer by old bills.
   */
  hear(revisions: Revisions): void {
    if (PARTS.every((part) => revisions[part] >= this.#wanted[part])) this.#wanted = revisions;
  }

  /** Sends and copies what there is, in the background; again when something comes meanwhile. */
  work(): void {
    this.#hasNews = true;
    // Nothing is copied over this PC's own records before somebody has looked at them.
    if (this.#isWorking || this.#isClosed || !this.isPaired) return;
    this.#isWorking = true;
    clearTimeout(this.#timer);
    void this.#workOn().then((isDone) => {
      this.#isWorking = false;
      if (this.#isClosed) return;
      // What has come while the last step ended would wait for half a minute.
      if (this.#hasNews) return this.work();
      this.#timer = setTimeout(
        () => {
          this.#wasAway = true;
          this.work();
        },
        isDone ? USUAL_PAUSE : NEXT_TRY,
      );
    });
  }

  /** Answers whether everything has worked. What one step can't do keeps none of the others from being done. */
  async #workOn(): Promise<boolean> {
    let isDone = true;
    while (this.#hasNews && !this.#isClosed) {
      this.#hasNews = false;
      const agree = () => this.#agree();
      const steps = [
        // A shop that was brought back from a copy gets nothing before this PC has looked what that copy lacks.
        agree,
        () => this.takeOver(),
        () => this.commands.takeBack(),
        () => this.sendDone(),
        () => this.commands.finishPending(),
        () => this.catchUp(this.#wanted).then(() => this.commands.keepLateDocuments()),
        () => this.#copyActivity(),
      ];
      for (const step of steps) {
        if (this.#isClosed) break;
        try {
          await step();
        } catch (error) {
          isDone = false;
          // The next news come when the server is there again.
          if (error instanceof NoAnswer || this.#isClosed) break;
          await this.#take(error);
          if (this.#isClosed) break;
          // Also a PC that isn't welcome any more hands over what only it has.
          if (step !== agree && isOutlived(this.#context, this.link)) break;
        }
      }
    }
    this.news.tell();
    return isDone;
  }

  /** Saves and hands over what a restored shop lacks, or the shop that this PC has joined. */
  takeOver(): Promise<void> {
    this.#takingOver ??= takeOver(this.#context, this.link)
      .then((changed) => this.news.add(changed))
      .finally(() => {
        this.#takingOver = undefined;
      });
    return this.#takingOver;
  }

  /** Looks whether this counter and its cashier are still welcome, and under what rules. */
  async #agree(): Promise<void> {
    if (this.#wasAway || this.isBehind("shop")) await this.refreshState();
    if (this.#wasAway) await this.session.confirm();
    this.#wasAway = false;
  }

  async #take(error: unknown): Promise<void> {
    if (!(error instanceof Refusal)) {
      this.#context.log.error("The counter could not go on.", error);
      return;
    }
    const { code = "", message } = error;
    const { note, keepNote } = this.#context.database.queries.counterWork;
    if (code === "OTHER_HISTORY") this.#wasAway = true;
    if (code !== "UNKNOWN_COUNTER") {
      if (TURNED_AWAY.includes(code)) this.session.end(message);
    } else if (note("lost") !== code) this.session.end(FORGOTTEN);
    const isHeard = code !== "COUNTER_REPLACED" || (await this.#hearMark());
    if (isHeard && NO_COUNTER_ANY_MORE.includes(code)) keepNote("lost", code);
  }

  /**
   * A PC whose place another one has taken is told no state any more. By the shop's mark it learns all the same whether the
   * shop came back from a copy meanwhile, which may lack what this PC had sent.
   */
  async #hearMark(): Promise<boolean> {
    try {
      const { restored } = await this.link.ask("prove", { registrationId: null, question: newSecret() });
      const { state } = this;
      // A server of an older version doesn't say it.
      if (state && restored !== undefined) {
        const heard = { ...state, restored: restored || undefined };
        this.#context.database.queries.counterWork.keepNote("state", heard);
      }
      return true;
    } catch (error) {
      return error instanceof Refusal && error.code !== "FAILED";
    }
  }

  /** Hands over what was sold here. */
  sendDone(): Promise<void> {
    return this.#inTurn(async () => {
      const days = await sendDone(this.#context, this.link);
      this.news.add(redateRefused(this.#context, days));
    });
  }

  /** Asks the server for a screen that waits. */
  async ask<Name extends ServerOperation>(name: Name, body: ServerRequests[Name]): Promise<ServerAnswers[Name]> {
    return this.session
      .join()
      .then(() => this.link.ask(name, body))
      .catch((error: unknown) => this.sayWhy(error));
  }

  sayWhy(error: unknown): never {
    throw error instanceof NoAnswer ? new Refusal(this.link.whyAway, "NO_ANSWER") : error;
  }

  /** Asks what the server knows of this counter, and goes by it. */
  refreshState(): Promise<void> {
    return this.#inTurn(async () => {
      const before = this.#wanted;
      const state = await this.link.ask("counterState", {});
      await this.#checkGoneOn(state);
      this.#serverClock = { shown: Date.parse(state.shows ?? "") || state.now, at: performance.now() };
      // A server that didn't know this PC can have been brought back from a wrong copy first.
      this.#context.database.queries.counterWork.dropNote("lost");
      if (compareWith(this.#context, state, this.link)) this.mirror.forget();
      const heard = this.#wanted;
      this.keepState(state);
      if (heard !== before) this.hear(heard);
    });
  }

  /**
   * A repaired server PC can have the address and the certificate of the one that has taken its place. Its shop is left, so
   * it counts as one that doesn't know this counter.
   */
  async #checkGoneOn(state: CounterState): Promise<void> {
    const { server } = this.pairing.kept;
    if (!this.state || !server || this.link.isOwnServer || !isLeftBehind(state, this.state)) return;
    await tellLeftBehind(server.url, this.state).catch(() => undefined);
    throw new Refusal(FORGOTTEN, "UNKNOWN_COUNTER");
  }

  /** Until the shop is copied, an id that a screen knows may mean another customer or article at the server. */
  #checkTakenOver(): void {
    if (areGoodsHere(this.#context.database)) return;
    const reason = isOutlived(this.#context, this.link) ? whyNotTakenOver(this.#context) : BEING_COPIED;
    throw new Refusal(reason, "OTHER_HISTORY");
  }

  /**
   * What the clocks of both PCs show. Without the server it is known only as long as they agree: the PC may have slept since
   * it was asked, and nobody is told on a guess that a clock is wrong. The server PC has one clock alone, which proves nothing
   * by agreeing with itself.
   */
  async clocks(): Promise<ShownClocks | undefined> {
    if (this.link.isOwnServer) return undefined;
    const isThere = await this.refreshState().then(
      () => true,
      () => false,
    );
    if (!this.#serverClock) return undefined;
    const { shown, at } = this.#serverClock;
    const clocks = { here: this.#context.clock(), there: shown + performance.now() - at };
    return isThere || clocksAgree(clocks) ? clocks : undefined;
  }

  /** The rules of the shop as they are now: what was copied since they were last asked for may have changed them. */
  async currentState(): Promise<CounterState | undefined> {
    if (this.mirror.revision("shop") > (this.state?.revisions.shop ?? 0)) {
      await this.refreshState().catch((error: unknown) => this.sayWhy(error));
    }
    return this.state;
  }

  keepState(state: CounterState): void {
    const { database, push } = this.#context;
    this.#wanted = state.revisions;
    database.queries.counterWork.keepNote("state", state);
    // Until it is a counter, this PC keeps its own numbers.
    if (!this.isPaired) return;
    database.fbr.setPaired(!state.isServer);
    if (state.isDrawerElsewhere) forgetRestoredOpenings(this.#context);
    const { invoicePrefix, lastInvoice } = state;
    const values: Record<string, string> = {};
    if (invoicePrefix && database.get<string>("invoice_prefix") !== invoicePrefix)
      values.invoice_prefix = invoicePrefix;
    // A PC that was restored from an older copy would give numbers a second time.
    if (runningNumber(database.get("pos_invoice_counter")) <= lastInvoice) {
      values.pos_invoice_counter = String(lastInvoice + 1);
    }
    if (Object.keys(values).length === 0) return;
    database.setMany(values);
    push("posData.onExternalChange", Object.keys(values));
  }

  /** Copies the shop up to these revisions, and tells the screens. */
  async catchUp(revisions = this.#wanted, parts = PARTS): Promise<void> {
    for (const part of parts) {
      let more = true;
      while (more && !this.#isClosed && this.isBehind(part, revisions)) {
        more = await this.#inTurn(async () => {
          const page = await this.mirror.copyPage(part);
          this.news.add(page.changed);
          this.news.add(redateRefused(this.#context));
          return page.more;
        });
        await new Promise(setImmediate);
      }
      // Years of history are told of once, at their end: the screens read their lists again then.
      this.news.tell();
    }
  }

  async #copyActivity(): Promise<void> {
    for (let more = true; more && !this.#isClosed; ) {
      more = await this.#inTurn(() => copyActivity(this.#context, this.link));
    }
  }

  /** How much of the shop's history is here, in percent; nothing once all of it is. */
  get copied(): number | undefined {
    const [here, all] = [this.mirror.revision("history"), this.#wanted.history];
    return all - here > FAR_BEHIND ? Math.floor((100 * here) / all) : undefined;
  }

  isBehind(part: FeedPart, revisions: Revisions = this.#wanted): boolean {
    return this.mirror.isMissing(part) || this.mirror.revision(part) < revisions[part];
  }

  /** What is sent and what is copied never overlap: a page that was read before a sale arrived must not follow it. */
  #inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    const result = this.#lastTurn.then(work);
    this.#lastTurn = result.catch(() => undefined);
    return result;
  }
}

const counters = new WeakMap<HostContext, Counter>();

/** The counter that a host is, or can become. */
export function counterOf(context: HostContext): Counter {
  const known = counters.get(context) ?? new Counter(context);
  counters.set(context, known);
  return known;
}
